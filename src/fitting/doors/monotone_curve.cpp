// e01bec, e01bfc, e01bgc, e01bhc: monotone piecewise cubics, their values, slopes and integral.
#include "fitting/hermite_cubic.hpp"
#include "frame/report.hpp"
#include "frame/simd.hpp"
#include "xel/e01.h"

namespace {

// For a single value of a long curve, this takes longer than all the rest: so there is no branch for each point.
bool all_rise(std::ptrdiff_t n, const double x[])
{
    // The lambda hands its answer back through this captured variable.
    bool result = false;
    xel::with_wide_vectors(n >= 16, [n, x, &result] {
        std::ptrdiff_t rises = 0;
        // Equal neighbours and NaN compare false, so either leaves the count below n - 1.
        for (std::ptrdiff_t r = 1; r < n; ++r) rises += x[r] > x[r - 1];
        result = rises == n - 1;
    });
    return result;
}

bool accept_curve_abscissae(const xel::Report& report, Integer n, const double x[])
{
    if (all_rise(n, x)) return true;
    // Only a failed check gets here, so some step doesn't rise and the loop needs no bound. For x
    // = {1, 2, 2}, rises is 1 instead of 2, and r stops at 2, the index of the second of the equal
    // values.
    Integer r = 1;
    while (x[r] > x[r - 1]) ++r;
    return report.refuse<XE_NOT_MONOTONIC>(r, x[r - 1], x[r]);
}

void evaluate_curve(const xel::Report& report, const xel::fitting::HermiteCurve& curve, Integer m, const double px[],
                    double pf[], double pd[])
{
    // The callers below set curve.n from an Integer, so this loses nothing.
    const Integer n = static_cast<Integer>(curve.n);
    if (!report.at_least("n", n, 2) || !report.at_least("m", m, 1) || !accept_curve_abscissae(report, n, curve.x))
        return;
    // The values are already written when the result is looked at: points that need extrapolation
    // lead to a warning, not to a refusal.
    if (curve.evaluate(m, px, pf, pd) == 0) report.success();
    else report.warning<XW_EXTRAPOLATE>();
}

}  // namespace

void e01bec(Integer n, const double x[], const double f[], double d[], XelError* fail)
{
    const xel::Report report("e01bec", fail);
    if (!report.at_least("n", n, 2) || !accept_curve_abscissae(report, n, x)) return;
    xel::fitting::choose_monotone_slopes(n, x, f, d);
    report.success();
}

void e01bfc(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[], double pf[],
            XelError* fail)
{
    // A null pd asks for values without slopes.
    evaluate_curve(xel::Report("e01bfc", fail), {n, x, f, d}, m, px, pf, nullptr);
}

void e01bgc(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[], double pf[],
            double pd[], XelError* fail)
{
    evaluate_curve(xel::Report("e01bgc", fail), {n, x, f, d}, m, px, pf, pd);
}

void e01bhc(Integer n, const double x[], const double f[], const double d[], double a, double b, double* pint,
            XelError* fail)
{
    const xel::Report report("e01bhc", fail);
    if (!report.at_least("n", n, 2) || !accept_curve_abscissae(report, n, x)) return;
    const xel::fitting::HermiteCurve curve = {n, x, f, d};
    *pint = curve.integral(a, b);
    // The integral is stored before this test, so limits outside the abscissae still give a
    // result, along with the warning.
    if (curve.covers(a) && curve.covers(b)) return report.success();
    report.warning<XW_INTERVAL_EXTRAPOLATE>("a", "b", "a", a, "b", b, "x[0]", x[0], "x", n - 1, x[n - 1]);
}
