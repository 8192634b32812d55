/*
 * Estimates a location and covariances by iteration. A pass over the data takes the norm of a (x -
 * theta) as the distance of an observation, weights it and adds up sums, from which corrections of
 * the triangle a and of theta follow. When these and the weights have settled, or the passes run
 * out, cov, until then the workspace for the sums, receives the covariances. The second half
 * derives Huber's bounds from the share of contamination, and from the bounds the consistency
 * factor, by bisection on chi-square and normal probabilities.
 */
#include "stats/regression/robust_covariance.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"
#include "special/gamma.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/normal.hpp"
#include "stats/regression/packed_triangles.hpp"
#include "stats/regression/robust_regression.hpp"

namespace xel::stats {
namespace {

void print_progress(const RobustCovariance& problem, Integer iteration, double change)
{
    Xel_OutFile* const file = problem.monitor;
    const auto blank = [file] { print<g02_formats, XM_G02_BLANK>(file, nullptr); };
    blank();
    print<g02_formats, XM_G02_IT_DELTA>(file, nullptr, iteration, change);
    blank();
    print<g02_formats, XM_G02_THETA_BANNER>(file, nullptr);
    blank();
    for (Integer j = 0; j < problem.m; ++j) {
        print<g02_formats, XM_G02_J_THETA>(file, nullptr, j + 1, problem.theta[j]);
        blank();
    }
    print<g02_formats, XM_G02_MAT_BANNER>(file, nullptr, "A");
    blank();
    const double* element = problem.a;
    for (Integer k = 1; k <= problem.m; ++k)
        for (Integer j = 1; j <= k; ++j) {
            print<g02_formats, XM_G02_RVAL>(file, nullptr, *element++);
            if (j == k || j % 5 == 0) blank();
        }
}

// The sums of one pass over the data.
struct PassSums {
    double w = 0.0, wd = 0.0, u = 0.0, ut2 = 0.0, udt = 0.0, udt3 = 0.0;  // of w, w' t, u, u t^2, u' t and u' t^3
    double largest_change = 0.0;                                          // of a weight
};

// One pass, which also adds up the covariances of what a makes of the data, and the increment of theta. z has m
// elements.
RobustEnd add_observations(const RobustCovariance& problem, double increment[], double z[], PassSums& sums)
{
    const Integer n = problem.n, m = problem.m;
    std::fill_n(increment, m, 0.0);
    std::fill_n(problem.cov, std::ptrdiff_t{m} * (m + 1) / 2, 0.0);
    for (Integer i = 0; i < n; ++i) {
        for (Integer j = 0; j < m; ++j) z[j] = problem.x(i, j) - problem.theta[j];
        multiply_by_triangle(m, problem.a, z);
        const double t = norm(m, z);
        double u = 0.0, ud = 0.0, w = 0.0, wd = 0.0;
        problem.weights(t, problem.weight_parameters, &u, &ud, &w, &wd);
        // Written so that a NaN is refused like a negative weight, before it enters wt or the
        // sums.
        if (!(u >= 0.0)) return {XE_UCV, "U", t, u};
        if (!(w >= 0.0)) return {XE_UCV, "W", t, w};
        sums.largest_change = larger(sums.largest_change, std::fabs(u - problem.wt[i]));
        problem.wt[i] = u;
        sums.w += w;
        sums.wd += t * wd;
        sums.u += u;
        sums.ut2 += u * t * t;
        sums.udt += ud * t;
        sums.udt3 += ud * t * t * t;
        double* row = problem.cov;
        // Row k of the packed triangle has k + 1 elements, so that rows start at 0, 1, 3, 6.
        for (Integer k = 0; k < m; row += ++k) {
            axpy(k + 1, u * z[k], z, row);
            // This leaves the diagonal with a sum of 0, as the common size is corrected separately
            // through ut2 and u. For z = (3, 4) and u = 1, t^2 / m is 12.5 and the diagonal gets
            // -3.5 and 3.5.
            row[k] -= u * t * t / m;
        }
        for (Integer j = 0; j < m; ++j) increment[j] += w * (problem.x(i, j) - problem.theta[j]);
    }
    // The constant n doesn't change with the distances, so its slope udt is 0.
    if (!problem.by_sums) {
        sums.u = n;
        sums.udt = 0.0;
    }
    return {};
}

}  // namespace

// Compares exactly. A single row makes column 1 constant; without rows the result is 0, and a
// column of several NaNs doesn't count as constant.
Integer constant_column(Integer n, Integer m, const MatrixView<const double>& x)
{
    for (Integer j = 0; j < m; ++j) {
        Integer i = 1;
        while (i < n && x(i, j) == x(0, j)) ++i;
        if (i == n) return j + 1;
    }
    return 0;
}

RobustEnd estimate_robustly(const RobustCovariance& problem, Integer& iterations)
{
    const Integer n = problem.n, m = problem.m;
    const std::ptrdiff_t size = std::ptrdiff_t{m} * (m + 1) / 2;
    double *const increment = problem.work, *const z = problem.work + m, *const s = problem.cov;
    RobustEnd end;
    // The first pass thus sees the weights themselves as changes.
    std::fill_n(problem.wt, n, 0.0);
    if (problem.print_iter > 0) {
        print<g02_formats, XM_G02_MON_BANNER>(problem.monitor, nullptr);
        print<g02_formats, XM_G02_BLANK>(problem.monitor, nullptr);
    }
    for (iterations = 1;; ++iterations) {
        PassSums sums;
        if (const RobustEnd refusal = add_observations(problem, increment, z, sums); refusal.code != XE_NOERROR)
            return refusal;
        // Slopes for Newton steps: d2 is that of ut2 / m - u when all distances grow by a common
        // factor.
        const double d1 = sums.udt3 / ((m + 2.0) * m) + sums.ut2 / m, d2 = (2.0 * sums.ut2 + sums.udt3) / m - sums.udt;
        const double d3 = sums.w + sums.wd / m;
        if (d1 == 0.0 || std::isnan(d1)) return {XE_SUM_ZERO, "d1"};
        if (d2 == 0.0 || std::isnan(d2)) return {XE_SUM_ZERO, "d2"};
        if (!(d3 > 0.0)) return {XE_SUM_ZERO, "d3"};

        double largest = 0.0, step = 0.0;
        double* own = s;
        for (Integer k = 0; k < m; own += ++k)
            for (Integer l = 0; l <= k; ++l) {
                const double bound = l < k ? problem.most_beside : problem.most_on_diagonal;
                // With m = 1, four distances of 2 and u = 1, the diagonal gives 0 + (16 - 4) / 32
                // = 0.375. Unless bounded, that multiplies a by 0.625, and the distances become
                // 1.25, nearer to 1.
                const double excess = l < k ? own[l] / d1 : own[l] / (2.0 * d1) + (sums.ut2 / m - sums.u) / d2;
                const double correction = std::clamp(excess, -bound, bound);
                own[l] = (l == k) - correction;
                largest = larger(largest, std::fabs(correction));
            }
        for (Integer j = 0; j < m; ++j) {
            increment[j] /= d3;
            step = larger(step, std::fabs(increment[j]) / (std::fabs(problem.theta[j]) + 1.0));
        }
        // Leaves before the update, so that wt belongs to the a and theta returned. After max_iter
        // passes these are one step ahead of wt.
        if (sums.largest_change < problem.tol && largest < problem.tol && step < problem.tol) break;

        correct_triangle(m, s, problem.a);
        for (Integer j = 0; j < m; ++j) problem.theta[j] += increment[j];
        if (problem.print_iter > 0 && (iterations == 1 || iterations % problem.print_iter == 0))
            print_progress(problem, iterations, sums.largest_change);
        if (iterations >= problem.max_iter) {
            end.code = XE_TOO_MANY;
            break;
        }
    }
    // Read by columns, a is the transposed triangle, whose inverse squared is that of a' a.
    std::copy_n(problem.a, size, problem.cov);
    invert_packed(UpperTriangle, NotUnitTriangular, m, problem.cov);
    square_packed(UpperTriangle, NotUnitTriangular, m, problem.cov);
    return end;
}

// ---- Huber's weights ----

namespace {

double chi_square_density(double x, double k)
{
    // The logarithm below is infinite at 0, and for k = 2 its product with 0 would be NaN; these
    // are the limits.
    if (x == 0.0) return k == 2.0 ? 0.5 : k < 2.0 ? INFINITY : 0.0;
    return std::exp((0.5 * k - 1.0) * std::log(x) - 0.5 * x - 0.5 * k * std::log(2.0) - special::log_gamma(0.5 * k));
}

// A zero of a rising function between low and high.
template <class Function>
double find_rising_zero(Function f, double low, double high)
{
    // Halves the interval until no number lies between its ends. f isn't called at the ends given,
    // so it may be infinite there.
    for (int step = 0; step < 200; ++step) {
        const double middle = 0.5 * (low + high);
        if (!(middle > low && middle < high)) break;
        (f(middle) > 0.0 ? high : low) = middle;
    }
    return 0.5 * (low + high);
}

}  // namespace

void huber_weights(double t, const double bounds[], double& u, double& ud, double& w, double& wd)
{
    const double square = t * t;
    const double bound = square > bounds[1] ? bounds[1] : square < bounds[0] ? bounds[0] : square;
    // With bounds 1 and 4, t = 4 gives u = 4 / 16 = 0.25 and ud = -0.125; t = 0.5 gives u = 4 and
    // ud = -16. At t = 0 the quotient doesn't exist, and u stays 1.
    const bool bounded = t != 0.0 && bound != square;
    u = bounded ? bound / square : 1.0;
    ud = bounded ? -2.0 * u / t : 0.0;
    const bool far = t > bounds[2];
    w = far ? bounds[2] / t : 1.0;
    wd = far ? -bounds[2] / square : 0.0;
    // A NaN fails the comparison with bounds[2], which would leave w at 1.
    if (std::isnan(t)) u = w = t;
}

double location_bound(double eps)
{
    // The function below is about 3.6e-6 at r = 4, so the result hardly jumps here; for eps = 0 it
    // would have no finite zero.
    if (eps < 3.5e-6) return 4.0;
    // The function 2 phi(r) / r - 2 P(X > r) falls from infinity to 0.
    const double wanted = eps / (1.0 - eps);
    const auto lack = [=](double r) { return wanted - (2.0 * normal_density(r) / r - 2.0 * normal_tail(r)); };
    return find_rising_zero(lack, 0.0, 40.0);
}

// For m = 2 and d = 2, a is 0 and b is 4: within is 0.865, the upper term adds 0.271, and the sum
// 1.135 belongs to eps = 0.119.
double contamination_excess(double d, Integer m, double tol)
{
    const double a = std::max(m - d, 0.0), b = m + d;
    const double within = chi_square_tails(b, m).lower - (a > 0.0 ? chi_square_tails(a, m).lower : 0.0);
    double sum = within;
    if (a > 0.0) sum += 2.0 * a * chi_square_density(a, m) / (m - a);
    if (within < 1.0 - tol) sum += 2.0 * b * chi_square_density(b, m) / (b - m);
    return sum;
}

HuberBounds find_huber_bounds(double eps, Integer m)
{
    const double wanted = 1.0 / (1.0 - eps);
    // The excess falls as d grows, so its lack rises, as the bisection needs.
    const auto lack = [&](double d) { return wanted - contamination_excess(d, m, 0.0); };
    double high = 1.0;
    while (lack(high) < 0.0 && high < 1e12) high *= 2.0;
    const double d = find_rising_zero(lack, 0.0, high);
    return {std::max(m - d, 0.0), m + d, location_bound(eps)};
}

double mean_of_cut_chi_square(double s, double k, double a, double b)
{
    if (s <= 0.0) return a;
    const Tails low = chi_square_tails(a / s, k), high = chi_square_tails(b / s, k);
    // x times the density for k degrees of freedom is k times that for k + 2, which turns the mean
    // between the cuts into a difference of probabilities.
    const double between = chi_square_tails(b / s, k + 2.0).lower - chi_square_tails(a / s, k + 2.0).lower;
    return a * low.lower + s * k * between + b * high.upper;
}

// The cut mean rises with s from c0 towards c1, with m between them. For m = 2, c0 = 0 and c1 = 4
// it is 1.73 at s = 1 and 2.53 at s = 2; the factor is about 1.255.
double consistency_factor(const HuberBounds& bounds, Integer m)
{
    const auto excess = [&](double s) { return mean_of_cut_chi_square(s, m, bounds.c0, bounds.c1) - m; };
    double high = 1.0;
    while (excess(high) <= 0.0 && high < 1e12) high *= 2.0;
    return find_rising_zero(excess, 0.0, high);
}

}  // namespace xel::stats
