// What the solvers of sparse problems tell while they work. Each prints it, or not, in its own way.
#pragma once

#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

class BasisFactors;

enum class Demand : Integer {  // why a factorisation is wanted
    start = 0,
    frequency = 1,
    growth = 2,
    update = 7,  // of the factors failed
    residual = 10,
    better_basis = 11,
};

struct ScaleSummary {  // of the columns or the rows
    bool columns;
    Integer smallest_index = 0, largest_index = 0;  // from 1
    double smallest = 0.0, largest = 0.0;
    Integer moderate = 0;  // between 0.5 and 2
    Integer all = 0;
};
// Which rows a crash gives a basic variable. Those of nonlinear constraints come first in a program that has them.
enum class CrashRows : Integer {
    slacks_only = 0,
    all = 1,
    linear = 2,               // the others keep their slacks
    linear_equalities = 3,    // the others keep their slacks
    linear_inequalities = 4,  // of a basis that covers the equalities
    nonlinear = 5,            // of a basis that covers the linear rows
};
struct CrashCounts {
    Integer slacks = 0;
    Integer columns[5] = {};  // free ones, preferred ones, those with one and with two elements, and the others
    Integer padding = 0;      // rows left to their slacks
};
struct BasisContent {
    Integer columns = 0, slacks = 0, elements = 0;
    Integer nonlinear = 0;  // of the columns
};

enum class Aim { feasible_equalities, feasible_start, feasible_point, linear, quadratic };
constexpr bool is_feasibility(Aim aim) { return aim < Aim::linear; }

// What a log shows of an iteration. Variables are counted from 1; 0 is none.
struct IterationNote {
    Aim aim;
    Integer iteration;
    bool just_feasible, first_time;
    Integer section;      // of pricing
    double reduced_cost;  // of the variable that entered
    Integer entered, left_superbasics, left_basis, exchanged;
    double step, pivot;
    Integer infeasible;
    double value;                // of the objective, or the sum of infeasibilities
    Integer stretched;           // bounds that are exceeded at a price, which the value includes
    double excess;               // beyond them in all
    Integer l, u, compressions;  // of the factors
    Integer since;               // the last factorisation
    double gradient_norm;        // of the superbasic variables
    Integer superbasics;
    double condition;    // of the reduced Hessian
    Integer degenerate;  // steps so far
};

// Rows or columns by their bounds.
struct BoundKinds {
    Integer normal = 0, free = 0, fixed = 0, bounded = 0;
};
struct MatrixStatistics {
    BoundKinds rows, columns;
    Integer elements = 0;
    double largest = 0.0, smallest = 0.0;  // outside fixed columns and free rows
    Integer costs = 0;                     // nonzero elements of the objective, outside fixed columns
    double largest_cost = 0.0, smallest_cost = 0.0;
};
struct Violation {
    Integer variable = 0;  // from 1; 0: none
    double size = 0.0;
};
struct NormsAndViolations {
    double x = 0.0, duals = 0.0;
    Violation bounds, reduced_costs;
};
struct ReportedSolution {  // in the caller's units
    ProgramEnding ending;
    bool feasible;
    const double* x;
    const Integer* state;
    const double *multipliers, *scale;  // of the variables, then of the rows
    const double* slope;                // of the quadratic part, for the leading variables
    Integer slope_length;
    double dual_norm;  // of the scaled program
};
struct ProgramSummary {
    Integer iterations, infeasible, superbasics, basic_quadratics, degenerate;
    double infeasibility, objective, linear, quadratic;
    bool scales;
    NormsAndViolations scaled, unscaled;
};

class SimplexMonitor {
public:
    virtual bool wants_summary() const { return false; }
    virtual void statistics(const MatrixStatistics&) {}
    virtual void sections(Integer /*asked*/, Integer /*used*/) {}
    virtual void start(bool /*warm*/) {}
    virtual void iterations_begin() {}
    virtual void summary(const ProgramSummary&) {}
    virtual void solution(const ReportedSolution&) {}

    virtual bool wants_iterations() const { return false; }
    // The program that follows has variables of its own in place of those numbered in original, from 1; 0: of none.
    // nullptr: the numbers are as they were.
    virtual void variables_renumbered(const Integer* /*original*/) {}
    virtual void iteration(const IterationNote&) {}
    virtual void unbounded(Integer /*variable*/, bool /*increases*/) {}
    virtual void nonbasics_reset(Integer /*number*/) {}
    virtual void apparent_optimum(Integer /*variable*/, double /*reduced_cost*/, double /*gradient_norm*/,
                                  double /*dual_norm*/)
    {
    }
    virtual void factors_have_grown(double /*factor*/) {}

    virtual void hessian_singular(Integer /*rank*/, double /*pivot*/, double /*smallest*/) {}
    // clearly: beyond rounding, which ends the run.
    virtual void hessian_indefinite(bool /*clearly*/, double /*square*/, double /*smallest*/) {}
    virtual void does_not_descend(double /*slope*/) {}
    virtual void newest_does_not_move(Integer /*variable*/) {}
    virtual void pivot_too_small(double /*pivot*/, Integer /*position*/) {}
    virtual void no_pivot_for_slack() {}

    virtual void scaling_begins() {}
    virtual void scaling_pass(Integer /*pass*/, double /*smallest*/, double /*largest*/, double /*column_ratio*/) {}
    virtual void scales_found(const ScaleSummary&) {}
    // Norms of what fixed variables bring into the rows, before and after scaling.
    virtual void fixed_values_measured(double /*before*/, double /*after*/) {}
    virtual void scales_reduced(double /*factor*/) {}
    virtual void scales_listed(Integer /*rows*/, const double* /*row_scale*/, Integer /*columns*/,
                               const double* /*column_scale*/)
    {
    }

    virtual void wrong_number_of_basics(Integer /*given*/, Integer /*wanted*/) {}
    virtual void equalities_satisfied(Integer /*iteration*/, Integer /*rows*/) {}

    virtual void crash_begins(CrashRows) {}
    virtual void crash_done(const CrashCounts&) {}

    virtual void factorisation_begins(Integer /*number*/, Demand) {}
    virtual void basis_listed(const BasisContent&, Integer /*rows*/) {}
    virtual void basis_factorised(const BasisFactors&) {}
    virtual void choice_factorised(const BasisFactors&, Integer /*rows*/) {}
    virtual void basis_chosen(Integer /*swaps*/) {}
    virtual void column_replaced(Integer /*variable*/, Integer /*row*/, Integer /*number*/) {}
    virtual void columns_replaced(Integer /*number*/) {}
    virtual void factor_tolerance_falls(double /*from*/, double /*to*/) {}
    virtual void update_tolerance_falls(double /*from*/, double /*to*/) {}
    virtual void factors_grow(Integer /*missing*/) {}  // elements
    virtual void row_check_failed(double /*residual*/, Integer /*row*/, double /*norm*/) {}

protected:
    ~SimplexMonitor() = default;
};

}  // namespace xel::optim::sparse
