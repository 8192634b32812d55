#include "optim/small/squares_solver.hpp"

#include "linalg/dense/least_squares.hpp"
#include "linalg/dense/modified_cholesky.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/small/squares_report.hpp"

namespace xel::optim {

// ---- Stages that stand on their own ----

// Where a step is divided best between singular values s that take part and others: before the first one after which a
// gap makes the conditions of both groups smallest.
Integer grade_by_gap(Integer rank, const double s[])
{
    if (rank <= 2) return std::min<Integer>(rank, 1);
    Integer grade = 1;
    double least = 1.0 + s[1] / s[rank - 1];
    for (Integer j = 2; j < rank; ++j) {
        const double conditions = s[0] / s[j - 1] + s[j] / s[rank - 1];
        if (conditions < least) {
            least = conditions;
            grade = j;
        }
    }
    return grade;
}

// Drops the last singular value, with all others of its decade.
Integer lower_grade(Integer grade, const double s[])
{
    if (grade <= 1) return 0;
    const double decade = std::pow(10.0, std::trunc(std::log10(s[grade - 1])) + 1.0);
    do --grade;
    while (grade > 0 && s[grade - 1] < decade);
    return grade;
}

BidiagonalOutcome decompose_jacobian(Integer m, Integer n, const MatrixView<const double>& jacobian, double s[],
                                     const MatrixView<double>& v, double image[], double work[])
{
    double *const scratch = work, *const copy = work + n;
    copy_region(whole_matrix, m, n, jacobian.first, jacobian.down, copy, n);
    const RightHandSides<double> right{image != nullptr ? 1 : 0, {image, 1}};
    const BidiagonalOutcome outcome = general_svd<double>(m, n, copy, n, right, {}, s, {.wanted = true}, scratch);
    if (outcome.success()) copy_region(whole_matrix, n, n, copy, n, v.first, v.down);
    return outcome;
}

void complete_curvature(Integer q, const double s[], const double b[], double tolerance, const PackedCurvature& matrix,
                        double right[])
{
    for (std::ptrdiff_t k = 0; k < q; ++k) {
        matrix.diagonal[k] += s[k] * s[k];
        right[k] = s[k] * b[k] - right[k];
    }
    factorise_modified(q, tolerance, matrix.lower, matrix.diagonal);
}

// Whether no singular value of an upper triangle is negligible, without computing them. x has n elements.
static bool has_full_rank(std::ptrdiff_t n, const MatrixView<const double>& r, double x[])
{
    // A quick bound for the largest row sum of the inverse, which is often good enough: that of the triangle with all
    // its elements beside the diagonal negative.
    double largest = 0.0;
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        x[i] = 1.0;
        for (std::ptrdiff_t j = i + 1; j < n; ++j) x[i] += std::fabs(r(i, j)) * x[j];
        x[i] /= std::fabs(r(i, i));
        largest = std::max(largest, x[i]);
    }
    constexpr double limit = 0.1 / precision;  // of the condition
    return condition_of_triangle(n, r, static_cast<double>(n) * largest) < limit ||
           condition_of_triangle(n, r, norm_of_inverse(n, r, x)) < limit;
}

SquaresSolver::SquaresSolver(ResidualModel& residuals, const SquaresPoint& at, Xel_Optim_Options& options,
                             bool has_callers_step_max, const Monitor& monitor)
    : residuals_(residuals),
      m_(residuals.m),
      n_(residuals.n),
      units_(residuals.units),
      callers_(at),
      at_{nullptr, at.f, at.jacobian},
      options_(options),
      has_callers_step_max_(has_callers_step_max),
      monitor_(monitor),
      v_{options.v, options.tdv},
      grade_(residuals.n),
      memory_(array(at_.x, n_), array(g_, n_), array(old_g_, n_), array(p_, n_), array(image_, m_),
              array(lower_, n_ * (n_ - 1) / 2), array(diagonal_, n_), array(right_, n_ + 1), array(work_, m_, n_ + 1),
              array(trial_x_, n_), array(trial_f_, m_), array(trial_g_, n_), array(trial_jacobian_, m_, n_),
              array(start_, n_), array(end_, n_))
{
}

// ---- The run ----

