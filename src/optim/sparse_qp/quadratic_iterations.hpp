// Iterations for convex quadratic programs. Besides the basic variables some others are free to move: these superbasic
// ones take Newton steps on the space that the rows leave them, whose Hessian is kept factorised.
//
// This is the reduced gradient method (Wolfe), as an active-set method with a Cholesky factor of the reduced Hessian
// (Gill and Murray). Only the newest superbasic variable may have no curvature yet; then covers_ is false. Each pass of
// the loop gives these verdicts, in this order:
//     refresh                as in simplex iterations, which count infeasibilities as these do
//     form_factor            where there is no factor, or it is_worn. indefinite, if H bends_down; variables without
//                            curvature of their own leave
//     gradient_vanishes      but nothing holds the newest variable: it is set aside
//     pricing_is_due         no: another step with the same variables. Yes: choose_variable finds one that pays; else
//                            one more Newton step, take_back, goes_on_at_optimum and gives_way_to_rounding; else
//                            optimal, infeasible, or weak where a variable that seemed to gain was given up
//     most_superbasics_      superbasic_limit, if one more is to enter
//     most_iterations        iteration_limit, as where it hurries and stagnates
//     step                   inaccurate, unbounded or indefinite; weak: nothing is gained, so the newest is set aside
#pragma once

#include <algorithm>

#include "optim/sparse_qp/iterations.hpp"
#include "optim/sparse_qp/triangular_factor.hpp"

namespace xel::optim::sparse {

// The quadratic part x'H x / 2, which concerns the leading variables.
class Quadratic {
public:
    virtual Integer columns() const = 0;
    // The quadratic function's value at x, and its gradient. A quadratic function with the same H may have linear
    // terms, too.
    virtual double evaluate(const double x[], double gradient[])
    {
        double value = 0.0;
        multiply(x, gradient);
        for (Integer j = 0; j < columns(); ++j) value += 0.5 * x[j] * gradient[j];
        return value;
    }
    // Whether there are none, and H is as somebody gave it: in any units, and often singular. Else this is the model of
    // a nonlinear function, which began as the unit matrix.
    virtual bool is_pure() const { return false; }
    // hv := H v. Both have as many elements as there are columns.
    virtual void multiply(const double v[], double hv[]) = 0;
    // x := about H^-1 v, where only the variables with free[j] = 1 (not 0) can move; v is 0 for the others. A positive
    // definite operation, which may change v.
    virtual void divide(double v[], const double* /*free*/, double x[]) { std::copy_n(v, columns(), x); }

protected:
    ~Quadratic() = default;
};

class QuadraticIterations : public Iterations {
public:
    QuadraticIterations(Program& program, Basis& basis, const SimplexRules& rules, Integer most_superbasics,
                        Quadratic& quadratic, SimplexMonitor& monitor);
    bool has_memory() const { return Iterations::has_memory() && arrays_; }

    // Runs from a feasible point, too, where superbasic variables may stay.
    ProgramEnding run_quadratic(Aim aim = Aim::quadratic);

    double value = 0.0;              // of the quadratic part
    bool ray_moves_columns = false;  // of the Hessian; after an unbounded end

    // Between runs: the Hessian is another one, or it has changed by y y' / a - h h' / b. False: not by that alone, as
    // far as the superbasic variables are concerned.
    void forget_factor()
    {
        has_factor_ = false;
        if (quadratic_.is_pure()) hessian_size_ = norm_ = 0.0;  // a model's stays about the same
    }
    bool update_factor(const double y[], double a, const double h[], double b, double factor);
    double condition() const { return has_factor_ ? factor_.condition() : 0.0; }

protected:
    virtual void add_costs() {}  // to gradient_, at a feasible point
    virtual Price choose_variable() { return find_candidate(gradient_norm_); }

private:
    Halt begin_feasible();
    Halt form_factor();
    void reduce_column(Integer k);
    double size_of_cancelled_terms();
    // How much of that curvature rounding errors may have left of 0.
    double left_by_rounding(double curvature)
    {
        return curvature == 0.0 ? 0.0 : size_of_cancelled_terms() / rules_.worst_condition;
    }
    void project(const double v[], double reduced[]);
    void find_gradients();
    double smallest_square(Integer k) const;
    bool last_diagonal_counts() const;
    bool is_worn();
    bool pricing_is_due();
    bool stagnates() const;
    bool gradient_vanishes() const { return gradient_norm_ <= negligible * slope_size_; }
    Integer enough_steps() const { return iterates_ ? 1 : 2; }

    void set_newest_aside();

    struct Bend {
        double slope = 0.0, curvature = 0.0;
        double rounding = 0.0;  // below which the curvature says nothing
    };
    Bend measure_bend(Integer count);
    StepLimit stop_at_minimum();
    void stop_at_bound(bool had_superbasics, StepLimit& limit);
    void advance_objective(double step, const Bend& bend, double change);
    double rounding_of_slope() const;
    Halt step(const Price& price);
    Halt add_superbasic(const Price& price);
    Halt extend_factor();
    void find_direction(bool newton);
    void follow_last();
    bool bends_down(double smallest);
    void solve_by_gradients();
    void solve_followers(const double v[], double unit);
    void multiply_reduced(const double v[], double product[]);
    double divide_residual();
    Integer extend_direction();
    bool descends(Integer count);

    void meet_bound(const StepLimit& limit);
    void find_row(Integer position);
    Integer choose_superbasic();
    void exchange_in_factor(Integer k, double stays);
    void enter_basis(Integer variable, Integer position);
    void drop_superbasic(Integer k);
    Halt exchange_slack();

    Quadratic& quadratic_;
    const Integer most_superbasics_, columns_;
    TriangularFactor factor_;
    bool has_factor_ = false;
    bool iterates_ = false;  // without a factor
    bool is_fresh_ = false;  // no basic variable has changed since it was formed
    bool covers_ = false;    // the factor includes a sufficient last diagonal: Newton steps are valid
    bool polished_ = false;  // another Newton step was taken since no variable was worth entering
    bool choose_basis_ = true;
    Integer full_steps_ = 0;
    Integer first_iteration_ = 0, first_superbasics_ = 0;  // of this run
    Price newest_;                                         // the superbasic variable that came last, as it was priced
    double objective_ = 0.0, gradient_norm_ = 0.0;
    double gradient_before_ = 0.0;  // the last Newton step
    double directional_ = 0.0, curvature_ = 0.0;
    double hessian_size_ = 0.0;
    double norm_ = 0.0;  // of H, about; 0 before it is needed

    double *reduced_gradient_, *direction_, *row_;  // by superbasic variables
    double *residual_, *conjugate_, *divided_;      // likewise, where they may be too many for a factor
    double *movement_, *product_, *free_;           // by columns of the Hessian
    double *spread_, *image_;                       // likewise, where H is as somebody gave it
    WorkArrays arrays_;
};

}  // namespace xel::optim::sparse
