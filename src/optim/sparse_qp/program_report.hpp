// What the solver of sparse linear and quadratic programs prints, or hands to the caller's print function.
#pragma once

#include "frame/output.hpp"
#include "optim/sparse_qp/monitor.hpp"
#include "optim/sparse_qp/program_solver.hpp"
#include "xel/e04.h"

namespace xel::optim::sparse {

// Turns the solver's progress calls into printed text, with the level of detail read from the
// options anew at each call. Short messages go through say, say_line or say_all, which test the
// level before they reach print. Once the caller has set a print function these three stay silent,
// though iterations are still wanted. The program, the options and the output are held by
// reference, so they must outlive the report.
class ProgramReport final : public SimplexMonitor {
public:
    ProgramReport(const GivenProgram& given, const Xel_Optim_Options& options, Xel_OutFile& output, Xel_Comm* comm)
        : given_(given), options_(options), output_(output), comm_(comm)
    {
    }

    // Takes what solve() returns, since a solve that runs out of memory early ends without a call
    // of solution().
    void print_outcome(const SolverResult& result);

    bool wants_iterations() const override { return prints_iterations(); }
    // The solver asks this before it gathers the matrix statistics and the summary, so their cost
    // is spared at lower levels.
    bool wants_summary() const override { return prints_all(); }
    void statistics(const MatrixStatistics&) override;
    // The two differ where sections would get fewer than 10 members: 10 asked with 50 columns and
    // 30 rows gives 50 / 10 = 5, so 5 are used.
    void sections(Integer asked, Integer used) override;
    void start(bool warm) override;
    void iterations_begin() override { say_all<XM_ITERATIONS>(); }
    // The number given still counts the basics beyond the limit, which the solver has just moved
    // to a bound: 5 marked basic with 3 rows reports 5 and 3.
    void wrong_number_of_basics(Integer given, Integer wanted) override { say_all<XM_WRONG_NO_BASICS>(given, wanted); }
    void equalities_satisfied(Integer iteration, Integer rows) override;
    void summary(const ProgramSummary&) override;
    void solution(const ReportedSolution&) override;

    void scaling_begins() override { say_all<XM_SCALE_HEAD>(); }
    void scaling_pass(Integer pass, double smallest, double largest, double column_ratio) override
    {
        say_all<XM_SCALE_PASS>(pass, smallest, largest, column_ratio);
    }
    void scales_found(const ScaleSummary&) override;
    // An element is multiplied by its column's scale and divided by its row's: 6 with scales 2 and
    // 3 becomes 4.
    void scales_listed(Integer rows, const double row_scale[], Integer columns, const double column_scale[]) override;
    void crash_begins(CrashRows) override;
    void crash_done(const CrashCounts&) override;

    void iteration(const IterationNote&) override;
    void unbounded(Integer variable, bool increases) override;
    void nonbasics_reset(Integer number) override;
    void apparent_optimum(Integer variable, double reduced_cost, double gradient_norm, double dual_norm) override;
    void factors_have_grown(double factor) override { say_all<XM_LU_FILE_GROW>(factor); }
    void hessian_singular(Integer rank, double pivot, double smallest) override;
    void hessian_indefinite(bool clearly, double square, double smallest) override;
    void does_not_descend(double slope) override { say_all<XM_SMALL_DIR_DERIV>(slope); }
    void pivot_too_small(double pivot, Integer position) override;
    void no_pivot_for_slack() override { say<XM_NO_MAX_PIV>(); }

    void factorisation_begins(Integer number, Demand demand) override;
    void basis_listed(const BasisContent&, Integer rows) override;
    void basis_factorised(const BasisFactors&) override;
    void choice_factorised(const BasisFactors&, Integer rows) override;
    void basis_chosen(Integer swaps) override { say_all<XM_BS_FACT_NSWAP>(swaps); }
    void column_replaced(Integer variable, Integer row, Integer number) override;
    void columns_replaced(Integer number) override;
    void factor_tolerance_falls(double from, double to) override { say_line<XM_BFACT_LUFAC_RED>(iteration_, from, to); }
    void update_tolerance_falls(double from, double to) override { say_line<XM_BFACT_LUUPD_RED>(iteration_, from, to); }
    void factors_grow(Integer missing) override;
    void row_check_failed(double residual, Integer row, double norm) override;

private:
    void describe(ProgramEnding ending);
    bool prints() const { return options_.print_fun == nullptr && options_.print_level != Xel_NoPrint; }
    bool prints_all() const { return options_.print_fun == nullptr && options_.print_level == Xel_Soln_Iter_Full; }
    // Leaves print_fun out of the test, unlike prints(), because a caller's function needs the
    // iterations too.
    bool prints_iterations() const { return options_.print_level != Xel_NoPrint && options_.print_level != Xel_Soln; }
    bool prints_long() const
    {
        const Xel_PrintLevel level = options_.print_level;
        return level == Xel_Iter_Long || level == Xel_Soln_Iter_Long || level == Xel_Soln_Iter_Full;
    }
    // Goes by the aim of the whole program, so a quadratic one is "QP" even while a feasible start
    // is being sought.
    const char* kind() const
    {
        return given_.aim() == Aim::quadratic ? "QP" : given_.aim() == Aim::linear ? "LP" : "FP";
    }

    // Tests no level itself, so whoever calls it directly must have done so.
    template <Integer Format, class... Values>
    void print(Values... values)
    {
        xel::print<e04_formats, Format>(&output_, nullptr, values...);
    }
    template <Integer Format, class... Values>
    void say(Values... values)  // unless nothing is printed
    {
        if (prints()) print<Format>(values...);
    }
    template <Integer Format, class... Values>
    void say_line(Values... values)  // for formats that don't end their line
    {
        if (!prints()) return;
        print<Format>(values...);
        print<XM_NEW_LINE>();
    }
    template <Integer Format, class... Values>
    void say_all(Values... values)  // only where everything is printed
    {
        if (prints_all()) print<Format>(values...);
    }
    void hand_over(const IterationNote& note, bool quadratic);
    double residual(const Xel_Search_Report& line) const;
    void print_line(const Xel_Search_Report& line);

    const GivenProgram& given_;
    const Xel_Optim_Options& options_;
    Xel_OutFile& output_;
    Xel_Comm* const comm_;

    // Stands in for the iteration number that the calls about falling tolerances don't bring.
    Integer iteration_ = 0;
    bool wants_heading_ = true;
    Integer lines_ = 0;  // since the last one
};

}  // namespace xel::optim::sparse