Integer SquaresSolver::run()
{
    std::copy_n(callers_.x, n_, start_);
    const bool has_values = residuals_.evaluations > 0;
    Integer code = (has_values ? begin() : start(start_)) ? go_on() : XE_USER_STOP;
    if (has_strayed(code)) {
        const bool has_crept = code != XE_NOERROR && creeps(), has_failed = code != XE_NOERROR && !has_crept;
        code = try_damped_steps(has_crept);
        if (has_failed && code == XE_NOERROR && has_strayed(code)) code = XW_COND_MIN;  // it is on a plateau
    }
    if (code == XW_COND_MIN && options_.iter < options_.max_iter && residuals_.expect_few_digits()) {
        units_.return_variables(at_.x, end_);
        code = start(end_) ? go_on() : XE_USER_STOP;
    }
    give_back_point();
    sum = dot(m_, at_.f, at_.f);
    // The caller's function may refuse a point where it had a value before.
    if (code == XE_NOERROR && !std::isfinite(sum)) code = XW_COND_MIN;
    options_.grade = grade_;
    options_.nf = residuals_.evaluations;
    const bool has_ended = code == XE_NOERROR || code == XW_TOO_MANY_ITER || code == XW_COND_MIN;
    if (const Integer failure = has_ended ? factorise(true) : code; failure != XE_NOERROR) {
        std::fill_n(options_.s, n_, 0.0);  // there is no fit that has covariances
        return failure;
    }
    if (monitor_.print_level != Xel_NoPrint) report(true);
    keep_covariances();
    transpose(n_, v_);
    return code;
}

// Iterates, and chooses the units anew where others may lead on.
Integer SquaresSolver::go_on()
{
    Integer code = iterate();
    for (int times = 0; times < 3 && needs_other_units(code); ++times) {
        give_back_point();
        code = begin() ? iterate() : XE_USER_STOP;
    }
    return code;
}

// Whether x has outgrown the units of a run that failed, or no variable that changes by its size changes f by much in
// those of a success, which may be none then. But at a double root at 0 each unit would only lead to the next.
bool SquaresSolver::needs_other_units(Integer code) const
{
    constexpr double much = 0.1;
    const auto comes_to_0 = [](double x) { return x != 0.0 && std::fabs(x) < least_ordinary; };
    if (code == XW_COND_MIN) return !units_.suit(at_.x);
    bool needs = code == XE_NOERROR && std::none_of(at_.x, at_.x + n_, comes_to_0);
    for (std::ptrdiff_t j = 0; j < n_ && needs; ++j)
        needs = norm(m_, column(at_.jacobian, 0, j)) * size_from_one(at_.x[j]) < much;
    return needs;
}

// Begins once more at the caller's start, and goes on from the better end. That is x, too, where the caller's function
// asks for an end.
Integer SquaresSolver::try_damped_steps(bool has_crept)
{
    constexpr Integer few = 5;  // are enough where the first way crept towards a minimum nearby
    const auto length = [&] { return std::sqrt(sum) * units_.function; };  // of the caller's residuals
    const double first_length = length();
    units_.return_variables(at_.x, end_);
    sum = INFINITY;  // until it has begun
    way_ = Way::damped;
    way_began_ = options_.iter;
    left_for_last_ = has_crept ? few : 0;
    const Integer code = start(start_) ? go_on() : XE_USER_STOP;
    left_for_last_ = 0;
    way_ = Way::last;
    if (code != XE_SVD_FAIL && length() < first_length) units_.return_variables(at_.x, end_);
    if (code != XE_USER_STOP) return start(end_) ? go_on() : XE_USER_STOP;
    units_.take_variables(end_, at_.x);
    return code;
}

Integer SquaresSolver::iterate()
{
    for (;;) {
        if (options_.iter >= options_.max_iter - left_for_last_) return XW_TOO_MANY_ITER;
        x_norm_ = length(n_, at_.x);
        if (has_converged()) return XE_NOERROR;
        if (creeps()) return XW_COND_MIN;

        Attempt attempt = Attempt::none;
        do {
            const Integer failure = factorise(way_ == Way::damped || !gets_on_well());
            if (failure != XE_NOERROR) return failure;
            if (options_.iter == 0) first_rank_ = rank_;
            choose_grade(attempt == Attempt::none);
            if (way_ == Way::damped) find_damped_direction();
            else find_direction();
            attempt = correct_direction() ? search() : Attempt::stopped;
            if (attempt == Attempt::stopped) return XE_USER_STOP;
            if (attempt == Attempt::failed && is_stationary()) return XE_NOERROR;
        } while (attempt == Attempt::failed && grade_ > 0);
        if (attempt == Attempt::failed) return XW_COND_MIN;
    }
}

