// e04ycc: the covariances of the parameters of a least-squares fit.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/estimate_covariance.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/kernels/copies.hpp"
#include "optim/options/kept_arrays.hpp"
#include "xel/e04.h"

namespace {

// Turns the singular values s and the matrix v of an earlier fit into variances and covariances of
// its parameters. fit_suits first refuses arguments that don't belong together; e04ycc then finds
// the rank, transposes v in place and lets job choose the result: -1 for all covariances, left in
// v, 0 for the variances, and 1 to n for one column, both in cj.
bool fit_suits(Integer job, Integer m, Integer n, double fsumsq, const Xel_Optim_Options* fit,
               const xel::Report& report)
{
    if (!report.at_least("n", n, 1) || !report.spans("m", m, "n", n) || !report.at_least("job", job, -1)) return false;
    if (job > n) return report.error<XE_2_INT_ARG_GT>("job", job, "n", n, "job", "n"), false;
    if (!report.at_least("fsumsq", fsumsq, 0.0, "0.0")) return false;
    if (fit == nullptr || !xel::optim::initialised(*fit)) return report.error<XE_OPT_NOT_INIT>(), false;
    if (fit->s == nullptr || fit->v == nullptr || fit->tdv < n)
        return report.error<XE_NO_MEM>("Xel_Init_None", "s and v"), false;
    // Only for the options' own array is the length recorded, so only then can n be compared with
    // the fit.
    const bool own = fit->s == fit->s_shadow;
    if (own && fit->s_length != n)
        return report.error<XE_ARRAY_CONS>("options.s", xel::Text("the fit had %ld parameters", fit->s_length)), false;
    return true;
}

}  // namespace

void e04ycc(Integer job, Integer m, Integer n, double fsumsq, double cj[], Xel_Optim_Options* options, XelError* fail)
{
    const xel::Report report("e04ycc", fail);
    if (!fit_suits(job, m, n, fsumsq, options, report)) return;
    const Integer rank = xel::numerical_rank(n, options->s, 10.0 * xel::precision);
    if (rank == 0) return report.error<XE_SINGULAR_VALUES>();
    // Allocated before v is transposed, so that a failure here leaves v as it was.
    const xel::Workspace<double> work(n);
    if (!work) return report.out_of_memory();

    const xel::MatrixView<double> v{options->v, options->tdv};
    // With fsumsq = 8, m = 10 and rank = 8 this is sqrt(8 / 2) = 2. For rank = m the division
    // would be by zero, so sigma is 0.
    const double sigma = rank < m ? std::sqrt(fsumsq / (m - rank)) : 0.0;
    const xel::FittedEstimates fit{n, sigma, v, rank, options->s};
    xel::transpose(n, v);
    const bool in_range = job == -1 ? xel::find_covariances(fit, work)
                        : job == 0  ? xel::find_variances(fit, cj, work)
                                    : xel::find_covariance_column(fit, job - 1, cj);
    // The caller gets v back as it was. For job = -1 it holds the covariances instead, and the
    // upper triangle is copied into the lower.
    if (job >= 0) xel::transpose(n, v);
    else
        for (std::ptrdiff_t i = 1; i < n; ++i)
            for (std::ptrdiff_t j = 0; j < i; ++j) v(i, j) = v(j, i);

    // Tested only after v has been put back, so that an overflow doesn't leave it transposed.
    if (!in_range) return report.error<XE_C_OVERFLOW>();
    if (rank < n) return report.errnum(rank).warning<XW_LIN_DEPEND>(rank);
    report.success();
}
