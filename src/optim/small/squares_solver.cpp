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

namespace {

// The length of the residuals and of the terms that make them up, to first order: f may be near 0 by chance.
double size_of_terms(std::ptrdiff_t m, std::ptrdiff_t n, const SquaresPoint& at)
{
    double size = norm(m, at.f);
    for (std::ptrdiff_t j = 0; j < n; ++j) size += std::fabs(at.x[j]) * norm(m, column(at.jacobian, 0, j));
    return size;
}

// Whether no singular value of an upper triangle is negligible, without computing them. x has n elements.
bool has_full_rank(std::ptrdiff_t n, const MatrixView<const double>& r, double x[])
{
    // A quick bound for the largest row sum of the inverse, which is often good enough: that of the triangle with all
    // its elements beside the diagonal negative.
    double row_sum = 0.0, inverse_row_sum = 0.0;
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        double sum = 0.0, inverse_sum = 1.0;
        for (std::ptrdiff_t j = i + 1; j < n; ++j) {
            const double element = std::fabs(r(i, j));
            sum += element;
            inverse_sum += element * x[j];
        }
        const double diagonal = std::fabs(r(i, i));
        x[i] = inverse_sum / diagonal;
        row_sum = std::max(row_sum, sum + diagonal);
        inverse_row_sum = std::max(inverse_row_sum, x[i]);
    }
    constexpr double limit = 0.1 / precision;  // of the condition
    return static_cast<double>(n) * row_sum * inverse_row_sum < limit ||
           condition_of_triangle(n, r, norm_of_inverse(n, r, x)) < limit;
}

}  // namespace

SquaresSolver::SquaresSolver(ResidualModel& residuals, const SquaresPoint& at, const SquaresRules& rules,
                             Xel_Optim_Options& options, const Monitor& monitor)
    : residuals_(residuals),
      m_(residuals.m),
      n_(residuals.n),
      units_(residuals.units),
      callers_(at),
      at_{nullptr, nullptr, {nullptr, n_}},
      rules_(rules),
      options_(options),
      monitor_(monitor),
      v_{nullptr, n_},
      grade_(residuals.n),
      memory_(array(at_.x, n_), array(at_.f, m_), array(at_.jacobian.first, m_, n_), array(s_, n_),
              array(v_.first, n_, n_), array(g_, n_), array(old_g_, n_), array(p_, n_), array(image_, m_),
              array(lower_, n_ * (n_ - 1) / 2), array(diagonal_, n_), array(right_, n_ + 1), array(trial_x_, n_),
              array(trial_f_, m_), array(trial_g_, n_), array(trial_jacobian_, m_, n_), array(work_, m_, n_ + 1))
{
}

// ---- The run ----

Integer SquaresSolver::run()
{
    if (!start()) return XE_USER_STOP;
    Integer code = iterate();
    for (int times = 0; times < 3 && code == XW_COND_MIN && !units_.suit(at_.x); ++times) {
        give_back();
        choose_units(true);
        code = begin(true) ? iterate() : XE_USER_STOP;
    }
    if (code == XE_NOERROR || code == XW_TOO_MANY_ITER || code == XW_COND_MIN) {
        const Integer failure = decompose();
        if (failure != XE_NOERROR) code = failure;
        else if (monitor_.print_level != Xel_NoPrint) report(true);
    }
    give_back();
    if (is_decomposed_) {
        give_back_decomposition();
        keep_covariances();
    }
    sum *= units_.function * units_.function;
    options_.grade = grade_;
    return code;
}

Integer SquaresSolver::iterate()
{
    for (;;) {
        options_.nf += residuals_.jacobian_cost();
        if (options_.iter >= options_.max_iter) return XW_TOO_MANY_ITER;
        x_norm_ = length(n_, at_.x);
        if (has_converged()) return XE_NOERROR;

        Attempt attempt = find_plain_direction() ? search() : Attempt::none;
        while (attempt == Attempt::none || (attempt == Attempt::failed && grade_ > 0 && !is_stationary())) {
            if (const Integer failure = decompose(); failure != XE_NOERROR) return failure;
            choose_grade(attempt == Attempt::none);
            find_direction();
            attempt = correct_direction() ? search() : Attempt::stopped;
        }
        if (attempt == Attempt::stopped) return XE_USER_STOP;
        if (attempt == Attempt::failed) return is_stationary() ? XE_NOERROR : XW_COND_MIN;
    }
}

