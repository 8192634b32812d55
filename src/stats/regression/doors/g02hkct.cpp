// g02hkc: robust covariances with Huber's weights.
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/monitoring.hpp"
#include "stats/regression/robust_covariance.hpp"
#include "stats/regression/robust_regression.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/g02.h"

using namespace xel::stats;

namespace {

// What errnum tells: the kinds of g02hlc, but with other numbers.
enum HuberStatus : Integer { argument = 1, constant_variable = 2, too_many_passes = 3, unstable = 4 };

// Fits huber_weights to the form of a weight function that estimate_robustly takes. bounds is the
// array parameters of g02hkc, which holds c0, c1 and c2 in this order.
void weigh_by_huber(double t, double bounds[], double* u, double* ud, double* w, double* wd)
{
    huber_weights(t, bounds, *u, *ud, *w, *wd);
}

bool arguments_usable(const xel::Report& report, Integer n, Integer m, Integer tdx, double eps, double tol,
                      Integer max_iter)
{
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, 2)) return false;
    // As many variables as rows are allowed here, unlike in g02hac. The comma makes the function
    // return false after the report.
    if (m > n) return report.error<XE_2_INT_ARG_GT>("m", m, "n", n, "m", "n"), false;
    // eps may be 0, for which g02hkc has a short way, but must stay below 1.
    return report.spans("tdx", tdx, "m", m) && report.at_least("eps", eps, 0.0, "0.0") &&
           report.below("eps", eps, 1.0, "1.0") && report.above("tol", tol, 0.0, "0.0") &&
           report.above("max_iter", max_iter, 0);
}

// The medians become theta, and the reciprocal spreads the diagonal of a. sorted has n elements.
void find_start(Integer n, Integer m, const xel::MatrixView<const double>& x, double theta[], double a[],
                double sorted[])
{
    std::fill_n(a, std::ptrdiff_t{m} * (m + 1) / 2, 0.0);
    for (std::ptrdiff_t j = 0; j < m; ++j) {
        const auto [median, deviation] = median_and_deviation(n, column(x, 0, j), sorted);
        // The deviation is 0 when at least half the column equals its median; half the range then
        // stands in, read from the ends of the sorted column. For 3, 3, 3, 3, 7 that is 0.5 * (7 -
        // 3) = 2, so a gets 0.5. The range isn't 0, because g02hkc has already refused constant
        // columns.
        const double spread = deviation > 0.0 ? deviation / upper_quartile : 0.5 * (sorted[n - 1] - sorted[0]);
        theta[j] = median;
        // The triangle is packed, with its diagonal at 0, 2, 5, 9 and so on.
        a[j * (j + 3) / 2] = 1.0 / spread;
    }
}

// The same, but a also knows which variables go together: roughly, it standardises the rows less their medians. bound
// is that of the weights, and v has m elements. False: no memory.
bool find_joint_start(Integer n, Integer m, const xel::MatrixView<const double>& x, double bound, Integer max_iter,
                      double theta[], double a[], double sorted[], double v[])
{
    double *centred, *s;
    const xel::WorkArrays memory(xel::array(centred, n, m), xel::array(s, std::ptrdiff_t{m} * (m + 1) / 2));
    if (!memory) return false;
    // Starts afresh, since the failed run may have changed theta and a. The memory is tested
    // before this, so a false return leaves both alone.
    find_start(n, m, x, theta, a, sorted);
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < m; ++j) centred[i * m + j] = x(i, j) - theta[j];
    // A rough result is enough, as estimate_robustly refines it afterwards.
    constexpr double two_digits = 0.01;
    const RobustProblem rows{.type = mallows,
                             .psi = {},
                             .scale = constant_scale,
                             .n = n,
                             .m = m,
                             .x = {centred, m},
                             .y = nullptr,
                             .leverage_bound = bound,
                             .chi_bound = 0.0,
                             .limits = {two_digits, max_iter, 0, nullptr}};
    Integer iterations;
    standardise_rows(rows, a, s, v, iterations);  // as far as it gets
    return true;
}

}  // namespace

void g02hkc(Integer n, Integer m, const double x[], Integer tdx, double eps, double cov[], double theta[],
            Integer max_iter, Integer print_iter, const char* outfile, double tol, Integer* niter, XelError* fail)
{
    const xel::Report report("g02hkc", fail);
    // Set ahead of the tests, so that whatever they report carries this number.
    report.errnum(argument);
    const bool usable = arguments_usable(report, n, m, tdx, eps, tol, max_iter);
    Xel_OutFile monitor;
    // The file is tested in any case, and its fault is the one that remains.
    if (!open_monitoring(report, outfile, monitor) || !usable) return;
    const std::ptrdiff_t size = std::ptrdiff_t{m} * (m + 1) / 2;
    const xel::MatrixView<const double> data{x, tdx};
    if (!data_usable(report, "x", {n, m, data})) return;
    // Without contamination, the ordinary means and covariances are the answer, and no iteration
    // is needed. The sums are divided by n, not n - 1: a sum of 10 over 5 rows gives 2. Constant
    // columns are accepted on this path, as the test for them comes later.
    if (eps == 0.0) {
        sums_of_squares({n, m, data}, Xel_MeanInclude, theta, cov);
        xel::scale(size, 1.0 / n, cov);
        return report.errnum(0).success();
    }
    double *a, *wt, *work;
    const xel::WorkArrays memory(xel::array(a, size), xel::array(wt, n), xel::array(work, m, 2));
    if (!memory) return report.out_of_memory();
    // Columns are numbered from 1, and 0 means that none is constant. This must come before
    // find_start, which divides by the spreads.
    if (const Integer j = constant_column(n, m, data); j != 0)
        return report.errnum(constant_variable).error<XE_CONST_COL>(j, "x");
    // wt lends its n elements for sorting here, before it holds weights.
    find_start(n, m, data, theta, a, wt);
    const HuberBounds bounds = find_huber_bounds(eps, m);
    double parameters[] = {bounds.c0, bounds.c1, bounds.c2};
    // The two 0.9 stand where g02hlc passes its caller's bl and bd.
    const RobustCovariance problem{weigh_by_huber, parameters, false, n,   m,        data,       cov,      a,   wt,
                                   theta,          0.9,        0.9,   tol, max_iter, print_iter, &monitor, work};
    RobustEnd end = estimate_robustly(problem, *niter);
    // Any failure, too many passes included, earns a second run from the better start. The problem
    // needn't be built again, because it refers to the same theta and a that find_joint_start
    // refills.
    if (end.code != XE_NOERROR) {
        if (!find_joint_start(n, m, data, bounds.c1, max_iter, theta, a, wt, work)) return report.out_of_memory();
        end = estimate_robustly(problem, *niter);
    }
    // Running out of passes isn't treated as unstable: the covariances reached are still scaled
    // below and handed back, along with the error.
    if (end.code != XE_NOERROR && end.code != XE_TOO_MANY) return report.errnum(unstable).error<XE_C_ITER_UNSTABLE>();
    xel::scale(size, consistency_factor(bounds, m), cov);
    if (end.code == XE_TOO_MANY) report.errnum(too_many_passes).error<XE_TOO_MANY>(max_iter);
    else report.errnum(0).success();
}
