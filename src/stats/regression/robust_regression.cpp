#include "stats/regression/robust_regression.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/design.hpp"
#include "stats/regression/rank_of_design.hpp"

namespace xel::stats {
namespace {

std::ptrdiff_t packed_size(Integer m) { return std::ptrdiff_t{m} * (m + 1) / 2; }

void print_triangle(Xel_OutFile* file, Integer m, const double a[])
{
    constexpr Integer together = 7;
    print<g02_formats, XM_G02_LAB_A>(file, nullptr);
    print<g02_formats, XM_G02_ROW_LAB>(file, nullptr);
    for (Integer k = 1; k <= m; ++k) {
        print<g02_formats, XM_G02_J>(file, nullptr, k);
        for (Integer j = 1; j <= k; ++j, ++a) {
            const char ending = j == k || j % together == 0 ? '\n' : ' ';
            print<g02_formats, XM_G02_A>(file, nullptr, *a, ending);
        }
    }
}

// What theta leaves of y, which may be the residuals themselves. Returns the most that it explains.
double find_residuals(const RobustProblem& problem, const double y[], const double theta[], double residuals[])
{
    double most = 0.0;
    for (Integer i = 0; i < problem.n; ++i) {
        const double explained = dot(problem.m, row(problem.x, i, 0), theta);
        residuals[i] = y[i] - explained;
        most = larger(most, std::fabs(explained));
    }
    return most;
}

}  // namespace

void multiply_by_triangle(Integer m, const double a[], double v[])
{
    triangular_product<double>(NoTranspose, NotUnitTriangular, packed_triangle(LowerTriangle, m, a), v);
}

void correct_triangle(Integer m, double s[], double a[])
{
    for (Integer k = 0; k < m; ++k)
        triangular_product<double>(Transpose, NotUnitTriangular, packed_triangle<const double>(LowerTriangle, k + 1, a),
                                   s + packed_size(k));
    std::copy_n(s, packed_size(m), a);
}

// ---- Weights ----

double distance_weight(double t, bool schweppe, double bound)
{
    if (t == 0.0) return 1.0;
    if (!schweppe) return t * t > bound ? bound / (t * t) : 1.0;
    // The mean square of Huber's function with this bound.
    return 2.0 * mean_of_chi(bound / t);
}

namespace {

// The largest sum of a row of s beside the diagonal.
double largest_sum_beside(Integer m, const double s[])
{
    double largest = 0.0;
    for (Integer k = 0; k < m; s += ++k) {
        double sum = 0.0;
        for (Integer l = 0; l < k; ++l) sum += std::fabs(s[l]);
        largest = larger(largest, sum);
    }
    return largest;
}

// A mean square s becomes the inverse of its Cholesky factor. Its diagonal is raised, so that a column that rounding
// errors can't tell from another one, such as a time since 1970 from a constant, comes out in several steps. False: a
// column is 0.
bool invert_factor(Integer m, double s[])
{
    for (Integer k = 0; k < m; ++k) s[packed_size(k) + k] *= 1.0 + 1e-8;
    return factorise_packed(UpperTriangle, m, s) == 0 &&
           invert_packed_triangle(UpperTriangle, NotUnitTriangular, m, s) == 0;
}

// A mean square s becomes I less a correction of each element. Returns the largest one.
double correct_elements(Integer m, double s[])
{
    constexpr double most = 0.9;
    double largest = 0.0;
    for (Integer k = 0; k < m; ++k) {
        double* const own = s + packed_size(k);
        for (Integer l = 0; l <= k; ++l) {
            const double correction = std::clamp(l < k ? own[l] : 0.5 * (own[l] - 1.0), -most, most);
            own[l] = (l == k) - correction;
            largest = larger(largest, std::fabs(correction));
        }
    }
    return largest;
}

}  // namespace

bool standardise_rows(const RobustProblem& problem, double a[], double s[], double v[], Integer& iterations)
{
    const auto& [tol, max_iter, print_iter, monitor] = problem.limits;
    const Integer n = problem.n, m = problem.m;
    if (print_iter > 0) print<g02_formats, XM_G02_IT_MON_WT>(monitor, nullptr);
    for (iterations = 1;; ++iterations) {
        std::fill_n(s, packed_size(m), 0.0);
        for (Integer i = 0; i < n; ++i) {
            copy(m, row(problem.x, i, 0), v);
            multiply_by_triangle(m, a, v);
            const double weight = distance_weight(norm(m, v), problem.type == schweppe, problem.leverage_bound);
            for (Integer k = 0; k < m; ++k) axpy(k + 1, weight * v[k], v, s + packed_size(k));
        }
        for (std::ptrdiff_t k = 0; k < packed_size(m); ++k) s[k] /= n;
        // Where columns go together, corrections of single elements disturb each other, and may never end.
        double largest = largest_sum_beside(m, s);
        if (!(largest > 1.0)) largest = correct_elements(m, s);
        else if (!invert_factor(m, s)) return false;
        correct_triangle(m, s, a);
        if (print_iter > 0 && problem.limits.prints(iterations)) {
            print<g02_formats, XM_G02_IT_S>(monitor, nullptr, iterations, largest);
            print_triangle(monitor, m, a);
        }
        if (largest < tol) return true;
        if (iterations >= max_iter) return false;
    }
}

Integer find_leverage_weights(const RobustProblem& problem, double wt[], Integer& iterations)
{
    const Integer n = problem.n, m = problem.m;
    iterations = 0;
    if (problem.type == huber_type) return std::fill_n(wt, n, 1.0), XE_NOERROR;
    double *a, *s, *v;
    const WorkArrays memory(array(a, packed_size(m)), array(s, packed_size(m)), array(v, m));
    if (!memory) return XE_ALLOC_FAIL;
    std::fill_n(a, packed_size(m), 0.0);
    for (Integer j = 0; j < m; ++j) {
        const auto [median, deviation] = median_and_deviation(n, column(problem.x, 0, j), wt);
        const double start = 1.0 / std::hypot(median, deviation / upper_quartile);
        a[packed_size(j) + j] = std::isfinite(start) ? start : 0.9999;  // half of a column or more may be 0
    }
    if (!standardise_rows(problem, a, s, v, iterations)) return XE_WT_ITER_EXCEEDED;
    for (Integer i = 0; i < n; ++i) {
        copy(m, row(problem.x, i, 0), v);
        multiply_by_triangle(m, a, v);
        const double distance = norm(m, v);
        wt[i] = problem.type == schweppe ? 1.0 / std::max(distance, 1e-5)
                                         : std::sqrt(distance_weight(distance, false, problem.leverage_bound));
    }
    return XE_NOERROR;
}

// ---- Estimates ----

bool find_scale_constant(const RobustProblem& problem, const double wt[], double& beta)
{
    const Integer n = problem.n;
    const double d = problem.chi_bound;
    const auto mean = [&](auto term) {
        double sum = 0.0;
        for (Integer i = 0; i < n; ++i) sum += term(wt[i]);
        return sum / n;
    };
    beta = 0.0;
    if (problem.scale == constant_scale) return true;
    if (problem.scale == by_chi) {
        if (problem.psi.kind == Psi::least_squares) beta = 0.5;
        else if (problem.type == huber_type) beta = mean_of_chi(d);
        else if (problem.type == mallows) beta = mean([](double w) { return w; }) * mean_of_chi(d);
        else beta = mean([d](double w) { return mean_of_chi(w * d); });
        return true;
    }
    beta = upper_quartile;
    if (problem.type != mallows) return true;

    // The median of residuals that were multiplied by the roots of the weights: Newton's method between two bounds.
    double low = 0.0, high = upper_quartile * std::sqrt(*std::max_element(wt, wt + n));
    for (Integer step = 1;; ++step) {
        const double excess =
            mean([&](double w) { return w > 0.0 ? 1.0 - normal_tail(beta / std::sqrt(w)) : 0.0; }) - 0.75;
        const double slope =
            mean([&](double w) { return w > 0.0 ? normal_density(beta / std::sqrt(w)) / std::sqrt(w) : 0.0; });
        (excess > 0.0 ? high : low) = beta;
        double next = beta - excess / slope;
        if (!(next > low && next < high)) next = 0.5 * (low + high);
        const double change = std::fabs(next - beta);
        beta = next;
        if (change <= problem.limits.tol) return true;
        if (step >= problem.limits.max_iter) return false;
    }
}

namespace {

// Finds sigma from the mean of chi over the residuals. False: no degrees of freedom.
template <class Scale>
bool rescale_by_chi(const RobustProblem& problem, double beta, Scale own_scale, const RobustEstimates& estimates,
                    double& sigma)
{
    double sum = 0.0;
    Integer count = 0;
    for (Integer i = 0; i < problem.n; ++i) {
        const double w = own_scale(i);
        if (!(w * sigma > 0.0)) continue;
        ++count;
        sum += chi(problem.psi.kind, estimates.residuals[i] / (w * sigma), problem.chi_bound) * w * w;
    }
    sigma *= std::sqrt(sum / (beta * (count - estimates.rank)));
    return count > estimates.rank;
}

}  // namespace

namespace {

// The shortest b for which x b is next to y, which becomes Q' y. x is used up; work has 2 m elements. The rank is
// judged whatever the units of the variables, and whatever the accuracy wanted.
Integer solve_weighted(Integer n, Integer m, const MatrixView<double>& x, double y[], double b[], double work[],
                       Integer& rank)
{
    factorise_by_reflections<double>(n, m, x, work);
    if (!multiply_by_reflections<double>(Transpose, {n, m, x, work}, 1, {y, 1})) return XE_ALLOC_FAIL;
    rank = m;
    const double tolerance = default_rank_tolerance(n);
    const bool decomposed = is_nearly_singular(m, x, tolerance, work, work + m);
    if (decomposed)
        if (const Integer code = decompose_triangle(m, x, false, tolerance, y, nullptr, work, rank); code != XE_NOERROR)
            return code == XE_ALLOC_FAIL ? code : XE_LSQ_FAIL_CONV;
    DesignFactor{m, rank, decomposed, x}.solve({y, 1}, b);
    return XE_NOERROR;
}

constexpr double rounding = 16.0 * precision;  // in a residual that is 0, beside its largest term

// What rounding errors leave of a residual that is 0. A row counts by its weight in the fit: else a missing value
// written as 1e30 would drown all others.
double noise_of_fit(const RobustProblem& problem, const double roots[], const double theta[])
{
    double most = 0.0;
    for (Integer i = 0; i < problem.n; ++i)
        for (Integer j = 0; j < problem.m; ++j)
            most = std::max(most, roots[i] * std::fabs(roots[i] * problem.x(i, j) * theta[j]));
    return rounding * most;
}

// Where most of y is 0, the scale and the noise of the fit fall together without end. A scale within the rounding
// errors of the least |y| other than 0 is 0.
double least_scale(Integer n, const double y[])
{
    double least = HUGE_VAL;
    for (Integer i = 0; i < n; ++i)
        if (y[i] != 0.0) least = std::min(least, std::fabs(y[i]));
    return std::isfinite(least) ? rounding * least : 0.0;
}

}  // namespace

Integer iterate_estimates(const RobustProblem& problem, double beta, const double wt[], RobustEstimates& estimates)
{
    const auto& [type, psi, scale, n, m, x, y, leverage_bound, chi_bound, limits] = problem;
    auto& [theta, sigma, residuals, rank, iterations] = estimates;
    double *weighted, *roots, *b, *next, *work;
    const WorkArrays memory(array(weighted, n, m), array(roots, n), array(b, n), array(next, m), array(work, m, 2));
    if (!memory) return XE_ALLOC_FAIL;

    const auto own_scale = [&](Integer i) { return type == schweppe || type == mallows ? wt[i] : 1.0; };
    rank = m;
    bool deficient = false;
    if (limits.print_iter != 0) {
        print<g02_formats, XM_G02_IT_MON_THETA>(limits.monitor, nullptr);
        print<g02_formats, XM_G02_IT_MON_THETA_LAB1>(limits.monitor, nullptr);
    }
    const double least_sigma = least_scale(n, y);
    std::fill_n(roots, n, 0.0);  // the start is no fit yet, and may have any size
    find_residuals(problem, y, theta, residuals);
    for (iterations = 1;; ++iterations) {
        const double noise = noise_of_fit(problem, roots, theta);
        double next_sigma = sigma;
        if (scale == by_chi) {
            if (!rescale_by_chi(problem, beta, own_scale, estimates, next_sigma)) return XE_ERR_DOF_LEQ_ZERO;
        } else if (scale == by_median) {
            Integer count = 0;
            for (Integer i = 0; i < n; ++i)
                if (own_scale(i) > 0.0) b[count++] = std::fabs(residuals[i]);
            sort_doubles(b, b + count);
            next_sigma = median_of_sorted(count, b) / beta;
        }
        const double least = sigma > least_sigma ? std::max(noise, least_sigma) : noise;  // a start may be smaller
        if (scale != constant_scale && next_sigma <= least) next_sigma = 0.0;
        if (!(next_sigma > 0.0)) return sigma = next_sigma, XE_ESTIM_SIGMA_ZERO;

        // Where rounding errors of the fit would keep the scale from settling, the residuals tell how to correct theta.
        const bool corrects = noise > limits.tol * next_sigma;
        for (Integer i = 0; i < n; ++i) {
            const double w = own_scale(i), t = residuals[i] / (w * next_sigma);
            const double root = !(w > 0.0) ? 0.0 : std::sqrt(t == 0.0 ? psi.derivative(0.0) : psi(t) / t);
            roots[i] = root;
            b[i] = root == 0.0 ? 0.0 : root * (corrects ? residuals[i] : y[i]);
            for (Integer j = 0; j < m; ++j) weighted[std::ptrdiff_t{i} * m + j] = root == 0.0 ? 0.0 : root * x(i, j);
        }
        if (const Integer code = solve_weighted(n, m, {weighted, m}, b, next, work, rank); code != XE_NOERROR)
            return code;
        deficient = deficient || rank < m;

        bool is_small = true;
        for (Integer j = 0; j < m; ++j) {
            const double old = theta[j];
            theta[j] = corrects ? old + next[j] : next[j];
            if (!corrects) next[j] -= old;
            const double change = old - theta[j];
            is_small = is_small && std::fabs(change) <= limits.tol * std::fabs(theta[j]);
            if (!limits.prints(iterations)) continue;
            if (j == 0)
                print<g02_formats, XM_G02_MON_NSJTR>(limits.monitor, nullptr, iterations, next_sigma, 1, theta[j],
                                                     change);
            else print<g02_formats, XM_G02_MON_JTR>(limits.monitor, nullptr, j + 1, theta[j], change);
        }
        // After a step within rounding errors the residuals aren't found anew: new errors would keep the scale from
        // settling.
        const bool moves_little = find_residuals(problem, residuals, next, residuals) < noise;
        if (!moves_little) find_residuals(problem, y, theta, residuals);
        const bool settled = std::fabs(sigma - next_sigma) <= limits.tol * next_sigma && (is_small || moves_little);
        sigma = next_sigma;
        if (!settled && iterations < limits.max_iter) continue;
        return !settled ? XE_THETA_ITER_EXCEEDED : deficient ? XE_WT_LSQ_NOT_FULL_RANK : XE_NOERROR;
    }
}

// ---- Covariances ----

namespace {

// The classical covariances with Huber's correction.
Integer find_huber_covariances(const RobustProblem& problem, const RobustEstimates& estimates,
                               const MatrixView<double>& c)
{
    const Integer n = problem.n, m = problem.m;
    double *triangle, *scalars, *packed;
    const WorkArrays memory(array(triangle, n, m), array(scalars, m, 2), array(packed, packed_size(m)));
    if (!memory) return XE_ALLOC_FAIL;
    const MatrixView<double> r{triangle, m};
    copy_matrix<double>(n, m, problem.x, r);
    factorise_by_reflections<double>(n, m, r, scalars);
    if (is_nearly_singular(m, r, 10.0 * precision, scalars, scalars + m)) return XE_REG_MAT_SINGULAR;
    DesignFactor{m, m, false, r}.find_covariances(1.0, 1.0, packed, scalars);

    double slope = 0.0, squares = 0.0, spread = 0.0;
    const auto standardised = [&](Integer i) { return estimates.residuals[i] / estimates.sigma; };
    for (Integer i = 0; i < n; ++i) {
        const double influence = problem.psi(standardised(i));
        slope += problem.psi.derivative(standardised(i)) / n;
        squares += influence * influence;
    }
    for (Integer i = 0; i < n; ++i) {
        const double difference = problem.psi.derivative(standardised(i)) - slope;
        spread += difference * difference / n;
    }
    const double correction = 1.0 + static_cast<double>(m) / n * spread / (slope * slope);
    const double factor =
        correction * correction * squares / (slope * slope * (n - m)) * estimates.sigma * estimates.sigma;
    const bool usable = slope != 0.0 && factor > 0.0;
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j <= i; ++j) c(i, j) = c(j, i) = packed[packed_size(i) + j] * (usable ? factor : 1.0);
    return usable ? XE_NOERROR : XE_COV_MAT_FACTOR_ZERO;
}

// The means of the derivative of psi and of its square, over all residuals or for one alone, each divided by the scale.
struct Moments {
    double slope = 0.0, square = 0.0;
};
Moments moments_of(const Psi& psi, Integer count, const double residuals[], double scale)
{
    Moments mean;
    for (Integer i = 0; i < count; ++i) {
        const double t = residuals[i] / scale, influence = psi(t);
        mean.slope += psi.derivative(t) / count;
        mean.square += influence * influence / count;
    }
    return mean;
}

// The sizes of all residuals in ascending order, and the running sums of their squares over sigma^2.
void sort_residuals(Integer count, const double residuals[], double sigma, double sizes[], double squares[])
{
    for (Integer i = 0; i < count; ++i) sizes[i] = std::fabs(residuals[i]);
    sort_doubles(sizes, sizes + count);
    double sum = 0.0;
    for (Integer i = 0; i < count; ++i) {
        const double size = sizes[i] / sigma;
        squares[i] = sum += size * size;
    }
}

// moments_of over all residuals, divided by weight * sigma. Those with psi(t) = t and those with a constant psi needn't
// be gone through, and these are nearly all of Huber's function and Hampel's.
Moments moments_of_sorted(const Psi& psi, Integer count, const double sizes[], const double squares[], double sigma,
                          double weight)
{
    const double scale = weight * sigma;
    const auto count_while = [&](auto holds) {
        return std::partition_point(sizes, sizes + count, [&](double size) { return holds(size / scale); }) - sizes;
    };
    const double end_of_constant = psi.kind == Psi::huber ? HUGE_VAL : psi.kind == Psi::hampel ? psi.h2 : 0.0;
    const std::ptrdiff_t linear = count_while([&](double t) { return psi.derivative(t) == 1.0; });
    const std::ptrdiff_t bounded = std::max(linear, count_while([&](double t) { return t <= end_of_constant; }));
    Moments sum;
    if (linear > 0) sum = {static_cast<double>(linear), squares[linear - 1] / weight / weight};
    if (linear < bounded) {
        const double influence = psi(sizes[linear] / scale);
        sum.square += influence * influence * static_cast<double>(bounded - linear);
    }
    const bool has_nan = std::isnan(sizes[count - 1]);
    for (std::ptrdiff_t i = bounded; i < count; ++i) {
        const double t = sizes[i] / scale, influence = psi(t);
        if (influence == 0.0 && !has_nan) break;  // all that follow have no influence, either
        sum.slope += psi.derivative(t);
        sum.square += influence * influence;
    }
    return {sum.slope / count, sum.square / count};
}

}  // namespace

