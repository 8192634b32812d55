// g04bcc: the analysis of variance of a design in rows and columns.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/designed_experiment.hpp"
#include "xel/g04.h"

using namespace xel::stats;

// Checks its arguments, then has analyse_design carry out the analysis of variance and turns the
// outcome into an error code. Sizes come first, since the length n of y and it is their product
// and the two arrays cannot be read before it is known. The blockings from rows_and_columns carry
// the caller's arrays for the replicate, row and column means into the analysis, and the remaining
// results go straight into the caller's arrays.
void g04bcc(Integer nrep, Integer nrow, Integer ncol, const double y[], Integer nt, const Integer it[],
            double* grandmean, double treatmean[], double anova[], double c[], Integer tdc, Integer reps[],
            double repmean[], double rowmean[], double colmean[], double resid[], double effic[], double tol,
            Integer irdf, XelError* fail)
{
    const xel::Report report("g04bcc", fail);
    if (!report.at_least("nrep", nrep, 1) || !report.at_least("nrow", nrow, 2) || !report.at_least("ncol", ncol, 2) ||
        !report.at_least("nt", nt, 1) || !report.spans("tdc", tdc, "nt", nt) ||
        !report.at_least("tol", tol, 0.0, "0.0") || !report.at_least("irdf", irdf, 0))
        return;
    std::ptrdiff_t plots, n;
    // A product too large for std::ptrdiff_t is reported as lack of memory; without this test n
    // could wrap and the loops below would run over a wrong length.
    if (__builtin_mul_overflow(nrow, ncol, &plots) || __builtin_mul_overflow(plots, nrep, &n))
        return report.out_of_memory();
    // With a single treatment the loop ends at once, so the values in it are not checked.
    for (std::ptrdiff_t i = 0; i < n && nt > 1; ++i)
        if (it[i] < 1 || it[i] > nt)
            return report.error<XE_ARRAY_CONS>("it", "if nt >= 2, 1 <= it[i] <= nt, for i=0,1,2,...nrep*nrow*ncol");

    if (!data_usable(report, "y", n, y)) return;

    const auto blockings = rows_and_columns(nrep, nrow, ncol, repmean, rowmean, colmean);
    const Integer rows[] = {0, 2, 1};
    // A tol of exactly 0.0 asks for the default of 1e-5. The table anova is laid out by rows, five
    // numbers to a row.
    switch (analyse_design({n, y, nt, it, blockings, rows, tol == 0.0 ? 1e-5 : tol, false, irdf},
                           {grandmean, treatmean, {anova, 5}, 3, {c, tdc}, reps, resid, effic})) {
        case DesignOutcome::complete:
            return report.success();
        case DesignOutcome::disconnected:
            return report.error<XE_G04BC_DISCON>();
        case DesignOutcome::treatment_absent:
            return report.error<XE_ARRAY_CONS>("it", "some value of it = j for all j = 1,2,...nt");
        case DesignOutcome::constant:
            return report.error<XE_ARRAY_CONSTANT>("y");
        // These two outcomes share one error code here, whereas g04bcf_f gives them separate
        // messages.
        case DesignOutcome::no_standard_error:
        case DesignOutcome::no_eigenvalues:
            return report.error<XE_G04BC_ST_ERR>();
        case DesignOutcome::confounded:
            return report.error<XE_G04BC_REPS>();
        case DesignOutcome::no_residual:
            return report.error<XE_G04BC_RESD>();
        case DesignOutcome::out_of_memory:
            return report.out_of_memory();
    }
}
