// e02dcc: bicubic smoothing spline for values on a grid, with automatic knots.
#include "fitting/argument_checks.hpp"
#include "fitting/smoothing_grid.hpp"
#include "fitting/surface_record.hpp"
#include "frame/workspace.hpp"
#include "xel/e02.h"

namespace {

// The history as it stands in the caller's record between two fits.
xel::fitting::GridHistory load_grid_history(const Xel_Comm& warm)
{
    // The places must agree with store_grid_history, or a warm start would mix up the directions:
    // x has work_real[2] and work_int[1], y has work_real[3] and work_int[2], and work_int[0] is
    // the last direction.
    const double* const real = warm.work_real;
    const Integer* const whole = warm.work_int;
    return {real[0], real[1], {real[2], whole[1]}, {real[3], whole[2]}, whole[0]};
}
void store_grid_history(const xel::fitting::GridHistory& history, Xel_Comm& warm)
{
    const double real[] = {history.polynomial_squares, history.previous_squares, history.x.reduction,
                           history.y.reduction};
    std::copy_n(real, 4, warm.work_real);
    warm.work_int[0] = history.last_direction;
    warm.work_int[1] = static_cast<Integer>(history.x.last_added);
    warm.work_int[2] = static_cast<Integer>(history.y.last_added);
}

bool allocate_grid_fit(Integer nxest, Integer nyest, Xel_Comm& warm, Xel_2dSpline& spline)
{
    spline.init1 = spline.init2 = 0;  // until there are arrays again, nothing can be continued
    xel::Workspace<double> real(4);
    xel::Workspace<Integer> whole(3);
    // The surface comes last, and is tried once both history arrays exist, so that spline gets no
    // new arrays when warm can't have its own.
    if (!real || !whole || !xel::fitting::allocate_surface(nxest, nyest, spline)) return false;
    warm.work_real = real.release();
    warm.work_int = whole.release();
    // The new arrays need values at once, since e02dcc reads them back through load_grid_history
    // after a cold start too.
    store_grid_history({}, warm);
    return true;
}

}  // namespace

void e02dcc(Xel_StartKind start, Integer mx, const double x[], Integer my, const double y[], const double f[], double s,
            Integer nxest, Integer nyest, double* fp, Xel_Comm* warm, Xel_2dSpline* spline, XelError* fail)
{
    const xel::Report report("e02dcc", fail);
    if (!report.one_of("start", start, {Xel_Cold, Xel_Warm}) || !report.at_least("mx", mx, 4) ||
        !report.at_least("my", my, 4) || !report.at_least("nxest", nxest, 8) || !report.at_least("nyest", nyest, 8) ||
        !report.at_least("s", s, 0.0, "0.0"))
        return;
    // A spline through mx values has mx + 4 knots, so 10 grid lines in x ask for nxest = 14. Each
    // direction is checked against its own limit.
    if (!xel::fitting::has_room_to_interpolate(report, s, "nxest", nxest, "mx", mx, "nxest >= mx+4") ||
        !xel::fitting::has_room_to_interpolate(report, s, "nyest", nyest, "my", my, "nyest >= my+4") ||
        !xel::fitting::strictly_increasing(report, "x", mx, x) ||
        !xel::fitting::strictly_increasing(report, "y", my, y))
        return;
    if (start == Xel_Cold) {
        if (!allocate_grid_fit(nxest, nyest, *warm, *spline)) return report.out_of_memory();
    } else {
        // Both records are tested before use: load_grid_history reads the arrays of warm without
        // checks of its own.
        if (!xel::fitting::can_continue(*spline) || !xel::fitting::has_history(*warm))
            return report.error<XE_ENUMTYPE_WARM>();
        // nxest and nyest may differ from those of the earlier call, so the arrays are fitted to
        // the new limits before the knots can grow.
        if (!xel::fitting::resize_surface(nxest, nyest, *spline)) return report.out_of_memory();
    }

    // After either kind of start the history comes from warm, so the fit itself needn't know which
    // one it was. It works on a local copy, which goes back below.
    xel::fitting::GridHistory history = load_grid_history(*warm);
    const auto outcome = xel::fitting::fit_smoothing_grid({mx, my, x, y, f}, s, nxest, nyest, *spline, history, *fp);
    // This precedes the switch, so that the record is updated for failed fits as well as for good
    // ones.
    store_grid_history(history, *warm);

    using enum xel::fitting::Smoothing;
    switch (outcome) {
        case done:
            return report.success();
        case no_memory:
            return report.out_of_memory();
        case too_many_knots:
            return report.error<XE_NUM_KNOTS_2D_GT_RECT>(nxest, nyest, "mx/2, my/2", s, mx, my);
        // Outcomes without a case of their own are reported as a failure to converge for this s.
        default:
            return report.error<XE_SPLINE_COEFF_CONV>(s);
    }
}
