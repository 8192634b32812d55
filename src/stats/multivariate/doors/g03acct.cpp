// g03acc: canonical variates of groups.
#include <algorithm>

#include "frame/report.hpp"
#include "stats/multivariate/canonical.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Checks the arguments, counts the groups into nig and hands the data to find_variates. Even a
// call that ends in XE_GROUPS has filled nig, so the caller can see which groups were empty.
void separate_groups(const xel::Report& report, Xel_WeightMode weight, Integer n, Integer m, const double x[],
                     Integer tdx, const Integer isx[], Integer nx, const Integer ing[], Integer ng, const double wt[],
                     Integer nig[], double cvm[], Integer tdcvm, double e[], Integer tde, Integer* ncv, double cvx[],
                     Integer tdcvx, double tol, Integer* irankx)
{
    if (!report.at_least("nx", nx, 1) || !report.at_least("ng", ng, 2) || !report.spans("m", m, "nx", nx)) return;
    // The sum is formed in ptrdiff_t so that two large sizes don't overflow before they are
    // compared. With nx = 3 and ng = 2, n must be at least 5.
    if (n < std::ptrdiff_t{nx} + ng) return report.error<XE_3_INT_ARG_CONS>("n", n, "nx", nx, "ng", ng, "n >= nx+ng");
    if (!report.spans("tdx", tdx, "m", m)) return;
    // Groups number ng allow at most ng - 1 variates, so a row of cvx needs no more room than
    // that.
    if (tdcvx < ng - 1) return report.error<XE_2_INT_ARG_LT>("tdcvx", tdcvx, "ng", ng, "tdcvx", "ng-1");
    if (!report.spans("tdcvm", tdcvm, "nx", nx) || !report.at_least("tde", tde, 6) ||
        !report.at_least("tol", tol, 0.0, "0.0") ||
        !report.one_of("weight", weight, {Xel_NoWeights, Xel_Weightsfreq, Xel_Weightsvar}))
        return;
    // Without weights a wt that was passed all the same is dropped, so nothing later can pick it
    // up. In the other two modes it must be there.
    if (weight == Xel_NoWeights) wt = nullptr;
    else if (wt == nullptr) return report.error<XE_WT_ARGS>("weight");

    const Observations data{n, m, {x, tdx}, wt, isx};
    // The group numbers must be known to lie from 1 to ng before count_groups uses them to fill
    // nig.
    if (!observations_usable(report, data, ing, ng, "1 <= ing[i-1] <= ng, i=1,2,...,n") ||
        !variables_match(report, "nx", nx, "", "isx", data.variables()) || !data_usable(report, "x", data))
        return;
    count_groups(data, ing, ng, nig);
    // Empty groups are allowed, but they don't count towards what the analysis needs.
    const std::ptrdiff_t filled = std::count_if(nig, nig + ng, [](Integer size) { return size > 0; });
    // Two groups must have members, and the effective number of observations must exceed nx +
    // filled - 1. With nx = 2 and 4 groups, one of them empty, filled is 3 and an effective number
    // of 4 is refused.
    if (filled < 2 || data.effective_n() <= nx + filled - 1) return report.error<XE_GROUPS>();

    // The last flag of the groups tells find_variates that the weights are of the Xel_Weightsvar
    // kind; otherwise the two weighted modes look the same to it.
    report.conclude(find_variates(data, {ng, ing, nig, weight == Xel_Weightsvar},
                                  {tol, {e, tde}, {cvm, tdcvm}, {cvx, tdcvx}, ncv, irankx}));
}

}  // namespace

void g03acc(Xel_WeightMode weight, Integer n, Integer m, const double x[], Integer tdx, const Integer isx[], Integer nx,
            const Integer ing[], Integer ng, const double wt[], Integer nig[], double cvm[], Integer tdcvm, double e[],
            Integer tde, Integer* ncv, double cvx[], Integer tdcvx, double tol, Integer* irankx, XelError* fail)
{
    separate_groups(xel::Report("g03acc", fail), weight, n, m, x, tdx, isx, nx, ing, ng, wt, nig, cvm, tdcvm, e, tde,
                    ncv, cvx, tdcvx, tol, irankx);
}

void g03acf(const char* weight, Integer n, Integer m, const double x[], Integer tdx, const Integer isx[], Integer nx,
            const Integer ing[], Integer ng, const double wt[], Integer nig[], double cvm[], Integer tdcvm, double e[],
            Integer tde, Integer* ncv, double cvx[], Integer tdcvx, double tol, Integer* irankx, double /*work*/[],
            Integer /*length*/, Integer* result)
{
    const WorkerResult outcome("g03acf");
    // An unknown letter becomes Xel_NoOption, which the check of weight in separate_groups
    // refuses. So it comes back through the table of outcomes, not as a 1 set here.
    const Xel_WeightMode mode = is_letter(weight, "u") ? Xel_NoWeights
                              : is_letter(weight, "w") ? Xel_Weightsfreq
                              : is_letter(weight, "v") ? Xel_Weightsvar
                                                       : Xel_NoOption;
    separate_groups(outcome.report(), mode, n, m, x, tdx, isx, nx, ing, ng, wt, nig, cvm, tdcvm, e, tde, ncv, cvx,
                    tdcvx, tol, irankx);
    *result = outcome.number({{XE_NEG_WEIGHT_ELEMENT},
                              {XE_INTARR_INT},
                              {XE_VAR_INCL_INDICATED},
                              {XE_SVD_NOT_CONV},
                              {XE_CANON_CORR_1},
                              {XE_GROUPS},
                              {XE_RANK_ZERO},
                              {XE_INTERNAL_ERROR},
                              {XE_ALLOC_FAIL}});
}

// Runs the tests on correlations that stand in e already, and reduces the outcome to a flag: 0 for
// success, 1 for a correlation of 1, and 2 for any other failure.
void g03acz(double e[], Integer tde, double count, Integer ncv, Integer irankx, Integer q, Integer* flag)
{
    const Integer outcome = test_correlations({e, tde}, count, ncv, ncv, irankx, q);
    *flag = outcome == XE_NOERROR ? 0 : outcome == XE_CANON_CORR_1 ? 1 : 2;
}