// Begins at a point in the caller's units. Before it has been evaluated only the variables tell theirs.
bool SquaresSolver::start(const double x[])
{
    for (std::ptrdiff_t j = 0; j < n_; ++j) units_.choose(j, std::fabs(x[j]));
    units_.take_variables(x, at_.x);
    if (!residuals_.evaluate(ResidualModel::both, at_.x, at_.f, at_.jacobian)) return false;
    is_factorised_ = false;
    // Differences over a part of what rounding errors have left of 0 tell next to nothing: only those in the units that
    // follow do.
    for (int times = 0; times < 2; ++times) {
        give_back_point();
        if (!begin()) return false;
    }
    return true;
}

// Begins at the caller's point, in units that suit it.
bool SquaresSolver::begin()
{
    const double residuals = norm(m_, at_.f);
    double largest_effect = 0.0;
    bool has_changed = false;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        const double slope = norm(m_, column(at_.jacobian, 0, j)),
                     size = own_size(callers_.x[j], residuals, slope, zero_by_rounding);
        largest_effect = std::max(largest_effect, slope * size);
        has_changed |= units_.choose(j, size);
        if (size < std::fabs(callers_.x[j])) units_.count_from(j, callers_.x[j], size);
    }
    units_.function = Units::at_most_1(residuals + largest_effect);
    take_point();
    if (!residuals_.begin(has_changed, at_.x, at_.f, at_.jacobian)) return false;
    sum = old_sum_ = dot(m_, at_.f, at_.f);
    find_gradient(at_.f, at_.jacobian, g_);
    gain_ = first_gain;
    return true;
}

void SquaresSolver::find_gradient(const double f[], const MatrixView<double>& jacobian, double g[]) const
{
    const auto rows =
        full_matrix<const double>(residuals_.m, residuals_.n, jacobian.first, static_cast<Integer>(jacobian.down));
    general_product<double>(Transpose, rows, 2.0, f, 0.0, g);
}

// ---- The verdicts ----

// A plateau is flat as well, though the way down is long: only a point that is stationary ends the run.
bool SquaresSolver::has_converged()
{
    return has_vanished() || is_hidden_by_dates() || ((has_settled() || is_flat()) && is_stationary());
}

bool SquaresSolver::has_vanished() const { return sum < precision * precision; }

// Whether the last digits of dates may change F by more than a plain step could gain: no search would see that gain.
bool SquaresSolver::is_hidden_by_dates()
{
    // The residuals' errors are independent of each other.
    const double error = 2.0 * std::sqrt(sum / m_) * residuals_.errors_by_dates(at_.jacobian);
    return error > 0.0 && factorise(false) == XE_NOERROR && plain_gain() < error;
}

// Variables that count in small units have small slopes anywhere, so that theirs have to vanish in the caller's, too.
bool SquaresSolver::is_flat() const
{
    double squares = 0.0;
    for (std::ptrdiff_t j = 0; j < n_; ++j) squares += std::pow(g_[j] / std::min(1.0, units_[j]), 2);
    return squares < precision * std::sqrt(sum);
}

bool SquaresSolver::has_settled() const
{
    const double tolerance = std::max(options_.optim_tol, rounding) + precision;
    return options_.iter > 0 && step_ * p_norm_ < tolerance * (1.0 + x_norm_) &&
           std::fabs(old_sum_ - sum) < tolerance * tolerance * (1.0 + sum) &&
           length(n_, g_) < residuals_.negligible_gradient(options_.optim_tol) * (1.0 + sum);
}

// As in a curved valley: another way may be much shorter, if it can be as long.
bool SquaresSolver::creeps()
{
    constexpr Integer least_steps = 10;  // a way may begin slowly
    const Integer steps = options_.iter - way_began_, left = options_.max_iter - options_.iter;
    return way_ != Way::last && gets_on_badly() && steps >= std::max(least_steps, residuals_.n) && left >= steps &&
           !is_stationary();
}

