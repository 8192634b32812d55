// What the solver of sparse nonlinear programs prints: its iterations, the solution and how the run ended.
#pragma once

#include "optim/sparse_nlp/nonlinear_solver.hpp"

namespace xel::optim::sparse {

// Turns the solver's notices into printed lines. Many overrides print at once and keep nothing;
// others store a number, a pointer or a flag that a later line needs, so the order of the notices
// matters. Whether a line appears is mostly decided by the printer it is sent to, not by a test in
// the override. The program, the options and the functions are held by reference and have to
// outlive the report.
class NonlinearReport final : public NonlinearMonitor {
public:
    // The printers are chosen once, from the levels found here, while prints_iterations() and
    // is_narrow() read the options afresh. A print level changed later would make the two
    // disagree.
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

    // True at each print level, even where nothing is printed: the printers drop the lines, and
    // the solver isn't asked for less.
    bool wants_iterations() const override { return true; }
    // Keeps the pointer and no copy, so the array must stay valid as long as variables are printed
    // through number_of().
    void variables_renumbered(const Integer* original) override { original_ = original; }
    void iteration(const IterationNote&) override;
    void nonbasics_reset(Integer number) override
    {
        say_(" XXX %7ld nonbasics set on bound, basics recomputed.", number);
    }
    void factors_have_grown(double factor) override
    {
        // The narrow layout leaves this notice out, whatever the print level.
        if (!is_narrow()) say_(" XXX LU file has increased by a factor of%6.1f.", factor);
    }
    void hessian_singular(Integer rank, double pivot, double smallest) override
    {
        say_(" XXX Factorize detected a singular Hessian.\n     Rank = %6ld.  Diag, min diag = %14.2e%14.2e.", rank,
             pivot, smallest);
    }
    void hessian_indefinite(bool clearly, double square, double smallest) override;
    void does_not_descend(double slope) override { say_(" XXX Small directional derivative = %9.1e.", slope); }
    void newest_does_not_move(Integer variable) override
    {
        say_(" XXX E04UJT: KSAVE not found. JQSAVE = %5ld.", variable);
    }
    void pivot_too_small(double pivot, Integer) override { say_(" XXX Maximum pivot (= %11.1e) is too small.", pivot); }
    void no_pivot_for_slack() override { say_(" XXX No maximum pivot. Problem abandoned."); }
    void unbounded(Integer variable, bool increases) override
    {
        say_(" XXX Variable %6ld can %s indefinitely.", variable, increases ? "increase" : "decrease");
    }
    void scaling_begins() override;
    void scaling_pass(Integer pass, double smallest, double largest, double column_ratio) override
    {
        // Both must agree: prints_scaling_ has to be set, and detail_ prints at the full level
        // alone.
        if (prints_scaling_) detail_(" After pass%3ld%26.10e%25.10e%25.10e", pass, smallest, largest, column_ratio);
    }
    void scales_found(const ScaleSummary&) override;
    void fixed_values_measured(double before, double after) override;
    void scales_reduced(double factor) override
    {
        if (prints_scaling_) detail_(" Scales are large --- reduced by %20.1e", factor);
    }
    void crash_begins(CrashRows) override;
    void crash_done(const CrashCounts&) override;
    void wrong_number_of_basics(Integer given, Integer wanted) override
    {
        detail_("\n XXX WARNING - %7ld basics specified.\n Preferably should have been%7ld.", given, wanted);
    }
    void factorisation_begins(Integer, Demand demand) override
    {
        // The count rises in the argument list, so it goes on even where detail_ prints nothing.
        // The demand is cast because %ld needs an Integer and not an enumerator.
        detail_("\n Factorize%6ld   Demand%9ld   Iteration%6ld", ++factorisations_, static_cast<Integer>(demand),
                iteration_);
    }
    // Prints nothing; the content is copied so that it is still there after the call.
    void basis_listed(const BasisContent& content, Integer) override { basis_ = content; }
    void basis_factorised(const BasisFactors&) override;
    void choice_factorised(const BasisFactors&, Integer rows) override;
    void basis_chosen(Integer swaps) override;
    void column_replaced(Integer variable, Integer row, Integer number) override
    {
        // Together with columns_replaced() this keeps the list short. With replacements numbered
        // from 1, eight of them give five lines and then a total of 8, while three give three
        // lines and no total.
        if (number <= 5) detail_(" Column%7ld  replaced by slack%7ld", number_of(variable), row);
    }
    void columns_replaced(Integer number) override
    {
        if (number > 5) detail_(" and so on.  Total slacks inserted =%6ld.", number);
    }
    void factor_tolerance_falls(double from, double to) override
    {
        // Goes to print_, so it appears at each level but Xel_NoPrint; the update tolerance below
        // is told only with the iterations.
        print_(" XXX LU Factor Tolerance reduced from %10.2e to %10.2e.", from, to);
    }
    void update_tolerance_falls(double from, double to) override
    {
        say_(" XXX LU Update Tolerance reduced from %10.2e to %10.2e.", from, to);
    }
    void factors_grow(Integer missing) override;
    void row_check_failed(double residual, Integer row, double norm) override
    {
        // The notice carries no iteration number of its own; the one printed is whatever
        // iteration_ holds by then.
        say_("\n XXX Row check at itn %6ld.   Max residual =%9.2e  on row%7ld.\n     Norm x = %9.2e.", iteration_,
             residual, row, norm);
    }

