// e02adc, e02aec, e02afc: Chebyshev series that fit or interpolate, and their values.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "fitting/argument_checks.hpp"
#include "fitting/chebyshev_series.hpp"
#include "fourier/transform.hpp"
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "xel/e02.h"

namespace {

bool accept_series_data(const xel::Report& report, Integer m, Integer kplus1, Integer tda, const double x[],
                        xel::fitting::Weights w)
{
    for (Integer r = 0; r < m; ++r) {
        if (w[r] > 0.0) continue;
        return report.refuse<XE_WEIGHTS_NOT_POSITIVE>(r, w[r]);
    }
    Integer distinct = 1;
    for (Integer r = 1, last = 0; r < m; ++r) {
        if (!(x[r] >= x[r - 1])) return report.refuse<XE_NOT_NON_DECREASING>("x[r],r=0,1,...m-1");
        if (!(x[r] - x[last] > xel::fitting::no_distance * (x[m - 1] - x[0]))) continue;
        last = r;
        ++distinct;
    }
    if (distinct == 1) return report.refuse<XE_NO_NORMALISATION>("x[r] ", "x[r],r=0,1,...m-1");
    return report.at_most("kplus1", kplus1, "mdist", distinct) && report.spans("tda", tda, "kplus1", kplus1);
}

// Each coefficient is the value of the series with the coefficients f, but half of the last one.
void interpolate_by_sums(Integer n, const double f[], double a[])
{
    const double unit = std::numbers::pi / 2.0 / n;
    for (std::ptrdiff_t j = 0; j <= n; ++j) {
        const double t = std::sin(unit * (n - 2.0 * j));
        const double half = std::sin(unit * (2 * j <= n ? j : n - j));
        a[j] = 2.0 / n * xel::fitting::series_value(f, n, 0.5 * f[n], {t, 4.0 * half * half});
    }
}

// Finds all coefficients as the transform of the values there and back. Returns false, with a as it was, if there is no
// memory.
bool interpolate_by_transform(Integer n, const double f[], double a[])
{
    constexpr Integer longest = Integer{1} << 30;
    if (n >= longest) return false;
    xel::fourier::Transform transform(xel::fourier::Values::real, 2 * n, 1);
    const xel::Workspace<double> values(2 * std::ptrdiff_t{n});
    if (!transform || !values) return false;
    std::reverse_copy(f + 1, f + n, std::copy_n(f, n + std::ptrdiff_t{1}, values.data()));
    transform.real_to_hermitian(1, values, 1.0 / n);
    std::copy_n(values.data(), n + std::ptrdiff_t{1}, a);
    return true;
}

}  // namespace

void e02adc(Integer m, Integer kplus1, Integer tda, const double x[], const double y[], const double w[], double a[],
            double s[], XelError* fail)
{
    const xel::Report report("e02adc", fail);
    if (!report.at_least("kplus1", kplus1, 1) || !accept_series_data(report, m, kplus1, tda, x, {w})) return;
    report.conclude(xel::fitting::fit_series(m, kplus1, x, y, {w}, a, tda, s));
}

void e02aec(Integer nplus1, const double a[], double xcap, double* p, XelError* fail)
{
    const xel::Report report("e02aec", fail);
    if (!report.at_least("nplus1", nplus1, 1)) return;
    *p = 0.0;
    if (!(std::fabs(xcap) <= 1.0 + 4.0 * xel::precision)) return report.error<XE_INVALID_XCAP>();
    *p = xel::fitting::series_value(a, nplus1 - 1, a[nplus1 - 1], xel::fitting::ChebyshevPoint(xcap));
    report.success();
}

void e02afc(Integer nplus1, const double f[], double a[], XelError* fail)
{
    const xel::Report report("e02afc", fail);
    if (!report.at_least("nplus1", nplus1, 2)) return;
    constexpr Integer long_series = 20;  // from here on the transform is faster, whatever the factors are
    const Integer n = nplus1 - 1;
    if (n < long_series || !interpolate_by_transform(n, f, a)) interpolate_by_sums(n, f, a);
    a[n] *= 0.5;
    report.success();
}