Integer find_robust_covariances(const RobustProblem& problem, bool averaged, const double wt[],
                                const RobustEstimates& estimates, const MatrixView<double>& c)
{
    if (problem.type == huber_type) return find_huber_covariances(problem, estimates, c);
    const Integer n = problem.n, m = problem.m;
    double *basis_at, *r_at, *a_at, *b_at, *inverse_at, *scalars, *sizes, *squares;
    const bool by_weight = problem.type == schweppe;
    const Integer sorted_count = averaged && by_weight ? n : 0;
    const WorkArrays memory(array(basis_at, n, m), array(r_at, m, m), array(a_at, m, m), array(b_at, m, m),
                            array(inverse_at, m, m), array(scalars, m, 2), array(sizes, sorted_count),
                            array(squares, sorted_count));
    if (!memory) return XE_ALLOC_FAIL;
    const MatrixView<double> basis{basis_at, m}, r{r_at, m}, a{a_at, m}, b{b_at, m}, inverse{inverse_at, m};

    // X = Z R, where the columns of Z are orthogonal: for those the equations are well-conditioned, whatever the units
    // of the variables and however far from 0 they lie.
    copy_matrix<double>(n, m, problem.x, basis);
    factorise_by_reflections<double>(n, m, basis, scalars);
    copy_matrix<double>(m, m, basis, r);
    if (is_nearly_singular(m, r, default_rank_tolerance(n), scalars, scalars + m)) return XE_REG_MAT_SINGULAR;
    copy_matrix<double>(n, m, problem.x, basis);
    const TriangularMatrix<double> triangle{r, UpperTriangle, NoTranspose, NotUnitTriangular},
        transposed{r, UpperTriangle, Transpose, NotUnitTriangular};
    triangular_matrix_solve<double>(RightSide, triangle, n, m, 1.0, basis);

    // The scale is the same for all observations of Mallows' type, and so are the averages.
    const Moments common =
        averaged && !by_weight ? moments_of(problem.psi, n, estimates.residuals, estimates.sigma) : Moments{};
    sort_residuals(sorted_count, estimates.residuals, estimates.sigma, sizes, squares);
    const auto moments = [&](Integer i) {
        const double scale = by_weight ? wt[i] * estimates.sigma : estimates.sigma;
        if (!averaged) return moments_of(problem.psi, 1, estimates.residuals + i, scale);
        if (!by_weight) return common;
        return moments_of_sorted(problem.psi, n, sizes, squares, estimates.sigma, wt[i]);
    };
    for_each_element(m, m, a, [](double& element) { element = 0.0; });
    for_each_element(m, m, b, [](double& element) { element = 0.0; });
    for (Integer i = 0; i < n; ++i) {
        const Moments own = moments(i);
        const double slope = own.slope * (by_weight ? 1.0 : wt[i]) / n, square = own.square * wt[i] * wt[i] / n;
        for (Integer j = 0; j < m; ++j) {
            axpy(m, slope * basis(i, j), row(basis, i, 0), row(a, j, 0));
            axpy(m, square * basis(i, j), row(basis, i, 0), row(b, j, 0));
        }
    }
    if (const Integer code = invert_general(m, a, inverse); code != XE_NOERROR)
        return code == XE_ALLOC_FAIL ? code : XE_REG_MAT_SINGULAR;
    const auto multiply = [m](double factor, const MatrixView<double>& left, const MatrixView<double>& right,
                              const MatrixView<double>& product) {
        general_matrix_product<double>(NoTranspose, NoTranspose, m, m, m, factor, left, right, 0.0, product);
    };
    multiply(1.0, inverse, b, a);
    multiply(estimates.sigma * estimates.sigma / n, a, inverse, b);
    triangular_matrix_solve<double>(LeftSide, triangle, m, m, 1.0, b);
    triangular_matrix_solve<double>(RightSide, transposed, m, m, 1.0, b);
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j <= i; ++j) c(i, j) = c(j, i) = b(i, j);
    return XE_NOERROR;
}

}  // namespace xel::stats
