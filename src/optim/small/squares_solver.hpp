// A minimum of a sum of squares F(x) = f(x)'f(x), from its residuals f: Gauss-Newton steps on the leading singular
// values of the Jacobian J. Where those get on badly, and not just because F is nearly all noise, fewer take part, and
// the curvature of the residuals tells the step in the space of the others. P. E. Gill and W. Murray, Algorithms for the
// solution of the nonlinear least-squares problem, SIAM J. Numer. Anal. 15, 1978.
//
// iterate() ends with the first of these that applies:
//     XW_TOO_MANY_ITER       no more iterations are allowed
//     has_converged          F has_vanished; or what a plain step could gain is_hidden_by_dates; or the last step, the
//                            fall and the gradient are small (has_settled), or the gradient alone is tiny (is_flat).
//                            These two count only where the point is_stationary: f is orthogonal to J's columns, or a
//                            plain step could hardly gain anything
//     creeps                 after ten steps, or as many as there are variables, one hardly gains anything:
//                            XW_COND_MIN, but not on the last way (below)
// Else it tries one direction after the other until a step is better:
//     factorise              J = Q R, and further to its singular values where steps get on badly or J's rank is in
//                            doubt
//     choose_grade           says how many singular values take part from now on, fewer after each failure;
//     find_direction         is the step on those,
//     correct_direction      and adds what the curvature tells of the others
// A direction without a better step is success where the point is_stationary, as steps can be too short to be told from
// none. If not even the grade 0 helps, it is XW_COND_MIN.
//
// Steps that are too long may lead over a hill to a plateau, or into a curved valley. So run() asks whether the way
//     has_strayed            no better point was found, or J has lost rank since the start. Then try_damped_steps
//                            begins once more at the caller's start, by Levenberg's and Marquardt's steps
//                            (find_damped_direction). The last way goes on from the better end, for which a few
//                            iterations are left if the first one only crept. Where that found no better point, a
//                            plateau at the end is no success
// If that ends with XW_COND_MIN, too, the residuals may have errors. They expect_few_digits from now on: differences
// are longer, and it goes on once.
//
// It works in units that suit the start (optim/smooth/units.hpp), and in the caller's arrays but for x. go_on() chooses
// them anew where it needs_other_units, up to three times on each way.
//
//     SquaresSolver solver(residuals, {x, fvec, {fjac, tdfjac}}, options, false, monitor);
//     if (!solver) return report.out_of_memory();
//     const Integer code = solver.run();      and solver.sum is F
#pragma once

#include "linalg/dense/bidiagonal_svd.hpp"
#include "optim/dense_qp/monitor.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/small/descent_line.hpp"
#include "optim/small/residual_model.hpp"

namespace xel::optim {

// A point, and the residuals and their Jacobian there.
struct SquaresPoint {
    double *x, *f;
    MatrixView<double> jacobian;
};

// ---- Stages that stand on their own ----

// How many of the singular values s take part in a step: as a gap between them suggests, or some fewer than before.
Integer grade_by_gap(Integer rank, const double s[]);
Integer lower_grade(Integer grade, const double s[]);

// J = U S V', with V' in v. image, if not null, has the m residuals and becomes U' f. work has room for (m + 1) n
// elements.
BidiagonalOutcome decompose_jacobian(Integer m, Integer n, const MatrixView<const double>& jacobian, double s[],
                                     const MatrixView<double>& v, double image[], double work[]);

// The equations of Newton's method in the space of the q singular vectors that don't take part, which have the singular
// values s and the elements b of -U' f. matrix and right: in, the curvature of the residuals there and its product with
// the rest of the step; out, the factors L D L' and the right-hand side.
void complete_curvature(Integer q, const double s[], const double b[], double tolerance, const PackedCurvature& matrix,
                        double right[]);

class SquaresSolver {
public:
    // The options are those in force; the results that belong there are put into them. A step_max of the caller's
    // counts in the caller's units. The point has its values if the model has been evaluated.
    SquaresSolver(ResidualModel& residuals, const SquaresPoint& at, Xel_Optim_Options& options,
                  bool has_callers_step_max, const Monitor& monitor);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Returns XE_NOERROR or how else it ended: XE_USER_STOP, XE_SVD_FAIL, XE_ALLOC_FAIL, XW_TOO_MANY_ITER, XW_COND_MIN.
    Integer run();
    double sum = 0.0;  // F

private:
    // What became of the last direction. none: there has been none yet; stopped: by the caller's function.
    enum class Attempt { none, succeeded, failed, stopped };

