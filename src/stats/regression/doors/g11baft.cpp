// g11baf_f, g11bbf_f: tables of classified observations, for column-major factors.
#include "frame/ifail.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/tabulation.hpp"
#include "xel/internal/g11.h"

using namespace xel::stats;

namespace {

// Reports only the first fault found and returns false; the caller must then return at once, as
// the report is already made.
bool accepts_sizes(const xel::IfailReport& report, Integer n, Integer nfac, Integer ldf)
{
    if (n < 2) report.error(1, " ** On entry, N .lt. 2: N = %16ld", n);
    else if (nfac < 1) report.error(1, " ** On entry, NFAC .lt. 1: NFAC = %16ld", nfac);
    else if (ldf < n) report.error(1, " ** On entry, LDF .lt. N: LDF = %16ld N = %16ld", ldf, n);
    else return true;
    return false;
}

// Checks the levels of the factors that are dimensions, and of who takes part; then the size of the table.
bool accepts_table(const xel::IfailReport& report, const Classification& classes, const double wt[], Integer most,
                   const char* too_small, Integer& table_cells)
{
    // Faults of the table share the error number 2, and refuse gives the false that accepts_table
    // returns.
    const auto refuse = [&](const char* format, auto... values) { return report.refuse(2, format, values...); };
    // Factors that are not chosen are skipped, so their entry in lfac is not checked.
    for (Integer f = 0; f < classes.factors; ++f)
        if (classes.chosen[f] > 0 && classes.levels[f] < 2)
            return refuse(" ** On entry, element %16ld of LFAC .le. 1", f + 1);
    const std::ptrdiff_t cells = count_cells(classes);
    // Tested before the cast, while cells is still in the wide type, and before the longer scan of
    // the observations. table_cells is set only when the size fits.
    if (cells > most) return refuse(too_small, most, cells);
    table_cells = static_cast<Integer>(cells);
    if (const Integer i = first_negative(classes.n, wt); i < classes.n)
        return refuse(" ** On entry, element %16ld of WT .lt. 0", i + 1);
    // Goes through the factors backwards, so when an observation has bad levels for factors 1 and
    // 3, the message names factor 3.
    for (Integer i = 0; i < classes.n; ++i)
        for (Integer f = classes.factors - 1; f >= 0; --f) {
            // An observation with weight 0 takes no part, and its levels may be anything.
            if (classes.chosen[f] <= 0 || (wt != nullptr && wt[i] == 0.0)) continue;
            // Levels count from 1 up to and including levels[f]. The messages add 1 to i and f
            // because their readers count from 1 as well.
            const Integer level = classes.level(i, f);
            if (level < 1) return refuse(" ** On entry, element %16ld,%16ld of IFAC .le. 0", i + 1, f + 1);
            if (level > classes.levels[f])
                return refuse(" ** On entry, element %16ld,%16ld of \n    IFAC .gt. LFAC(%16ld) = %16ld", i + 1, f + 1,
                              f + 1, classes.levels[f]);
        }
    return true;
}

}  // namespace

