// g01aac: mean, standard deviation, skewness, kurtosis and range.
#include "frame/report.hpp"
#include "stats/basic/summaries.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Checks the weights while counting the cases that carry one, then lets summarise compute the
// statistics in one call. The count is set to 0 at the start, so a rejected call leaves it at 0.
void g01aac(Integer n, const double x[], const double wt[], Integer* nvalid, double* xmean, double* xsd, double* xskew,
            double* xkurt, double* xmin, double* xmax, double* wsum, XelError* fail)
{
    const xel::Report report("g01aac", fail);
    *nvalid = 0;
    if (!report.above("n", n, 0)) return;
    // Without weights each of the n cases counts; with them only nonzero weights do, so 1, 0, 2
    // gives two.
    Integer valid = wt == nullptr ? n : 0;
    for (Integer i = 0; wt != nullptr && i < n; ++i) {
        if (!report.at_least(xel::Text("wt[%3ld]", i), wt[i], 0.0, "0")) return;
        valid += wt[i] != 0.0;
    }
    if (valid == 0) return report.error<XE_CASES_ZERO>();
    const Summary summary = summarise(n, x, wt);
    *nvalid = valid;
    *xmean = summary.mean;
    *xsd = summary.deviation;
    *xskew = summary.skewness;
    *xkurt = summary.kurtosis;
    *xmin = summary.least;
    *xmax = summary.largest;
    *wsum = summary.weight;
    // A single case is reported only after its results have been stored.
    report.conclude(valid == 1 ? XE_CASES_ONE : XE_NOERROR);
}