bool SquaresSolver::start()
{
    options_.nf = 1;
    if (!rules_.has_values) {
        choose_units(false);
        units_.take_variables(callers_.x, at_.x);
        if (!residuals_.evaluate(ResidualModel::both, at_.x, at_.f, at_.jacobian)) return false;
        give_back();
    }
    const bool differs_anew = choose_units(true);
    if (differs_anew) options_.nf += residuals_.jacobian_cost();
    return begin(differs_anew);
}

// Chooses units that suit the caller's point. Before the first evaluation only the variables tell. Returns whether a unit
// of theirs has changed.
bool SquaresSolver::choose_units(bool has_values)
{
    const double residuals = has_values ? norm(m_, callers_.f) : 0.0;
    bool has_changed = false;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        const double slope = has_values ? norm(m_, column(callers_.jacobian, 0, j)) : 0.0;
        has_changed |= units_.choose(j, own_size(callers_.x[j], residuals, slope));
    }
    if (has_values) units_.function = Units::at_most_1(size_of_terms(m_, n_, callers_));
    return has_changed;
}

// Begins at the caller's point in the units as they are now. Differences go a part of them.
bool SquaresSolver::begin(bool differs_anew)
{
    units_.take_variables(callers_.x, at_.x);
    units_.take_values(m_, callers_.f, at_.f);
    units_.take_jacobian(m_, callers_.jacobian, at_.jacobian);
    if (differs_anew && residuals_.jacobian_cost() > 0 &&
        !residuals_.evaluate(ResidualModel::jacobian, at_.x, at_.f, at_.jacobian))
        return false;
    residuals_.forget();
    sum = old_sum_ = dot(m_, at_.f, at_.f);
    find_gradient(at_.f, at_.jacobian, g_);
    is_decomposed_ = false;
    trusts_model_ = true;
    gain_ = first_gain;
    grade_ = residuals_.n;
    return true;
}

void SquaresSolver::find_gradient(const double f[], const MatrixView<double>& jacobian, double g[]) const
{
    const auto rows =
        full_matrix<const double>(residuals_.m, residuals_.n, jacobian.first, static_cast<Integer>(jacobian.down));
    general_product<double>(Transpose, rows, 2.0, f, 0.0, g);
}

// ---- The verdicts ----

bool SquaresSolver::has_converged()
{
    if (has_vanished()) return true;
    if (!has_settled() && !is_flat()) return false;
    // That is so on a plateau as well, where the way down is long.
    return is_stationary();
}

bool SquaresSolver::has_vanished() const { return sum < precision * precision; }

bool SquaresSolver::has_settled() const
{
    const double tolerance = std::max(options_.optim_tol, rounding) + precision;
    return options_.iter > 0 && step_ * p_norm_ < tolerance * (1.0 + x_norm_) &&
           std::fabs(old_sum_ - sum) < tolerance * tolerance * (1.0 + sum) &&
           length(n_, g_) < residuals_.negligible_gradient(options_.optim_tol) * (1.0 + sum);
}

// Variables that count in small units have small slopes anywhere, so that theirs have to vanish in the caller's, too.
bool SquaresSolver::is_flat() const
{
    double squares = 0.0;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        const double slope = g_[j] / std::min(1.0, units_[j]);
        squares += slope * slope;
    }
    return squares < precision * std::sqrt(sum);
}

// Whether the residuals are all but orthogonal to each column of the Jacobian, whatever the units. Where the columns
// nearly depend on each other, that tells a minimum, though a plain step seems to gain something there.
bool SquaresSolver::is_orthogonal() const
{
    constexpr double nearly = 1e-5;  // a cosine
    const double most = nearly * 2.0 * std::sqrt(sum);
    for (std::ptrdiff_t j = 0; j < n_; ++j)
        if (!(std::fabs(g_[j]) <= most * norm(m_, column(at_.jacobian, 0, j)))) return false;
    return true;
}

// Whether f is orthogonal to J's columns, or a plain step could gain nothing that counts. Neither depends on the units of x.
bool SquaresSolver::is_stationary()
{
    constexpr double negligible = negligible_gradient_length * negligible_gradient_length;
    if (!std::isfinite(sum)) return false;
    return is_orthogonal() ||
           (decompose() == XE_NOERROR && dot(rank_, image_, image_) < negligible * size_from_one(sum));
}

// ---- A direction ----

