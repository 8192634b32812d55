// e02ddc: bicubic smoothing spline for scattered points, with automatic knots.
#include <algorithm>

#include "fitting/smoothing_surface.hpp"
#include "fitting/surface_record.hpp"

namespace {

// Points of zero weight don't count towards the 16, but they do take part in the test of the
// extent of x and y, which runs over all m.
bool accept_scattered_points(const xel::Report& report, Integer m, const double x[], const double y[],
                             xel::fitting::Weights weights)
{
    Integer count = 0;
    for (Integer i = 0; i < m; ++i) count += weights[i] != 0.0;
    // One bicubic panel has 4 x 4 = 16 coefficients, hence the bound. A count below 16 returns
    // here, so an m of 0 or less doesn't reach the loop that dereferences the least and greatest.
    if (count < 16) return report.refuse<XE_NON_ZERO_WEIGHTS>(count);
    for (const double* const at : {x, y}) {
        const auto [least, greatest] = std::minmax_element(at, at + m);
        if (*least < *greatest) continue;
        return report.refuse<XE_ALL_ELEMENTS_EQUAL>(at == x ? "x" : "y");
    }
    return true;
}

// Compares exactly, without a tolerance: set_range copies the extremes into the knots unchanged,
// so the same data give the same numbers back.
bool has_range(const double t[], Integer n, Integer m, const double at[])
{
    const auto [least, greatest] = std::minmax_element(at, at + m);
    return t[3] == *least && t[n - 4] == *greatest;
}

// Fills t[0] to t[7], which is why nxest and nyest must be at least 8.
void set_range(double t[], Integer m, const double at[])
{
    const auto [least, greatest] = std::minmax_element(at, at + m);
    std::fill_n(t, 4, *least);
    std::fill_n(t + 4, 4, *greatest);
}

}  // namespace

void e02ddc(Xel_StartKind start, Integer m, const double x[], const double y[], const double f[],
            const double weights[], double s, Integer nxest, Integer nyest, double* fp, Integer* rank, double* warm,
            Xel_2dSpline* spline, XelError* fail)
{
    const xel::Report report("e02ddc", fail);
    if (!report.one_of("start", start, {Xel_Cold, Xel_Warm}) || !report.at_least("nxest", nxest, 8) ||
        !report.at_least("nyest", nyest, 8) || !report.above("s", s, 0.0, "0.0"))
        return;
    // A cold start overwrites the record without reading it; a warm one goes on from the knots it
    // holds, so these must pass can_continue before anything uses them.
    if (start == Xel_Cold) *spline = {};
    else if (!xel::fitting::can_continue(*spline)) return report.error<XE_ENUMTYPE_WARM>();
    if (!accept_scattered_points(report, m, x, y, {weights})) return;
    if (start == Xel_Cold) {
        if (!xel::fitting::allocate_surface(nxest, nyest, *spline)) return report.out_of_memory();
    } else if (!xel::fitting::resize_surface(nxest, nyest, *spline)) return report.out_of_memory();
    // A warm start whose data now span another range begins again with 8 knots, since the old end
    // knots no longer fit. The cold test stands first so that has_range isn't run on knots that
    // haven't been set.
    if (start == Xel_Cold || !has_range(spline->lamda, spline->nx, m, x) || !has_range(spline->mu, spline->ny, m, y)) {
        spline->nx = spline->ny = 8;
        set_range(spline->lamda, m, x);
        set_range(spline->mu, m, y);
        *warm = 0.0;
    }

    const auto outcome =
        xel::fitting::fit_smoothing_surface({m, x, y, f, {weights}}, s, nxest, nyest, *spline, *warm, *fp, *rank);
    using enum xel::fitting::Smoothing;
    switch (outcome) {
        case done:
            return report.success();
        case no_memory:
            return report.out_of_memory();
        case too_many_knots:
            return report.error<XE_NUM_KNOTS_2D_GT_SCAT>(nxest, nyest, "5+sqrt(m)", s, m);
        case too_many_coefficients:
            return report.error<XE_NUM_COEFF_GT>(m, s);
        case no_further_knot:
            return report.error<XE_NO_ADDITIONAL_KNOTS>(s);
        case no_parameter:
            return report.error<XE_SPLINE_COEFF_CONV>(s);
    }
}
