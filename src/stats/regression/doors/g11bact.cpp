// g11bac: a table of totals, averages and the like of classified observations.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/tabulation.hpp"
#include "xel/g11.h"

using namespace xel::stats;

// Tabulates one statistic of y over the cells formed by the chosen factors. Arguments are checked
// first, then the table is either cleared or reopened from an earlier call, the observations are
// added, and close turns the running state into the finished table. To continue a table, the
// caller hands back table, auxt, icount and ncells as the last call left them.
void g11bac(Xel_TableStats stat, Xel_TableUpdate update, Xel_WeightMode weight, Integer n, Integer nfac,
            const Integer sf[], const Integer lfac[], const Integer factor[], Integer tdf, const double y[],
            const double wt[], double table[], Integer maxt, Integer* ncells, Integer* ndim, Integer idim[],
            Integer icount[], double auxt[], XelError* fail)
{
    const xel::Report report("g11bac", fail);
    if (!report.at_least("n", n, 2) || !report.at_least("nfac", nfac, 1) || !report.spans("tdf", tdf, "nfac", nfac) ||
        !report.one_of("stat", stat,
                       {Xel_TableStatsNObs, Xel_TableStatsTotal, Xel_TableStatsAv, Xel_TableStatsVar,
                        Xel_TableStatsLarge, Xel_TableStatsSmall}) ||
        !report.one_of("weight", weight, {Xel_NoWeights, Xel_Weights, Xel_Weightsvar}))
        return;
    // From here on a null pointer means unweighted, even if the caller passed a wt along with
    // Xel_NoWeights.
    const double* const weights = weight == Xel_NoWeights ? nullptr : wt;
    if (weight != Xel_NoWeights && wt == nullptr) return report.error<XE_WT_ARGS>("weight");
    if (const Integer i = first_negative(n, weights); i < n)
        return report.error<XE_REAL_ARRAY_CONS>(
            "wt", i, wt[i], "if weight = Xel_Weights or Xel_Weightsvar, wt[i] >= 0.0 for i=0,1,..n-1");
    const Classification classes{n, nfac, sf, lfac, {factor, tdf}};
    if (!report.one_of("update", update, {Xel_TableUpdateI, Xel_TableUpdateU}) ||
        !accepts_classes(report, classes, "if sf[i] > 0 then lfac[i] >= 2 for i=0,1,...,nfac-1"))
        return;
    const std::ptrdiff_t cells = count_cells(classes);
    // Compared in the wide type, so the later cast to Integer can't lose anything: cells is at
    // most maxt.
    if (cells > maxt) return report.error<XE_MAXT>();

    // auxt holds two blocks of cells values, the second starting at auxt + cells. It may be null,
    // and then there is no second block either.
    double* const means = auxt == nullptr ? nullptr : auxt + cells;
    const Tabulation tabulation{stat, static_cast<Integer>(cells), table, auxt, means, icount, weight == Xel_Weights};
    const xel::Workspace<double> moves = tabulation.no_moves();
    // Settled before the table is cleared or reopened, so that running out of memory leaves it as
    // it was.
    if (!moves) return report.out_of_memory();
    if (update == Xel_TableUpdateI) {
        *ncells = tabulation.cells;
        tabulation.clear();
    } else if (*ncells != cells || tabulation.reopen() != Tabulation::reopened) return report.error<XE_G11BA_CHANGED>();
    // Stored only once an update has been accepted.
    store_dimensions(classes, *ndim, idim);
    tabulation.add_all(classes, y, weights, moves);
    // Closing can fail after all observations are in, when a variance has no usable divisor.
    if (!tabulation.close()) return report.error<XE_VAR_DIV>();
    report.success();
}
