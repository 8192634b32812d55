// g13exc: a system in controller Hessenberg form.
#include "frame/report.hpp"
#include "stats/timeseries/hessenberg_system.hpp"
#include "xel/g13.h"

// Reduces the pair A, B in the caller's arrays, with one routine serving both forms. The leading
// dimension of u is checked just when u is given.
void g13exc(Integer n, Integer m, Xel_ControllerForm reduceto, double a[], Integer tda, double b[], Integer tdb,
            double u[], Integer tdu, XelError* fail)
{
    const xel::Report report("g13exc", fail);
    if (!report.one_of("reduceto", reduceto, {Xel_UH_Controller, Xel_LH_Controller}) || !report.at_least("n", n, 1) ||
        !report.at_least("m", m, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "m", m) ||
        (u != nullptr && !report.spans("tdu", tdu, "n", n)))
        return;

    const xel::MatrixView<double> states{a, tda}, inputs{b, tdb}, turned{u, tdu};
    // The upper form is what the routine produces directly. For the lower form it works on views
    // taken in reverse order, so its result lands mirrored in the arrays; u is turned to match
    // unless it is null.
    if (reduceto == Xel_UH_Controller) xel::stats::reduce_to_controller_form(n, m, states, inputs, turned);
    else
        xel::stats::reduce_to_controller_form(n, m, states.reversed(n), inputs.reversed(n, m),
                                              u == nullptr ? turned : turned.upside_down(n));
    report.success();
}
