// g03efc: k-means clustering.
#include "frame/report.hpp"
#include "stats/multivariate/means_of_clusters.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "stats/regression/argument_checks.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

void cluster_around_means(const xel::Report& report, Integer n, Integer m, const double x[], Integer tdx,
                          const Integer isx[], Integer nvar, Integer k, double centre[], Integer tdc, const double wt[],
                          Integer iclus[], Integer csize[], double csumsq[], double cwsum[], Integer maxit)
{
    // Each check reports its own failure and gives false, so || stops at the first one, and the
    // arrays below are read only once the sizes agree.
    if (!report.at_least("n", n, 2) || !report.at_least("nvar", nvar, 1) || !report.spans("m", m, "nvar", nvar) ||
        !report.at_least("k", k, 2) || !report.spans("tdx", tdx, "m", m) || !report.spans("tdc", tdc, "nvar", nvar) ||
        !report.above("maxit", maxit, 0))
        return;
    const Observations data{n, m, {x, tdx}, wt, isx};
    // An index equal to n says that no weight is negative; a smaller one is the offender, counted
    // from 0.
    if (const Integer i = first_negative(n, wt); i < n)
        return report.error<XE_NEG_WEIGHT_ELEMENT>("wt", i, wt[i], "wt");
    if (data.effective_n() < 2) return report.error<XE_WT_ZERO>();
    // nvar sets how many columns of centre are used, so it has to equal the number of variables
    // that isx selects.
    if (const Integer count = data.variables(); count != nvar)
        return report.error<XE_VAR_INCL_INDICATED>("nvar", nvar, "", "isx", count);
    if (!data_usable(report, "x", data)) return;
    // More clusters than observations are refused in any case, as some stay empty.
    if (k <= n && !data_usable(report, "centre", {k, nvar, {centre, tdc}})) return;
    // There are no copies: the search gets the caller's own centre, iclus, csize, csumsq and
    // cwsum.
    const Integer outcome = find_clusters(data, maxit, {k, {centre, tdc}, iclus, csize, csumsq, cwsum});
    // This code needs maxit for its message, so it is taken out here. Other outcomes, success
    // among them, go through conclude.
    if (outcome == XE_TOO_MANY) return report.error<XE_TOO_MANY>(maxit);
    report.conclude(outcome);
}

}  // namespace

void g03efc(Integer n, Integer m, const double x[], Integer tdx, const Integer isx[], Integer nvar, Integer k,
            double centre[], Integer tdc, const double wt[], Integer iclus[], Integer csize[], double csumsq[],
            double cwsum[], Integer maxit, XelError* fail)
{
    cluster_around_means(xel::Report("g03efc", fail), n, m, x, tdx, isx, nvar, k, centre, tdc, wt, iclus, csize, csumsq,
                         cwsum, maxit);
}

// Does the work of g03efc and differs in how errors come back: codes are turned into numbers for
// ifail. ldx and ldc are strides between rows, as tdx and tdc are, so they are checked against m
// and nvar. The two nameless work arrays are neither read nor written.
void g03eff(const char* weight, Integer n, Integer m, const double x[], Integer ldx, const Integer isx[], Integer nvar,
            Integer k, double centre[], Integer ldc, const double wt[], Integer iclus[], Integer csize[],
            double csumsq[], double cwsum[], Integer maxit, Integer /*iwk*/[], double /*work*/[], Integer* ifail)
{
    const WorkerResult outcome("g03eff");
    // Leaves before outcome has anything to report, so ifail is set by hand.
    if (!weight_letter(weight, wt)) return void(*ifail = 1);
    cluster_around_means(outcome.report(), n, m, x, ldx, isx, nvar, k, centre, ldc, wt, iclus, csize, csumsq, cwsum,
                         maxit);
    *ifail = outcome.number(
        {{XE_NEG_WEIGHT_ELEMENT, XE_WT_ZERO}, {XE_VAR_INCL_INDICATED}, {XE_CLUSTER_EMPTY}, {XE_TOO_MANY}});
}
