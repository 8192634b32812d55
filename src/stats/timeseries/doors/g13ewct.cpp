// g13ewc: a system in observer Hessenberg form.
#include "frame/report.hpp"
#include "stats/timeseries/hessenberg_system.hpp"
#include "xel/g13.h"

// Reduces the pair A, C by handing their transposes to the controller reduction, with the two
// strides of each view swapped so that nothing is copied. The work is done in the caller's arrays,
// and u may be null.
void g13ewc(Integer n, Integer p, Xel_ObserverForm reduceto, double a[], Integer tda, double c[], Integer tdc,
            double u[], Integer tdu, XelError* fail)
{
    const xel::Report report("g13ewc", fail);
    if (!report.one_of("reduceto", reduceto, {Xel_UH_Observer, Xel_LH_Observer}) || !report.at_least("n", n, 1) ||
        !report.at_least("p", p, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdc", tdc, "n", n) ||
        (u != nullptr && !report.spans("tdu", tdu, "n", n)))
        return;

    // C is to A what B is to the transpose of A.
    const xel::MatrixView<double> at{a, 1, tda}, ct{c, 1, tdc}, turned{u, tdu};
    // The lower form uses the transposes directly, while the upper form uses them in reversed
    // order. A null u is passed on as it is, since turning its view would compute an address from
    // a null pointer.
    if (reduceto == Xel_LH_Observer) xel::stats::reduce_to_controller_form(n, p, at, ct, turned);
    else
        xel::stats::reduce_to_controller_form(n, p, at.reversed(n), ct.reversed(n, p),
                                              u == nullptr ? turned : turned.upside_down(n));
    report.success();
}
