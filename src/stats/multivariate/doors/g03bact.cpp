// g03bac: orthomax rotations of loadings.
#include "frame/report.hpp"
#include "stats/multivariate/rotations.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Checks the arguments and has rotate_loadings write the rotated loadings to flr and the rotation
// to r.
void rotate_to_simple(const xel::Report& report, Xel_LoadingStand stand, double g, Integer nvar, Integer k,
                      const double fl[], Integer tdf, double flr[], double r[], Integer tdr, double acc, Integer maxit,
                      Integer* iter)
{
    // One factor alone leaves nothing to rotate, hence k of at least 2. For the last check fl
    // passes as nvar observations of k variables, without weights or selection.
    if (!report.at_least("k", k, 2) || !report.spans("nvar", nvar, "k", k) || !report.spans("tdf", tdf, "k", k) ||
        !report.spans("tdr", tdr, "k", k) || !report.at_least("g", g, 0.0, "0.0") ||
        !report.at_least("acc", acc, 0.0, "0.0") || !report.above("maxit", maxit, 0) ||
        !report.one_of("stand", stand, {Xel_RoLoadStand, Xel_RoLoadNotStand}) ||
        !data_usable(report, "fl", {nvar, k, {fl, tdf}}))
        return;
    // flr has no row length of its own: it's laid out with tdf like fl, so the caller must give it
    // as much room.
    const Integer outcome =
        rotate_loadings({g, stand == Xel_RoLoadStand, acc, maxit}, nvar, k, {fl, tdf}, {flr, tdf}, {r, tdr}, iter);
    // The message for too many iterations quotes the limit, which conclude doesn't know from the
    // code.
    if (outcome == XE_ACC_ITER) return report.error<XE_ACC_ITER>("R", maxit);
    report.conclude(outcome);
}

}  // namespace

void g03bac(Xel_LoadingStand stand, double g, Integer nvar, Integer k, const double fl[], Integer tdf, double flr[],
            double r[], Integer tdr, double acc, Integer maxit, Integer* iter, XelError* fail)
{
    rotate_to_simple(xel::Report("g03bac", fail), stand, g, nvar, k, fl, tdf, flr, r, tdr, acc, maxit, iter);
}

// The same rotation with a letter for stand. outcome gathers the error that the report would
// otherwise put in fail, and number turns it into result.
void g03baf(const char* stand, double g, Integer nvar, Integer k, const double fl[], Integer tdf, double flr[],
            double r[], Integer tdr, double acc, Integer maxit, Integer* iter, double /*work*/[], Integer* result)
{
    const WorkerResult outcome("g03baf");
    rotate_to_simple(outcome.report(), option_of_letter(stand, "su", Xel_RoLoadStand), g, nvar, k, fl, tdf, flr, r, tdr,
                     acc, maxit, iter);
    *result = outcome.number({{XE_ALLOC_FAIL}, {XE_ACC_ITER}});
}