// As long as the steps get on well and the Jacobian has full rank without doubt, J = Q R will do for them, which costs
// a fraction of the singular values.
bool SquaresSolver::find_plain_direction()
{
    if (!gets_on_well() || shows_singular_values()) return false;
    const std::ptrdiff_t stride = n_ + 1;
    const MatrixView<double> r{work_, stride};
    for (std::ptrdiff_t i = 0; i < m_; ++i) {
        std::copy_n(&at_.jacobian(i, 0), n_, &r(i, 0));
        r(i, n_) = -at_.f[i];
    }
    factorise_qr<double>(m_, stride, r, right_);
    if (!has_full_rank(n_, r, p_)) return false;
    copy(n_, column(r, 0, n_), p_);
    const auto triangle = full_triangle<const double>(UpperTriangle, residuals_.n, work_, residuals_.n + 1);
    triangular_solve<double>(NoTranspose, NotUnitTriangular, triangle, p_);
    grade_ = rank_ = residuals_.n;
    trusts_model_ = true;
    return true;
}

// Decomposes the Jacobian, unless that is done.
Integer SquaresSolver::decompose()
{
    if (is_decomposed_) return XE_NOERROR;
    std::copy_n(at_.f, m_, image_);
    const BidiagonalOutcome outcome =
        decompose_jacobian(residuals_.m, residuals_.n, at_.jacobian, s_, v_, image_, work_);
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_FAIL;
    negate(n_, image_);
    rank_ = numerical_rank(residuals_.n, s_, rounding);
    is_decomposed_ = true;
    return XE_NOERROR;
}

void SquaresSolver::choose_grade(bool is_new)
{
    if (is_new) grade_ = std::min(grade_, rank_);
    if (!is_new) trusts_model_ = false;
    else if (gets_on_well()) trusts_model_ = true;
    if (gets_on_badly()) {
        grade_ = trusts_model_ ? grade_by_gap(rank_, s_) : lower_grade(grade_, s_);
        trusts_model_ = false;
    }
    if (trusts_model_) grade_ = rank_;
}

void SquaresSolver::find_direction()
{
    if (grade_ == 0) std::fill_n(p_, n_, 0.0);
    else solve_by_singular_values(n_, grade_, s_, image_, v_.first, v_.down, p_, right_);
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
                                                  .matrix = {q, lower_, diagonal_},
                                                  .product = right_});
    options_.nf += residuals_.curvature_cost(q, grade_ > 0);
    if (!go_on) return false;

    complete_curvature(q, s_ + grade_, image_ + grade_, precision, {q, lower_, diagonal_}, right_);
    solve_modified(q, lower_, diagonal_, right_, right_);
    for (std::ptrdiff_t k = 0; k < q; ++k) axpy(n_, right_[k], column(others, 0, k), p_);
    return true;
}

// ---- A step along it ----

SquaresSolver::Attempt SquaresSolver::search()
{
    if (monitor_.prints_iterations()) report(false);
    double slope = dot(n_, g_, p_);
    if (slope > 0.0) {
        negate(n_, p_);
        slope = -slope;
    }
    old_sum_ = sum;
    step_ = 1.0;
    std::copy_n(g_, n_, old_g_);
    p_norm_ = length(n_, p_);
    callers_p_norm_ = length(n_, units_.callers(p_));
    const DescentLine line{sum, slope, x_norm_, p_norm_, length(n_, g_)};
    const double longest = bounded_quotient(std::min(options_.step_max, out_of_range),
                                            rules_.has_callers_step_max ? callers_p_norm_ : p_norm_);
    const LineLimits limits = line.limits(options_.linesearch_tol, longest);
    const Attempt attempt = rules_.searches_with_slopes ? search_slopes(line, limits) : search_values(line, limits);
    ++options_.iter;
    gain_ = (old_sum_ - sum) / old_sum_;
    if (attempt == Attempt::succeeded) residuals_.learn({step_, p_, g_, old_g_, at_.jacobian});
    return attempt;
}

void SquaresSolver::displace(double step)
{
    for (std::ptrdiff_t j = 0; j < n_; ++j) trial_x_[j] = at_.x[j] + step * p_[j];
}

void SquaresSolver::move(const LineOutcome& found)
{
    step_ = found.step;
    sum = found.f;
    axpy(n_, step_, p_, at_.x);
    is_decomposed_ = false;
}

