// e02bbc, e02bcc, e02bdc: value, derivatives and integral of a cubic spline.
#include <algorithm>

#include "fitting/argument_checks.hpp"
#include "fitting/cubic_spline.hpp"
#include "xel/e02.h"

namespace {

// Must come before accept_abscissa, which reads lamda[3] and lamda[n-4] without a check of its
// own.
bool accept_knot_array(const xel::Report& report, const Xel_Spline& spline)
{
    return report.at_least("spline.n", spline.n, 8) && xel::fitting::has_array(report, "spline.lamda", spline.lamda);
}

bool accept_abscissa(const xel::Report& report, const Xel_Spline& spline, double x)
{
    const Integer last = spline.n - 4;
    const double* const t = spline.lamda;
    // Both ends belong to the range. A NaN fails the comparisons and is refused.
    if (t[3] <= x && x <= t[last]) return true;
    return report.refuse<XE_ABSCI_OUTSIDE_KNOT_INTVL>("x", "spline.lamda[3] <= x <= spline.lamda[spline.n-4]",
                                                      "spline.lamda[3]", t[3], "x", x, "spline.lamda", last, t[last]);
}

// Whether the knots are in order, with four equal ones at each end.
bool are_proper_knots(Integer n, const double t[])
{
    return t[n - 4] > t[3] && t[0] == t[3] && t[1] == t[3] && t[2] == t[3] && t[n - 3] == t[n - 4] &&
           t[n - 2] == t[n - 4] && t[n - 1] == t[n - 4] && std::is_sorted(t + 3, t + n - 3);
}

}  // namespace

void e02bbc(double x, double* s, const Xel_Spline* spline, XelError* fail)
{
    const xel::Report report("e02bbc", fail);
    if (!accept_knot_array(report, *spline)) return;
    *s = 0.0;
    // The result was set to 0 just above, so a refused x leaves 0 there, while a refused knot
    // array leaves it untouched.
    if (!accept_abscissa(report, *spline, x) || !xel::fitting::has_array(report, "spline.c", spline->c)) return;
    // Shifting the knots and the coefficients by the same k lets cubic_value treat each piece as
    // if it were the first.
    const std::ptrdiff_t k = xel::fitting::piece_at(spline->lamda, spline->n, x);
    *s = xel::fitting::cubic_value(spline->lamda + k, spline->c + k, x);
    report.success();
}

void e02bcc(Xel_DerivType derivs, double x, double s[4], const Xel_Spline* spline, XelError* fail)
{
    const xel::Report report("e02bcc", fail);
    const Integer n = spline->n;
    if (!accept_knot_array(report, *spline)) return;
    const double* const t = spline->lamda;
    // Written with a negation so that a NaN in either end knot is refused as well.
    if (!(t[3] < t[n - 4]))
        return report.error<XE_SPLINE_RANGE_INVALID>("spline.lamda[3]", t[3], "spline.lamda[spline.n-4]", t[n - 4],
                                                     "spline.lamda[3]", "spline.lamda[spline.n-4]");
    if (!accept_abscissa(report, *spline, x)) return;
    // The side matters only at an interior knot, where derivatives may jump; elsewhere any value
    // of derivs is accepted. The search needs ascending knots, and the strict comparisons leave
    // out both ends of the range.
    const bool at_knot = t[3] < x && x < t[n - 4] && std::binary_search(t + 4, t + n - 4, x);
    if (at_knot && !report.one_of("derivs", derivs, {Xel_LeftDerivs, Xel_RightDerivs})) return;
    if (!xel::fitting::has_array(report, "spline.c", spline->c)) return;

    // At an interior knot this picks the piece that ends at x or the one that begins there. Any
    // derivs other than Xel_LeftDerivs takes the second way.
    const std::ptrdiff_t k =
        derivs == Xel_LeftDerivs ? xel::fitting::piece_left_of(t, n, x) : xel::fitting::piece_at(t, n, x);
    const auto derivatives = xel::fitting::cubic_derivatives(t + k, spline->c + k, x);
    std::copy(derivatives.begin(), derivatives.end(), s);
    report.success();
}

void e02bdc(const Xel_Spline* spline, double* integral, XelError* fail)
{
    const xel::Report report("e02bdc", fail);
    const Integer n = spline->n;
    if (!accept_knot_array(report, *spline)) return;
    const double* const t = spline->lamda;
    // The sum below integrates each B-spline over its whole support. That is the integral over the
    // spline's range only if no support sticks out of it, which the four equal knots at each end
    // ensure.
    if (!are_proper_knots(n, t)) return report.error<XE_KNOTS_CONS>();
    if (!xel::fitting::has_array(report, "spline.c", spline->c)) return;
    double sum = 0.0;
    // A cubic B-spline has the integral (t[i+4] - t[i]) / 4. With knots 0, 0, 0, 0, 1, 1, 1, 1 and
    // all four coefficients 1, the sum is 4 and the integral 1.
    for (Integer i = 0; i < n - 4; ++i) sum += (t[i + 4] - t[i]) * spline->c[i];
    *integral = sum / 4.0;
    report.success();
}
