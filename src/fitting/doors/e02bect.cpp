// e02bec: cubic smoothing spline, with automatic knots.
#include <algorithm>

#include "fitting/argument_checks.hpp"
#include "fitting/smoothing_spline.hpp"
#include "frame/workspace.hpp"
#include "xel/e02.h"

namespace {

// Fits a cubic smoothing spline with automatic knots, and keeps what a later call needs to
// continue. A cold start allocates the spline's arrays and the history; a warm start demands those
// of an earlier call and resizes the spline's arrays. The history is copied out of the caller's
// Xel_Comm before the fit and back after it, and then the outcome becomes an error code.
bool accept_curve_points(const xel::Report& report, Integer m, const double x[], xel::fitting::Weights weights)
{
    for (Integer i = 0; i < m; ++i) {
        // Both tests are negated comparisons, so that a NaN is refused as well.
        if (!(weights[i] > 0.0)) return report.refuse<XE_WEIGHTS_NOT_POSITIVE>(i, weights[i]);
        if (i > 0 && !(x[i] > x[i - 1]))
            return report.refuse<XE_NOT_STRICTLY_INCREASING>("x", "x", i - 1, x[i - 1], "x", i, x[i]);
    }
    return true;
}

bool allocate_curve(Integer nest, Xel_Comm& warm, Xel_Spline& spline)
{
    spline.init1 = spline.init2 = 0;  // until there are arrays again, nothing can be continued
    // A spline has four coefficients fewer than knots: the smallest nest, 8, leaves 4, those of a
    // single cubic.
    xel::Workspace<double> history(2), c(nest - 4), lamda(nest);
    xel::Workspace<Integer> last_added(1);
    if (!history || !last_added || !c || !lamda) return false;
    history[0] = history[1] = 0.0;
    last_added[0] = 0;
    // Nothing is handed over until all four allocations have succeeded, so a failure leaves warm
    // as it was.
    warm.work_real = history.release();
    warm.work_int = last_added.release();
    spline = {8, lamda.release(), c.release(), xel::fitting::warm_mark1, xel::fitting::warm_mark2};
    return true;
}

}  // namespace

void e02bec(Xel_StartKind start, Integer m, const double x[], const double y[], const double weights[], double s,
            Integer nest, double* fp, Xel_Comm* warm, Xel_Spline* spline, XelError* fail)
{
    const xel::Report report("e02bec", fail);
    if (!report.one_of("start", start, {Xel_Cold, Xel_Warm}) || !report.at_least("m", m, 4) ||
        !report.at_least("nest", nest, 8) || !report.at_least("s", s, 0.0, "0.0"))
        return;
    const xel::fitting::Weights given{weights};
    if (!xel::fitting::has_room_to_interpolate(report, s, "nest", nest, "m", m, "nest >= m+4") ||
        !accept_curve_points(report, m, x, given))
        return;
    if (start == Xel_Cold) {
        if (!allocate_curve(nest, *warm, *spline)) return report.out_of_memory();
    } else {
        if (!xel::fitting::can_continue(*spline) || !xel::fitting::has_history(*warm))
            return report.error<XE_ENUMTYPE_WARM>();
        // The arrays must still hold the current spline: with n = 20 from the last fit and nest =
        // 12, they keep 20 knots and 16 coefficients.
        const std::ptrdiff_t room = std::max(nest, spline->n);
        if (!xel::resize(spline->lamda, room) || !xel::resize(spline->c, room - 4)) return report.out_of_memory();
    }

    xel::fitting::CurveHistory history = {warm->work_real[0], warm->work_real[1], warm->work_int[0]};
    const auto outcome = xel::fitting::fit_smoothing_spline({m, x, y, given}, s, nest, spline->lamda, spline->n,
                                                            spline->c, history, *fp);
    // Stored before the outcome is examined, so that the history in warm matches the knots in
    // spline after a failed fit too.
    warm->work_real[0] = history.polynomial_squares;
    warm->work_real[1] = history.previous_squares;
    warm->work_int[0] = static_cast<Integer>(history.last_added);

    using enum xel::fitting::Smoothing;
    switch (outcome) {
        case done:
            return report.success();
        case no_memory:
            return report.out_of_memory();
        // Arrays, marks and history stay in the caller's records here, as they do after success.
        case too_many_knots:
            return report.error<XE_NUM_KNOTS_1D_GT>("nest", "nest", nest, "nest", "nest > m/2", "s", "s", s);
        default:
            return report.error<XE_SPLINE_COEFF_CONV>(s);
    }
}
