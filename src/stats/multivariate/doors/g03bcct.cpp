// g03bcc: points rotated onto others.
#include "frame/report.hpp"
#include "stats/multivariate/rotations.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Checks the arguments, translates stand and pscale into the separate steps of Procrustes, and
// leaves the fitting to fit_points. x and y are passed on writable, so a caller can't count on
// them staying as they were.
void rotate_onto(const xel::Report& report, Xel_ProcrustesStand stand, Xel_ProcrustesScale pscale, Integer n, Integer m,
                 double x[], Integer tdx, double y[], Integer tdy, double yhat[], double r[], Integer tdr,
                 double* alpha, double* rss, double res[])
{
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, 1)) return;
    // There must be at least as many points as dimensions: 2 points in 3 dimensions are refused.
    if (m > n) return report.error<XE_2_INT_ARG_GT>("m", m, "n", n, "m", "n");
    if (!report.spans("tdx", tdx, "m", m) || !report.spans("tdy", tdy, "m", m) || !report.spans("tdr", tdr, "m", m) ||
        !report.one_of("stand", stand,
                       {Xel_NoTransNorm, Xel_Orig, Xel_OrigCentroid, Xel_Norm, Xel_OrigNorm, Xel_OrigNormCentroid}) ||
        !report.one_of("pscale", pscale, {Xel_LsqScale, Xel_NotLsqScale}) ||
        !data_usable(report, "x", {n, m, {x, tdx}}) || !data_usable(report, "y", {n, m, {y, tdy}}))
        return;
    // Each treatment is a set of independent steps, and fit_points sees only these. Xel_Norm
    // scales both sets without centring them; Xel_OrigNormCentroid centres, matches the size and
    // moves back to the centroid; Xel_NoTransNorm sets none of the first four. A new treatment
    // needs its place in each of these tests and in the check above.
    const Procrustes options{.centre = stand != Xel_NoTransNorm && stand != Xel_Norm,
                             .normalise_both = stand == Xel_Norm || stand == Xel_OrigNorm,
                             .match_size = stand == Xel_OrigNormCentroid,
                             .back_to_centroid = stand == Xel_OrigCentroid || stand == Xel_OrigNormCentroid,
                             .scale = pscale == Xel_LsqScale};
    // yhat is laid out with tdy, the row length of y, as it has none of its own.
    report.conclude(fit_points(options, n, m, {x, tdx}, {y, tdy}, {{yhat, tdy}, {r, tdr}, alpha, rss, res}));
}

}  // namespace

void g03bcc(Xel_ProcrustesStand stand, Xel_ProcrustesScale pscale, Integer n, Integer m, double x[], Integer tdx,
            double y[], Integer tdy, double yhat[], double r[], Integer tdr, double* alpha, double* rss, double res[],
            XelError* fail)
{
    rotate_onto(xel::Report("g03bcc", fail), stand, pscale, n, m, x, tdx, y, tdy, yhat, r, tdr, alpha, rss, res);
}

void g03bcf(const char* stand, const char* pscale, Integer n, Integer m, double x[], Integer tdx, double y[],
            Integer tdy, double yhat[], double r[], Integer tdr, double* alpha, double* rss, double res[],
            double /*work*/[], Integer* result)
{
    const WorkerResult outcome("g03bcf");
    // The six letters stand for the six treatments that rotate_onto accepts, and the two others
    // for its choices of scale.
    rotate_onto(outcome.report(), option_of_letter(stand, "nzcusm", Xel_NoTransNorm),
                option_of_letter(pscale, "su", Xel_LsqScale), n, m, x, tdx, y, tdy, yhat, r, tdr, alpha, rss, res);
    *result = outcome.number({{XE_NORM_ZERO_PTS}, {XE_LSQ_SCAL_ZERO_PTS}, {XE_SVD_NOT_CONV}});
}