    void phase_begins(StartPhase, bool after_equalities) override;
    void phase_ended(StartPhase, ProgramEnding) override;
    void bounds_stretch(StartPhase) override;
    void nearest_point_found(double moved) override
    {
        say_(" XXX Norm(x-x0) minimized. Sum of infeasibilities = %8.2e.", moved);
    }
    void major_begins(Integer major) override;
    void major(const MajorNote&) override;
    void central_differences(bool small_step) override
    {
        say_(" XXX Central differences invoked. %s", small_step ? "Small step length." : "Small reduced gradient.");
    }
    void elastic_weight_rises(double weight) override { say_(" XXX Elastic weight increased to %11.3e.", weight); }
    void elastic_begins(bool infeasible, double weight) override;
    void hessian_reset() override { say_(" XXX Hessian reset."); }
    void search_restarts() override { say_(" XXX Restart linesearch."); }
    void slacks_chosen() override { say_(" XXX All-slack basis B = I selected."); }
    void subproblem_feasible(bool elastic) override;
    void rows_conflict() override
    {
        say_(" XXX Infeasible FPSubproblem\n XXX Elastic Phase 1 : making non-elastic variables feasible.");
    }
    void search_gives_up(Integer values) override
    {
        say_(" XXX The linesearch has evaluated the functions%5ld times.", values);
    }
    void feasibility_begins() override;
    void pass_ended(bool only_feasible, Integer majors, Integer iterations) override;

private:
    // The constructor calls this while the members are still being initialised, so it may use
    // nothing but options_. Levels that aren't listed here leave say_ silent, though print_ may
    // still write.
    bool prints_iterations() const
    {
        const Xel_PrintLevel level = options_.print_level;
        return level == Xel_Iter || level == Xel_Soln_Iter || level == Xel_Soln_Iter_Full;
    }
    bool is_narrow() const { return options_.print_80ch != FALSE; }
    void statistics() const;  // of the matrix
    // Variables count from 1, and 0 stays 0, as it has no place in the array. With a renumbering,
    // variable 3 is printed as original_[2]; without one, as 3.
    Integer number_of(Integer variable) const
    {
        return original_ == nullptr || variable == 0 ? variable : original_[variable - 1];
    }
    void short_line(const IterationNote&);
    void long_line(const IterationNote&);
    void factors_line(const BasisFactors&, Integer rows) const;
    void rule() const;
    void summary(const NonlinearResult& result, const NonlinearSolution& arrays) const;
    // Declared here so that the methods below can take it by reference; its definition isn't
    // needed for that.
    struct Entry;
    void entry(const Entry&) const;
    void describe(Integer j, const NonlinearSolution& arrays, Entry&) const;
    void judge(Integer state, double sign, double dual_tolerance, Entry&) const;
    void heading(bool is_column) const;
    Text name(Integer j) const;

    // Members are initialised in the order of these declarations. options_ has to stay above the
    // printers, because the initialiser of say_ calls prints_iterations(), which reads it.
    const GivenNonlinearProgram& p_;
    const Xel_Optim_Options& options_;
    const NonlinearFunctions& functions_;
    Xel_Comm* const comm_;
    // From the widest to the narrowest: print_ writes at each level but Xel_NoPrint, say_ where
    // iterations are printed, detail_ at the full level. minor_ stands beside them and follows
    // minor_print_level alone.
    const LinePrinter print_, say_, detail_, minor_;
    double condition_ = 1.0;
    Integer integers_ = 0, reals_ = 0;  // of workspace
    // last_major_ begins at -1 so that the row of major 0 isn't skipped as a repeat. factors_ and
    // swaps_ fill columns of the wide rows.
    Integer factors_ = 0, swaps_ = 0, last_major_ = -1, factorisations_ = 0, iteration_ = 0, iterations_before_ = 0;
    Integer degenerate_ = 0, degenerate_before_ = 0;  // steps
    Integer last_detail_ = 0;                         // of the long lines
    // Not owned; null means that the variables have the program's own numbers.
    const Integer* original_ = nullptr;               // numbers of the variables, where the program has others
    BasisContent basis_;
    // Both begin true, so the first row has its heading. major() clears the first flag, and
    // major_begins() sets the second again for each major.
    bool wants_heading_ = true, wants_minor_heading_ = true;
    // Cleared when a major iteration begins.
    bool is_stretched_ = false;                           // beyond the bounds of some linear rows
    bool tells_scaling_ = true, prints_scaling_ = false;  // once for the linear rows, and once afterwards
    // Set when elastic mode starts, then replaced by what subproblem_feasible() is told.
    bool is_elastic_ = false;                             // the quadratic program
};

}  // namespace xel::optim::sparse
