// What the solver of sparse nonlinear programs prints: its iterations, the solution and how the run ended.
#pragma once

#include "optim/sparse_nlp/nonlinear_solver.hpp"

namespace xel::optim::sparse {

class NonlinearReport final : public SimplexMonitor, public NonlinearMonitor {
public:
    NonlinearReport(const GivenNonlinearProgram& program, const Xel_Optim_Options& options, Xel_OutFile& output,
                    const NonlinearFunctions& functions, Xel_Comm* comm)
        : p_(program),
          options_(options),
          functions_(functions),
          comm_(comm),
          print_(options.print_level != Xel_NoPrint ? &output : nullptr),
          say_(prints_iterations() ? &output : nullptr),
          detail_(options.print_level == Xel_Soln_Iter_Full ? &output : nullptr),
          minor_(options.minor_print_level != Xel_NoPrint ? &output : nullptr)
    {
    }

    // scaling: the scale_opt that is in force; integers, reals: the workspace as it is listed
    void begin(Integer scaling, Integer integers, Integer reals);
    void solution(const NonlinearResult& result, const NonlinearSolution& arrays);
    // A line, unless nothing is printed.
    template <class... Values>
    void say(const char* format, Values... values) const
    {
        print_(format, values...);
    }

    bool wants_iterations() const override { return true; }
    void variables_renumbered(const Integer* original) override { original_ = original; }
    void iteration(const IterationNote&) override;
    void nonbasics_reset(Integer number) override;
    void factors_have_grown(double factor) override;
    void hessian_singular(Integer rank, double pivot, double smallest) override;
    void hessian_indefinite(bool clearly, double square, double smallest) override;
    void does_not_descend(double slope) override;
    void newest_does_not_move(Integer variable) override;
    void pivot_too_small(double pivot, Integer position) override;
    void no_pivot_for_slack() override;
    void unbounded(Integer variable, bool increases) override;
    void scaling_begins() override;
    void scaling_pass(Integer pass, double smallest, double largest, double column_ratio) override;
    void scales_found(const ScaleSummary&) override;
    void fixed_values_measured(double before, double after) override;
    void scales_reduced(double factor) override;
    void crash_begins(CrashRows) override;
    void crash_done(const CrashCounts&) override;
    void wrong_number_of_basics(Integer given, Integer wanted) override;
    void factorisation_begins(Integer number, Demand demand) override;
    void basis_listed(const BasisContent&, Integer rows) override;
    void basis_factorised(const BasisFactors&) override;
    void choice_factorised(const BasisFactors&, Integer rows) override;
    void basis_chosen(Integer swaps) override;
    void column_replaced(Integer variable, Integer row, Integer number) override;
    void columns_replaced(Integer number) override;
    void factor_tolerance_falls(double from, double to) override;
    void update_tolerance_falls(double from, double to) override;
    void factors_grow(Integer missing) override;
    void row_check_failed(double residual, Integer row, double norm) override;

    void phase_begins(StartPhase, bool after_equalities) override;
    void phase_ended(StartPhase, ProgramEnding) override;
    void bounds_stretch(StartPhase) override;
    void nearest_point_found(double moved) override;
    void major_begins(Integer major) override;
    void major(const MajorNote&) override;
    void central_differences(bool small_step) override;
    void elastic_weight_rises(double) override;
    void elastic_begins(bool infeasible, double weight) override;
    void hessian_reset() override;
    void search_restarts() override;
    void slacks_chosen() override;
    void subproblem_feasible(bool elastic) override;
    void rows_conflict() override;
    void search_gives_up(Integer values) override;
    void feasibility_begins() override;
    void pass_ended(bool only_feasible, Integer majors, Integer iterations) override;

private:
    bool prints_iterations() const
    {
        const Xel_PrintLevel level = options_.print_level;
        return level == Xel_Iter || level == Xel_Soln_Iter || level == Xel_Soln_Iter_Full;
    }
    bool is_narrow() const { return options_.print_80ch != FALSE; }
    void statistics() const;  // of the matrix
    Integer number_of(Integer variable) const
    {
        return original_ == nullptr || variable == 0 ? variable : original_[variable - 1];
    }
    void short_line(const IterationNote&);
    void long_line(const IterationNote&);
    void factors_line(const BasisFactors&, Integer rows) const;
    void rule() const;
    void summary(const NonlinearResult& result, const NonlinearSolution& arrays) const;
    struct Entry;
    void entry(const Entry&) const;
    void describe(Integer j, const NonlinearSolution& arrays, Entry&) const;
    void judge(Integer state, double sign, double dual_tolerance, Entry&) const;
    void heading(bool is_column) const;
    Text name(Integer j) const;

    const GivenNonlinearProgram& p_;
    const Xel_Optim_Options& options_;
    const NonlinearFunctions& functions_;
    Xel_Comm* const comm_;
    const LinePrinter print_, say_, detail_, minor_;
    double condition_ = 1.0;
    Integer integers_ = 0, reals_ = 0;  // of workspace
    Integer factors_ = 0, swaps_ = 0, last_major_ = -1, factorisations_ = 0, iteration_ = 0, iterations_before_ = 0;
    Integer degenerate_ = 0, degenerate_before_ = 0;  // steps
    Integer last_detail_ = 0;                         // of the long lines
    const Integer* original_ = nullptr;               // numbers of the variables, where the program has others
    BasisContent basis_;
    bool wants_heading_ = true, wants_minor_heading_ = true;
    bool is_starting_ = true, is_stretched_ = false;      // on the linear rows, or beyond the bounds of some
    bool tells_scaling_ = true, prints_scaling_ = false;  // once for the linear rows, and once afterwards
    bool is_elastic_ = false;                             // the quadratic program
};

}  // namespace xel::optim::sparse
