// g04bbc: the analysis of variance of a design in blocks, or of a completely randomised one.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/designed_experiment.hpp"
#include "xel/g04.h"

using namespace xel::stats;

// Analyses an experiment with one set of equal blocks, or with none. The arguments are checked
// first, then the blocks are described by a Blocking, and analyse_design fills the means, the
// table, the residuals and the efficiencies. Its outcome is finally turned into a success or one
// error.
void g04bbc(Integer n, const double y[], Xel_BlockLayout blocks, Integer iblock, Integer nt, const Integer it[],
            double* grandmean, double blockmean[], double treatmean[], double anova[], double c[], Integer tdc,
            Integer reps[], double resid[], double effic[], double tol, Integer irdf, XelError* fail)
{
    const xel::Report report("g04bbc", fail);
    if (!report.one_of("blocks", blocks, {Xel_NoBlocks, Xel_SerialBlocks, Xel_ParallelBlocks}) ||
        !report.at_least("n", n, 2) || !report.at_least("nt", nt, 1))
        return;
    const bool blocked = blocks != Xel_NoBlocks;
    // iblock is tested only for a blocked design; otherwise its value doesn't matter.
    if (blocked && iblock < 2) return report.error<XE_INT>("iblock", iblock, "iblock >= 2 when blocks != Xel_NoBlocks");
    // A single treatment without blocks would leave nothing to compare.
    if (!blocked && nt < 2) return report.error<XE_INT>("nt", nt, "nt >= 2 when blocks = Xel_NoBlocks");
    if (!report.spans("tdc", tdc, "nt", nt) || !report.at_least("tol", tol, 0.0, "0.0") ||
        !report.at_least("irdf", irdf, 0))
        return;
    if (blocked && n % iblock != 0)
        return report.error<XE_INT_2>("n", n, "iblock", iblock, "when iblock >=2, n must be a multiple of iblock");
    // Treatments are numbered from 1. With a single treatment the numbers aren't tested.
    for (Integer i = 0; i < n && nt > 1; ++i)
        if (it[i] < 1 || it[i] > nt)
            return report.error<XE_INTARR>("it", i, it[i], "1 <= it[i-1] <= nt, for i = 1,2,...,n");

    if (!data_usable(report, "y", n, y)) return;

    // With n = 12 and iblock = 3, each block has 4 plots. Without blocks the list handed over
    // below has length 0, so this entry isn't part of it.
    const Blocking blocking{1, iblock, blocked ? n / iblock : n, blocks == Xel_ParallelBlocks, 1.0, blockmean};
    const Integer row = 0;
    // A tol of 0 asks for the default of 1e-5. The switch has no default case, so a compiler can
    // warn when an outcome is added but not handled.
    switch (analyse_design({n, y, nt, it, {&blocking, blocked ? 1u : 0u}, &row, tol == 0.0 ? 1e-5 : tol, true, irdf},
                           {grandmean, treatmean, {anova, 5}, 1, {c, tdc}, reps, resid, effic})) {
        case DesignOutcome::complete:
            return report.success();
        case DesignOutcome::disconnected:
            return report.error<XE_G04BB_DESIGN>();
        case DesignOutcome::treatment_absent:
            return report.error<XE_IT_ARRAY>();
        case DesignOutcome::constant:
            return report.error<XE_ARRAY_CONSTANT>("y");
        case DesignOutcome::no_standard_error:
            return report.error<XE_G04BB_STDERR>();
        case DesignOutcome::no_eigenvalues:
            return report.error<XE_G04BB_CONV>();
        case DesignOutcome::confounded:
            return report.error<XE_G04BB_TREAT>();
        case DesignOutcome::no_residual:
            return report.error<XE_G04BB_RES_DF>();
        case DesignOutcome::out_of_memory:
            return report.out_of_memory();
    }
}
