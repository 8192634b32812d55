// The quadratic program that gives each step of sequential quadratic programming: a model of the Lagrangian, minimised
// subject to the linearised constraints (least_squares_program.hpp). solve() takes these stages:
//
//     set_bounds               those of the step, from those of the point. The further a constraint is violated, the
//                              more it counts
//     linearise                brings the last working set up to date
//     run                      solves the program
//     empty_working_set        where linear constraints are violated, though the step 0 violates none: the working set
//                              has misled the search, and it runs once more without
//     end_at_bounds            where no constraint holds the step but bounds of variables: ends it there exactly
//     minimise_in_null_space   where the linearised constraints can't all be met: the step that comes nearest to that
//                              doesn't know the objective, which now decides whatever they leave open
#pragma once

#include "optim/dense_nlp/differences.hpp"
#include "optim/dense_nlp/merit_function.hpp"
#include "optim/dense_nlp/smooth_program.hpp"
#include "optim/dense_qp/least_squares_program.hpp"
#include "optim/dense_qp/starting_set.hpp"

namespace xel::optim {

// Where the caller's matrix A and the Jacobian of c stand one below the other.
struct GeneralRows {
    MatrixView<const double> all;
    double* jacobian;  // its first row, n elements from the next; NULL without nonlinear constraints
    double* lengths;   // of all rows
};

class Subproblem {
public:
    // set works on the rows, with the factor r behind it. The options are those in force.
    Subproblem(const SmoothProgram& program, const Differences& differences, const GeneralRows& rows, WorkingSet& set,
               HessianFactor& r, const Xel_Optim_Options& options);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Takes x to a point within its bounds and the linear constraints, and begins the working set there. Without one,
    // violation receives the sum of the violations that remain.
    [[nodiscard]] Ending find_feasible_point(const Crash& crash, const Monitor& monitor, double& violation);

    // Solves the subproblem from the working set and the states of the last one. The trace is that of the method around
    // it. False: no memory.
    [[nodiscard]] bool solve(const MeritFunction& merit, const Monitor& monitor, const Trace& trace);

    // The linearised constraint i of c.
    const double* row(std::ptrdiff_t i) const { return rows_.jacobian + i * set_.n; }

    Step step;
    double* gradient = nullptr;  // of the objective, in the frame of the working set, which it follows
    double* rlam = nullptr;      // the multipliers of the working set

private:
    void end_at_bounds();
    void set_bounds(const MeritFunction& merit);
    bool linearise();
    bool empty_working_set();
    bool run(const Monitor& monitor, const Trace& trace);
    bool violates_linear() const;
    void count_members();
    void measure();
    double part_within_bounds(const double nearest[]) const;
    void minimise_in_null_space(const Trace& trace);
    Triangle<const double> triangle(std::ptrdiff_t order) const;

    LeastSquaresProgram program(const char* name, const LinearConstraints& constraints, double x[], double ax[]);

    const SmoothProgram& program_;
    const Differences& differences_;
    const GeneralRows rows_;
    WorkingSet& set_;
    HessianFactor& r_;
    const IterationRules rules_;

    double *lower_ = nullptr, *upper_ = nullptr, *weights_ = nullptr;
    double *res_ = nullptr, *res0_ = nullptr, *p_ = nullptr, *ap_ = nullptr, *hz_ = nullptr, *work_ = nullptr;
    Integer* chosen_ = nullptr;
    const WorkArrays memory_;
    Integer violated_ = 0;
};

}  // namespace xel::optim