// Whether another way may lead lower. On a plateau J has lost rank. Where f is orthogonal to J's columns but for their
// errors, it is only those that hide the minimum.
bool SquaresSolver::has_strayed(Integer code)
{
    if (options_.iter == 0 || options_.iter >= options_.max_iter) return false;
    if (code == XE_NOERROR) return factorise(false) == XE_NOERROR && rank_ < first_rank_;
    return code == XE_SVD_FAIL || (code == XW_COND_MIN && !is_orthogonal(residuals_.jacobian_error()));
}

// Whether the residuals are all but orthogonal to each column of the Jacobian, whatever the units. Where the columns
// nearly depend on each other, that tells a minimum, though a plain step seems to gain something there.
bool SquaresSolver::is_orthogonal(double nearly) const
{
    const double most = nearly * 2.0 * std::sqrt(sum);
    for (std::ptrdiff_t j = 0; j < n_; ++j)
        if (!(std::fabs(g_[j]) <= most * norm(m_, column(at_.jacobian, 0, j)))) return false;
    return true;
}

// Whether f is orthogonal to J's columns, or a plain step could gain nothing that counts. Neither depends on the units
// of x.
bool SquaresSolver::is_stationary()
{
    if (!std::isfinite(sum)) return false;
    return is_orthogonal(right_angle) || (factorise(false) == XE_NOERROR && plain_step_gains_nothing());
}

// What a whole step of the linear model would take from F.
double SquaresSolver::plain_gain() const { return dot(rank_, image_, image_); }

bool SquaresSolver::plain_step_gains_nothing() const
{
    constexpr double negligible = negligible_gradient_length * negligible_gradient_length;
    return plain_gain() < negligible * size_from_one(sum);
}

// ---- A direction ----

// J = Q R does where J has full rank without doubt, and costs a fraction of the singular values.
Integer SquaresSolver::factorise(bool wants_singular_values)
{
    if (is_factorised_ && (is_decomposed_ || !wants_singular_values)) return XE_NOERROR;
    if (!wants_singular_values) {
        const MatrixView<double> r{work_, n_ + 1};
        for (std::ptrdiff_t i = 0; i < m_; ++i) {
            std::copy_n(&at_.jacobian(i, 0), n_, &r(i, 0));
            r(i, n_) = -at_.f[i];
        }
        factorise_qr<double>(m_, n_ + 1, r, right_);
        copy(n_, column(r, 0, n_), image_);
        rank_ = residuals_.n;
        is_decomposed_ = false;
        is_factorised_ = has_full_rank(n_, r, right_);
        if (is_factorised_) return XE_NOERROR;
    }
    std::copy_n(at_.f, m_, image_);
    const BidiagonalOutcome outcome =
        decompose_jacobian(residuals_.m, residuals_.n, at_.jacobian, options_.s, v_, image_, work_);
    negate(n_, image_);
    rank_ = numerical_rank(residuals_.n, options_.s, rounding);
    is_decomposed_ = is_factorised_ = outcome.success();
    return outcome.success() ? XE_NOERROR : outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_FAIL;
}

void SquaresSolver::choose_grade(bool is_new)
{
    if (is_new) grade_ = std::min(grade_, rank_);
    if (!is_new) trusts_model_ = false;
    else if (gets_on_well()) trusts_model_ = true;
    if (gets_on_badly() && !(trusts_model_ && curvature_can_wait())) {
        grade_ = trusts_model_ ? grade_by_gap(rank_, options_.s) : lower_grade(grade_, options_.s);
        trusts_model_ = false;
    }
    if (trusts_model_) grade_ = rank_;
}

// Curvature is costly to learn. At the minimum no step gains anything; and where F is nearly all noise, good steps gain
// next to nothing of it: they are told by how much less the next plain one could gain than the last step did. But where
// J lacks rank, some variables only show in the curvature, as on a plateau or between two equal ways down.
bool SquaresSolver::curvature_can_wait() const
{
    constexpr double much_less = 0.1;
    if (plain_step_gains_nothing()) return true;
    return residuals_.has_costly_curvature() && rank_ == residuals_.n && plain_gain() < much_less * (old_sum_ - sum);
}