    // The first and the damped one lead from the caller's start, the last one on from the better of their ends.
    enum class Way { first, damped, last };

    bool start(const double x[]);
    bool begin();
    Integer go_on();
    bool needs_other_units(Integer code) const;
    Integer iterate();
    Integer try_damped_steps(bool has_crept);
    void find_gradient(const double f[], const MatrixView<double>& jacobian, double g[]) const;
    bool has_converged();
    bool has_vanished() const;
    bool is_hidden_by_dates();
    bool has_settled() const;
    bool is_flat() const;
    bool creeps();
    bool has_strayed(Integer code);
    static constexpr double right_angle = 1e-5;  // a cosine that counts as 0
    bool is_orthogonal(double nearly) const;
    bool is_stationary();
    double plain_gain() const;
    bool plain_step_gains_nothing() const;
    Integer factorise(bool wants_singular_values);
    void choose_grade(bool is_new);
    bool curvature_can_wait() const;
    void find_direction();
    void find_damped_direction();
    bool correct_direction();
    Attempt search();
    Attempt follow(const DescentLine& line, const LineLimits& limits);
    bool shows_singular_values() const
    {
        return monitor_.print_fun != nullptr || monitor_.print_level == Xel_Soln_Iter_Full;
    }
    void take_point();
    void give_back_point();
    void keep_covariances();
    void drop_dependencies();
    void report(bool is_last);

    ResidualModel& residuals_;
    const std::ptrdiff_t m_, n_;
    Units& units_;  // of all numbers here but the caller's
    const SquaresPoint callers_;
    SquaresPoint at_;  // f and the Jacobian are in the caller's arrays
    Xel_Optim_Options& options_;
    const bool has_callers_step_max_;
    const Monitor& monitor_;

    Way way_ = Way::first;
    Integer way_began_ = 0;      // after so many iterations
    Integer left_for_last_ = 0;  // iterations that the damped way leaves
    double old_sum_ = 0.0, x_norm_ = 0.0;
    double step_ = 0.0, p_norm_ = 0.0;  // of the last search
    double callers_p_norm_ = 0.0;
    // The part of F by which that reduced it; before the first one, more than any does. Where the residuals nearly
    // vanish, plain steps gain most of F: after a good gain the next is plain, after a poor one corrected, unless
    // curvature_can_wait().
    static constexpr double good_gain = 0.1, poor_gain = 0.01, first_gain = 10.0;
    double gain_ = first_gain;
    bool gets_on_well() const { return gain_ > good_gain; }
    bool gets_on_badly() const { return !(gain_ > poor_gain); }

    // J = Q R, or J = U S V', with S in the options and the right singular vectors in the rows of v.
    bool is_factorised_ = false, is_decomposed_ = false;  // as it is here
    Integer rank_ = 0, first_rank_ = 0;                   // here, and at the start
    const MatrixView<double> v_;
    Integer grade_;             // how many singular values take part in a step
    bool trusts_model_ = true;  // steps need no correction

    double *g_ = nullptr, *old_g_ = nullptr, *p_ = nullptr;
    double* image_ = nullptr;  // -Q'f, or -U'f
    double *lower_ = nullptr, *diagonal_ = nullptr, *right_ = nullptr;
    double* work_ = nullptr;  // for factors of the Jacobian
    double *trial_x_ = nullptr, *trial_f_ = nullptr, *trial_g_ = nullptr, *trial_jacobian_ = nullptr;
    double *start_ = nullptr, *end_ = nullptr;  // the caller's start and the better end, in the caller's units
    const WorkArrays memory_;
};

}  // namespace xel::optim
