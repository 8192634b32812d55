// g12aac: the product-limit estimate of a survivor function.
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/survivor_function.hpp"
#include "xel/g12.h"

using namespace xel::stats;

// Checks every observation before estimate_survivors sees it, and stores the number of entries it
// returns in nd. A null ifreq is accepted, and its check then finds nothing.
void g12aac(Integer n, const double t[], const Integer ic[], const Integer ifreq[], Integer* nd, double tf[],
            double surv[], double se[], XelError* fail)
{
    const xel::Report report("g12aac", fail);
    if (!report.at_least("n", n, 2)) return;
    for (Integer i = 0; i < n; ++i) {
        if (ic[i] != 0 && ic[i] != 1) return report.error<XE_INVALID_CENSOR_CODE>("ic", i, ic[i]);
        // Only a NaN differs from itself. It has no place in an ordering by time, so it is refused
        // here.
        if (t[i] != t[i]) return report.error<XE_REAL_ARRAY_CONS>("t", i, t[i], "a number");
    }
    if (const Integer i = first_negative(n, ifreq); i < n) return report.error<XE_INVALID_FREQ>("ifreq", i, ifreq[i]);
    // Scratch with one entry for each observation.
    const xel::Workspace<Integer> order(n);
    if (!order) return report.out_of_memory();

    *nd = estimate_survivors({n, t, ic, ifreq}, order, tf, surv, se);
    report.success();
}