SquaresSolver::Attempt SquaresSolver::search_values(const DescentLine& line, const LineLimits& limits)
{
    const MatrixView<double> none{trial_jacobian_, n_};
    const auto evaluate = [&](double step, double& f, double&) {
        displace(step);
        const bool go_on = residuals_.evaluate(ResidualModel::values, trial_x_, trial_f_, none);
        f = dot(m_, trial_f_, trial_f_);
        return go_on;
    };
    const auto keep = [&] { std::copy_n(trial_f_, m_, at_.f); };
    const LineOutcome found = search_line<ValueMinimiser>(line, limits, 1.0, evaluate, keep);
    options_.nf += found.values;
    if (found.stopped()) return Attempt::stopped;
    if (!found) {
        ++options_.nf;
        return residuals_.evaluate(ResidualModel::values, at_.x, at_.f, none) ? Attempt::failed : Attempt::stopped;
    }
    move(found);
    if (!residuals_.evaluate(ResidualModel::jacobian, at_.x, at_.f, at_.jacobian)) return Attempt::stopped;
    find_gradient(at_.f, at_.jacobian, g_);
    return Attempt::succeeded;
}

SquaresSolver::Attempt SquaresSolver::search_slopes(const DescentLine& line, const LineLimits& limits)
{
    const MatrixView<double> jacobian{trial_jacobian_, n_};
    const auto evaluate = [&](double step, double& f, double& slope) {
        displace(step);
        if (!residuals_.evaluate(ResidualModel::both, trial_x_, trial_f_, jacobian)) return false;
        f = dot(m_, trial_f_, trial_f_);
        find_gradient(trial_f_, jacobian, trial_g_);
        slope = dot(n_, trial_g_, p_);
        return true;
    };
    const auto keep = [&] {
        std::copy_n(trial_f_, m_, at_.f);
        std::copy_n(trial_g_, n_, g_);
        copy_region(whole_matrix, m_, n_, trial_jacobian_, n_, at_.jacobian.first, at_.jacobian.down);
    };
    const LineOutcome found = search_line<SlopeMinimiser>(line, limits, 1.0, evaluate, keep);
    options_.nf += found.values;
    if (found.stopped()) return Attempt::stopped;
    if (found) {
        move(found);
        return Attempt::succeeded;
    }
    if (found.status == LineStatus::refused) return Attempt::failed;
    double f, slope;
    ++options_.nf;
    if (!evaluate(0.0, f, slope)) return Attempt::stopped;
    keep();
    return Attempt::failed;
}

// ---- For the caller ----

void SquaresSolver::give_back()
{
    units_.return_variables(at_.x, callers_.x);
    units_.return_values(m_, at_.f, callers_.f);
    units_.return_jacobian(m_, at_.jacobian, callers_.jacobian);
}

// The options receive the singular values of the caller's Jacobian and, in columns, its right singular vectors.
void SquaresSolver::give_back_decomposition()
{
    const MatrixView<double> v{options_.v, options_.tdv};
    if (units_.are_callers()) {
        std::copy_n(s_, n_, options_.s);
        copy_matrix<double>(n_, n_, v_.transposed(), v);
        return;
    }
    const auto outcome =
        decompose_jacobian(residuals_.m, residuals_.n, callers_.jacobian, options_.s, v, nullptr, work_);
    if (outcome.success()) transpose(n_, v);
    else std::fill_n(options_.s, n_, 0.0);
}

// Where the columns of the caller's Jacobian differ by half the digits, its singular values hide how well his variables
// are determined. Then those in the solver's units take their place, such that they give the same covariances.
void SquaresSolver::keep_covariances()
{
    const double largest = options_.s[0], half_the_digits = std::sqrt(precision);
    if (options_.s[n_ - 1] >= half_the_digits * largest) return;
    const double scale = largest / s_[0];
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        options_.s[j] = scale * s_[j];
        for (std::ptrdiff_t i = 0; i < n_; ++i)
            options_.v[j * options_.tdv + i] = scale / units_.function * units_[j] * v_(i, j);
    }
}

void SquaresSolver::report(bool is_last)
{
    give_back();
    if (shows_singular_values()) give_back_decomposition();
    units_.return_slopes(g_, trial_g_);
    for (std::ptrdiff_t j = 0; j < n_; ++j) trial_g_[j] *= units_.function;
    const double square_of_unit = units_.function * units_.function;
    options_.grade = grade_;
    report_squares({residuals_.m, callers_, trial_g_, sum * square_of_unit, step_, step_ * callers_p_norm_},
                   residuals_.n, options_, monitor_, is_last);
}

}  // namespace xel::optim