void SquaresSolver::find_direction()
{
    if (is_decomposed_) return solve_by_singular_values(n_, grade_, options_.s, image_, v_.first, v_.down, p_, right_);
    std::copy_n(image_, n_, p_);
    const auto r = full_triangle<const double>(UpperTriangle, residuals_.n, work_, residuals_.n + 1);
    triangular_solve<double>(NoTranspose, NotUnitTriangular, r, p_);
}

// Levenberg's and Marquardt's step: damped until x changes by no more than a part of its sizes, on average.
void SquaresSolver::find_damped_direction()
{
    constexpr double most = 0.3;
    const double* const s = options_.s;
    const auto change = [&] {
        double squares = 0.0;
        for (std::ptrdiff_t j = 0; j < n_; ++j) squares += std::pow(p_[j] / size_from_one(at_.x[j]), 2);
        return std::sqrt(squares / static_cast<double>(n_));
    };
    double damping = 0.0;  // as a part of the square of the last singular value
    do {
        for (Integer i = 0; i < grade_; ++i)
            trial_g_[i] = image_[i] / (1.0 + damping * std::pow(s[grade_ - 1] / s[i], 2));
        solve_by_singular_values(n_, grade_, s, trial_g_, v_.first, v_.down, p_, right_);
        damping = 2.0 * damping + 1.0;
    } while (change() > most);
}

// Adds the part in the space of the other singular vectors V2, by the equations of Newton's method there: with the
// curvature T of the residuals, (S2^2 + V2'T V2) z = S2 b2 - V2'T p.
bool SquaresSolver::correct_direction()
{
    const Integer q = residuals_.n - grade_;
    if (trusts_model_ || q == 0) return true;
    const MatrixView<const double> others = v_.from(grade_, 0).transposed();
    const bool go_on = residuals_.find_curvature({.x = at_.x,
                                                  .f = at_.f,
                                                  .sum = sum,
                                                  .q = q,
                                                  .v = others,
                                                  .p = grade_ > 0 ? p_ : nullptr,
                                                  .matrix = {lower_, diagonal_},
                                                  .product = right_});
    if (!go_on) return false;

    complete_curvature(q, options_.s + grade_, image_ + grade_, precision, {lower_, diagonal_}, right_);
    solve_modified(q, lower_, diagonal_, right_, right_);
    for (std::ptrdiff_t k = 0; k < q; ++k) axpy(n_, right_[k], column(others, 0, k), p_);
    return true;
}

// ---- A step along it ----

SquaresSolver::Attempt SquaresSolver::search()
{
    if (monitor_.prints_iterations()) {
        give_back_point();
        if (shows_singular_values()) factorise(true);
        report(false);
        take_point();
    }
    double slope = dot(n_, g_, p_);
    if (slope > 0.0) {
        negate(n_, p_);
        slope = -slope;
    }
    old_sum_ = sum;
    step_ = 1.0;
    std::copy_n(g_, n_, old_g_);
    p_norm_ = length(n_, p_);
    callers_p_norm_ = length(n_, units_.callers_step(p_));
    const DescentLine line{sum, slope, x_norm_, p_norm_, length(n_, g_)};
    const double longest =
        bounded_quotient(std::min(options_.step_max, out_of_range), has_callers_step_max_ ? callers_p_norm_ : p_norm_);
    const Attempt attempt = follow(line, line.limits(options_.linesearch_tol, longest));
    ++options_.iter;
    gain_ = (old_sum_ - sum) / old_sum_;
    if (attempt == Attempt::succeeded) residuals_.learn({step_, p_, g_, old_g_, at_.jacobian});
    return attempt;
}

