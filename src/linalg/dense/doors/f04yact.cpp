// f04yac: the covariance matrix of least-squares estimates, its diagonal or one of its columns.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/estimate_covariance.hpp"
#include "xel/f04.h"

namespace {

// Returns at the first argument that fails, after reporting it. rank counts only with svd; its
// upper limit p keeps the later loop over sv within p elements.
bool accepts(const xel::Report& report, Integer job, Integer p, double sigma, Integer tda, bool svd, Integer rank)
{
    if (!report.at_least("p", p, 1)) return false;
    if (tda < p) return report.error<XE_INT_ARG_LT>("tda", "p", "tda", tda), false;
    if (!report.at_least("job", job, -1)) return false;
    // Values from 1 to p number a column, 0 asks for the diagonal and -1 for the whole matrix.
    if (job > p) return report.error<XE_INT_ARG_GT>("job", "p", "job", job), false;
    if (!report.at_least("sigma", sigma, 0.0, "0.0")) return false;
    if (svd && !report.at_least("rank", rank, 1)) return false;
    if (svd && rank > p) return report.error<XE_INT_ARG_GT>("rank", "p", "rank", rank), false;
    return true;
}

}  // namespace

void f04yac(Integer job, Integer p, double sigma, double a[], Integer tda, Boolean svd, Integer rank, const double sv[],
            double cj[], XelError* fail)
{
    const xel::Report report("f04yac", fail);
    if (!accepts(report, job, p, sigma, tda, svd, rank)) return;

    const xel::Workspace<double> work(p);
    if (!work) return report.out_of_memory();
    // A zero singular value matters only if sigma isn't 0, because an exact fit gives zeros
    // without any division.
    for (Integer k = 0; svd && sigma != 0.0 && k < rank; ++k)
        if (sv[k] == 0.0) return report.error<XE_SVD_ZERO>(k + 1, k + 1);

    // Null singular values make the functions below take a as R instead of P'.
    const xel::FittedEstimates fit{p, sigma, {a, tda}, rank, svd ? sv : nullptr};
    // With -1 the result replaces the factor in a and cj isn't used. Column numbers change to
    // indices: job 3 finds column 2.
    const bool in_range = job == -1 ? xel::find_covariances(fit, work)
                        : job == 0  ? xel::find_variances(fit, cj, work)
                                    : xel::find_covariance_column(fit, job - 1, cj);
    if (!in_range) return report.error<XE_C_OVERFLOW>();
    report.success();
}
