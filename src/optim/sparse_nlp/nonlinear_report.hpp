// What the solver of sparse nonlinear programs prints: its iterations, the solution and how the run ended.
#pragma once

#include "optim/sparse_nlp/nonlinear_solver.hpp"

namespace xel::optim::sparse {

class NonlinearReport final : public Monitor, public NonlinearMonitor {
public:
    NonlinearReport(const NonlinearProgram& program, const Xel_Optim_Options& options, Xel_OutFile& output,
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

    void statistics() const;  // of the matrix
    void solution(const NonlinearResult& result, const NonlinearSolution& arrays);
    // A line, unless nothing is printed.
    template <class... Values>
    void say(const char* format, Values... values) const
    {
        print_(format, values...);
    }

    bool wants_iterations() const override { return true; }
    void iteration(const IterationNote&) override;
    void nonbasics_reset(Integer number) override;
    void factors_have_grown(double factor) override;
    void hessian_singular(Integer rank, double pivot, double smallest) override;
    void hessian_indefinite(bool clearly, double square, double smallest) override;
    void does_not_descend(double slope) override;
    void factorisation_begins(Integer number, Demand demand) override;
    void basis_listed(const BasisContent&, Integer rows) override;
    void basis_factorised(const BasisFactors&) override;
    void basis_chosen(Integer swaps) override;
    void factor_tolerance_falls(double from, double to) override;
    void update_tolerance_falls(double from, double to) override;
    void factors_grow() override;
    void row_check_failed(double residual, Integer row, double norm) override;

    void major_begins(Integer major) override;
    void major(const MajorNote&) override;
    void central_differences(bool small_step) override;
    void elastic_weight_rises(double) override;
    void elastic_begins(bool infeasible, double weight) override;
    void hessian_reset() override;
    void search_restarts() override;
    void begins_again() override;
    void feasibility_begins() override;
    void pass_ended(bool only_feasible, Integer majors, Integer iterations) override;

private:
    bool prints_iterations() const
    {
        const Xel_PrintLevel level = options_.print_level;
        return level == Xel_Iter || level == Xel_Soln_Iter || level == Xel_Soln_Iter_Full;
    }
    bool is_narrow() const { return options_.print_80ch != FALSE; }
    void rule() const;
    void summary(const NonlinearResult& result, const NonlinearSolution& arrays) const;
    struct Entry;
    void entry(const Entry&) const;
    Text name(Integer j) const;

    const NonlinearProgram& p_;
    const Xel_Optim_Options& options_;
    const NonlinearFunctions& functions_;
    Xel_Comm* const comm_;
    const LinePrinter print_, say_, detail_, minor_;
    double condition_ = 1.0;
    Integer factors_ = 0, swaps_ = 0, last_major_ = -1, factorisations_ = 0, iteration_ = 0, iterations_before_ = 0;
    Integer degenerate_ = 0;
    bool wants_heading_ = true, wants_minor_heading_ = true;
};

}  // namespace xel::optim::sparse