SquaresSolver::Attempt SquaresSolver::follow(const DescentLine& line, const LineLimits& limits)
{
    const bool with_slopes = options_.minlin == Xel_Lin_Deriv;
    const auto wanted = with_slopes ? ResidualModel::both : ResidualModel::values;
    const MatrixView<double> jacobian{trial_jacobian_, n_};
    const auto evaluate = [&](double step, double& f, double& slope) {
        for (std::ptrdiff_t j = 0; j < n_; ++j) trial_x_[j] = at_.x[j] + step * p_[j];
        if (!residuals_.evaluate(wanted, trial_x_, trial_f_, jacobian)) return false;
        f = dot(m_, trial_f_, trial_f_);
        if (with_slopes) {
            find_gradient(trial_f_, jacobian, trial_g_);
            slope = dot(n_, trial_g_, p_);
        }
        return true;
    };
    const auto keep = [&] {
        std::copy_n(trial_f_, m_, at_.f);
        if (!with_slopes) return;
        std::copy_n(trial_g_, n_, g_);
        copy_matrix<double>(m_, n_, jacobian, at_.jacobian);
    };
    const LineOutcome found = with_slopes ? search_line<SlopeMinimiser>(line, limits, 1.0, evaluate, keep)
                                          : search_line<ValueMinimiser>(line, limits, 1.0, evaluate, keep);
    if (found.stopped()) return Attempt::stopped;
    const Attempt attempt = found ? Attempt::succeeded : Attempt::failed;
    if (found) {
        step_ = found.step;
        sum = found.f;
        axpy(n_, step_, p_, at_.x);
        is_factorised_ = false;
    }
    if (with_slopes && found) return attempt;

    // Values alone don't tell the new Jacobian, and a search that failed has left the residuals of another point.
    const auto missing = found ? ResidualModel::jacobian : wanted;
    if (!residuals_.evaluate(missing, at_.x, at_.f, at_.jacobian)) return Attempt::stopped;
    find_gradient(at_.f, at_.jacobian, g_);
    return attempt;
}

// ---- For the caller ----

// Between these two the residuals and their Jacobian are in the caller's units, as is x in the caller's array.
void SquaresSolver::give_back_point()
{
    units_.return_variables(at_.x, callers_.x);
    units_.return_values(m_, at_.f, at_.f);
    units_.return_jacobian(m_, at_.jacobian, at_.jacobian);
    is_factorised_ &= units_.are_callers();
}
void SquaresSolver::take_point()
{
    units_.take_variables(callers_.x, at_.x);
    units_.take_values(m_, at_.f, at_.f);
    units_.take_jacobian(m_, at_.jacobian, at_.jacobian);
    is_factorised_ &= units_.are_callers();
}

// Where the columns of the caller's Jacobian differ by half the digits, its singular values hide how well the variables
// are determined. Then those in the solver's units take their place, such that they give the same covariances.
void SquaresSolver::keep_covariances()
{
    double* const s = options_.s;
    const double largest = s[0];
    if (units_.are_callers() || s[n_ - 1] >= std::sqrt(precision) * largest) return drop_dependencies();
    take_point();
    if (factorise(true) == XE_NOERROR) {
        drop_dependencies();
        const double scale = largest / s[0];
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            s[i] *= scale;
            for (std::ptrdiff_t j = 0; j < n_; ++j) v_(i, j) *= scale / units_.function * units_[j];
        }
    }
    give_back_point();
}

// The last singular values are 0 where the columns of the Jacobian cancel each other but for their errors.
void SquaresSolver::drop_dependencies()
{
    for (std::ptrdiff_t i = n_; i-- > 0;) {
        double terms = 0.0;
        for (std::ptrdiff_t j = 0; j < n_; ++j) terms += std::fabs(v_(i, j)) * norm(m_, column(at_.jacobian, 0, j));
        if (!(options_.s[i] <= residuals_.jacobian_error() * terms)) return;
        options_.s[i] = 0.0;
    }
}

void SquaresSolver::report(bool is_last)
{
    find_gradient(at_.f, at_.jacobian, trial_g_);
    Xel_Search_Report report = new_report(n_, callers_.x, options_);
    report.m = residuals_.m;
    report.fvec = callers_.f;
    report.fjac = callers_.jacobian.first;
    report.tdfjac = static_cast<Integer>(callers_.jacobian.down);
    report.g = trial_g_;
    report.s = options_.s;
    report.grade = grade_;
    report.nf = residuals_.evaluations;
    report.step = step_;
    report.step_norm = step_ * callers_p_norm_;
    report_squares(report, options_.name, monitor_, is_last);
}

}  // namespace xel::optim