// Does the work of g11bac for callers who pass letters for options and factors stored by column.
// The update path tells apart the reasons why an old table can't be continued, each with its own
// message under error 4. The unnamed parameters are not used: scratch is allocated here.
void g11baf_f(const char* stat, const char* update, const char* weight, const Integer* n, const Integer* nfac,
              const Integer isf[], const Integer lfac[], const Integer ifac[], const Integer* ldf, const double y[],
              const double wt[], double table[], const Integer* maxt, Integer* ncells, Integer* ndim, Integer idim[],
              Integer icount[], double auxt[], Integer[], Integer* ifail, Integer, Integer, Integer)
{
    const xel::IfailReport report("G11BAF", ifail);
    if (!accepts_sizes(report, *n, *nfac, *ldf)) return;
    if (!is_letter(update, "iu")) return report.error(1, " ** On entry, UPDATE is not valid: UPDATE = %1.1s", update);
    if (!is_letter(weight, "uwv")) return report.error(1, " ** On entry, WEIGHT is not valid: WEIGHT = %1.1s", weight);
    const Integer option = option_of_letter(stat, "ntavls", Xel_TableStatsNObs);
    if (option == Xel_NoOption) return report.error(1, " ** On entry, STAT is not valid: STAT = %1.1s", stat);
    // Null stands for unweighted in all that follows, whatever wt holds.
    const double* const weights = is_letter(weight, "u") ? nullptr : wt;
    // The steps are 1 between observations and ldf between factors: with ldf = 10, observation 2
    // of factor 1, both counted from 0, is ifac[12].
    const Classification classes{*n, *nfac, isf, lfac, {ifac, 1, *ldf}};
    // Has no value until accepts_table succeeds, so nothing may read it before then.
    Integer cells;
    if (!accepts_table(report, classes, weights, *maxt, " ** On entry, MAXT is too small: MAXT = %16ld min  = %16ld",
                       cells))
        return;

    // auxt must have room for 2 * cells values, as its second half starts at auxt + cells. For a
    // table of 12 cells that is 24.
    const Tabulation tabulation{option, cells, table, auxt, auxt + cells, icount, is_letter(weight, "w")};
    const xel::Workspace<double> moves = tabulation.no_moves();
    if (!moves) return report.error(5);
    if (is_letter(update, "i")) {
        *ncells = cells;
        tabulation.clear();
    } else {
        // Must come before reopen, which works with the new cell count and would misread arrays
        // laid out for another.
        if (*ncells != cells)
            return report.error(4,
                                " ** On entry with UPDATE = U,\n"
                                "    the value of NCELLS is incompatible with the values of IWK");
        // Brings the finished table back to a state that add_all can add to, so it has to run
        // before any observation is added.
        const Tabulation::Reopening outcome = tabulation.reopen();
        if (outcome == Tabulation::weights_changed)
            return report.error(4, " ** On entry with UPDATE = U, AUXT has been changed");
        if (outcome == Tabulation::table_changed)
            return report.error(4, " ** On entry with UPDATE = U, AUXT or TABLE have been changed");
    }
    store_dimensions(classes, *ndim, idim);
    tabulation.add_all(classes, y, weights, moves);
    // By now the observations have been added, so this failure does not leave the earlier table in
    // place.
    if (!tabulation.close()) return report.error(3, " ** The variance divisor .le. 0.0");
    report.success();
}

// Checks its arguments much as g11baf_f does, then fills the table with one percentile for each
// cell. Nothing is carried over from an earlier call, so there is no update path. The caller's wk
// is the only scratch used.
void g11bbf_f(const char* type, const char* weight, const Integer* n, const Integer* nfac, const Integer isf[],
              const Integer lfac[], const Integer ifac[], const Integer* ldf, const double* percnt, const double y[],
              const double wt[], double table[], const Integer* maxt, Integer* ncells, Integer* ndim, Integer idim[],
              Integer icount[], Integer[], double wk[], Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("G11BBF", ifail);
    if (!accepts_sizes(report, *n, *nfac, *ldf)) return;
    // Both ends are excluded, and the negation refuses a NaN as well.
    if (!(*percnt > 0.0 && *percnt < 100.0))
        return report.error(1, " ** On entry, PERCNT is not valid: PERCNT = %13.5e", *percnt);
    if (!is_letter(weight, "uw")) return report.error(1, " ** On entry, WEIGHT is not valid: WEIGHT = %1.1s", weight);
    if (!is_letter(type, "cd")) return report.error(1, " ** On entry, TYPE is not valid: TYPE = %1.1s", type);
    const double* const weights = is_letter(weight, "u") ? nullptr : wt;
    const Classification classes{*n, *nfac, isf, lfac, {ifac, 1, *ldf}};
    Integer cells;
    if (!accepts_table(report, classes, weights, *maxt,
                       " ** On entry, MAXT too small: MAXT = %16ld\n                   minimum value   = %16ld", cells))
        return;
    *ncells = cells;
    // Done before the percentiles, so ncells, ndim and idim are set even if some cells turn out
    // empty.
    store_dimensions(classes, *ndim, idim);
    // wk is passed below both as plain values and as WeightedValue pairs over the same memory, so
    // only one view can be in use at a time. With weights, n pairs cover 2 * n doubles: 10
    // observations need 20. A larger WeightedValue would run past that, which this stops at
    // compile time.
    static_assert(sizeof(WeightedValue) == 2 * sizeof(double));
    if (!tabulate_percentiles(classes, *percnt, is_letter(type, "c"), y, weights,
                              {wk, reinterpret_cast<WeightedValue*>(wk)}, cells, table, icount))
        return report.error(3, " ** Some cells of the table are empty");
    report.success();
}
