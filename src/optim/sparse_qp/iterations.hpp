// Simplex iterations: from basis to basis they take a sparse program to a feasible point, or a linear one to its
// optimum.
//
// The primal simplex method for bounded variables (Dantzig), with partial pricing (pricing.hpp) and a ratio test in two
// passes (Harris) whose tolerance grows (ratio_test.hpp). While there are infeasibilities their sum is minimised, and
// then the objective. Each pass of the loop gives these verdicts, in this order:
//     refresh                   the basis is factorised when that is due. It can't be: no_room, no_factors, singular,
//                               inaccurate, no_memory
//     count_infeasibilities     none is left: optimal, if that was the aim and the rows hold (corrects_rows)
//     find_candidate            a variable pays by the usual tolerance, or else by a finer one, or stands between its
//                               bounds: it enters
//     take_back                 some were set aside, and there was a gain since: once more with them
//     goes_on_at_optimum        nonbasic variables were beside their bounds, or the point beside the rows: once more
//                               from there; or tolerates_the_rest, and is feasible
//     gives_way_to_rounding     what is missed may be made of rounding errors: once more with bounds that leave them
//                               room. Else optimal, or infeasible
//     most_iterations           iteration_limit, where errors give way, too
//     is_credible_ray           nothing stops the variable: unbounded, unless its slope may be a rounding error
#pragma once

#include <cmath>

#include "optim/sparse_qp/basis.hpp"
#include "optim/sparse_qp/pricing.hpp"
#include "optim/sparse_qp/ratio_test.hpp"

namespace xel::optim::sparse {

struct SimplexRules {
    double feasibility = 1e-6, optimality = 1e-6, smallest_pivot = 2e-11, longest_step = 1e20;
    Integer sections = 10;                                                 // of partial pricing
    Integer check_every = 60, factorise_every = 100, reset_every = 10000;  // 0: never
    Integer most_iterations = 0;
    double worst_condition = 1e13;       // of the reduced Hessian
    Integer most_factored = 2147483647;  // superbasic variables; with more, conjugate gradients take its factor's place
    bool hurries = false;                // leaves a program early whose iterations cost more than they bring
};

class Iterations {
public:
    Iterations(Program& program, Basis& basis, const SimplexRules& rules, SimplexMonitor& monitor);
    bool has_memory() const { return static_cast<bool>(arrays_); }

    // Runs the simplex method; there must be no superbasic variables.
    ProgramEnding run(Aim aim);

    Integer iterations = 0, degenerate = 0;
    Integer infeasible = 0;
    double infeasibility = 0.0;  // their sum
    double dual_norm = 1.0;
    double *duals, *reduced_costs;  // of the rows, and of all variables
    double* slope = nullptr;        // the gradient of the quadratic part, if there is one

    // The caller factorises the basis before a run, or lets it go on from the point where the last one ended.
    bool keeps_factors = false;
    void factors_are_fresh() { needs_factors_ = needs_basics_ = false; }

protected:
    // Three hooks for programs whose bounds may be exceeded at a price. The first comes before infeasibilities are
    // counted, the second tells what is exceeded, the third the status of a variable that stops at a bound.
    virtual void relax_bounds() {}
    virtual void add_excess(IterationNote&) const {}
    virtual Status stopped_at(Integer j, bool lower)
    {
        return p_.lower[j] == p_.upper[j] ? Status::fixed : lower ? Status::at_lower : Status::at_upper;
    }

    // What the loops share.
    void begin(Aim aim);
    Halt refresh(bool choose);
    bool count_infeasibilities();  // true: there are none any more
    Price price(double least);
    Price find_candidate(double residual);
    // Why pricing passes a variable over.
    enum Aside : Integer {
        not_aside,
        gains_little,   // though its reduced cost exceeds a finer tolerance
        seems_to_gain,  // by the usual one
    };
    void set_aside(Integer variable, Aside reason);
    Aside reason_for(double reduced_cost) const
    {
        return std::fabs(reduced_cost) > rules_.optimality * slope_size_ ? seems_to_gain : gains_little;
    }
    bool is_aside(Integer variable) const { return pricing_.aside != nullptr && pricing_.aside[variable] != not_aside; }
    bool gave_up_some() const;
    bool take_back(double value);
    bool is_credible_ray(Integer variable, double reduced_cost) const;
    void compute_duals();
    void solve_duals();  // from the basic part of gradient_
    double largest_cost() const;
    void compare_slopes_in_their_units();
    void tell(bool just_feasible, double value);
    bool goes_on_at_optimum(const Price& price, double gradient_norm);
    bool corrects_rows();
    bool tolerates_the_rest();
    Halt end_infeasible();
    virtual bool gives_way_to_rounding();
    void demand(Demand reason);
    void after_step();
    bool is_feasible() const { return infeasible == 0; }

    // The moves of the basic variables when rhs changes by the column in change, per unit.
    Integer list_moves(const SparseVector& change, double factor);
    void take_step(Integer count, const StepLimit& limit);

    Program& p_;
    Basis& basis_;
    const SimplexRules& rules_;
    SimplexMonitor& monitor_;
    Pricing pricing_;
    WorkingTolerance tolerance_;
    bool is_fine_[2] = {};  // the tolerance of reduced costs, while infeasible and when feasible

    Aim aim_ = Aim::linear;
    bool needs_factors_ = true, needs_basics_ = false;
    Demand demand_ = Demand::start;
    bool was_feasible_ = false;  // in this run
    IterationNote note_{};

    SparseVector column_;
    double* gradient_;         // of the basic and superbasic variables
    double slope_size_ = 1.0;  // what slopes are compared with
    double steepest_ = 0.0;    // of the slopes met in this run
    VariableMove* moves_;

private:
    Halt simplex_step(const Price& price, bool& new_duals);

    Integer* aside_;                 // of all variables
    double value_aside_ = HUGE_VAL;  // of the objective when they were taken back
    Integer corrected_at_ = none;    // the iteration at which the rows were corrected before an optimum was told
    WorkArrays arrays_;
};

}  // namespace xel::optim::sparse
