// g04eac: dummy variables for the levels of a factor.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/dummy_variables.hpp"
#include "xel/g04.h"

using namespace xel::stats;

// Makes the dummy variables of a factor for a matrix stored by rows. find_level_rows works out one
// row for each level and counts the observations, and the rows are then copied out by observation.
// Both results are first held in work arrays, so x and reps change only once the levels have been
// accepted.
void g04eac(Xel_DummyType type, Integer n, Integer levels, const Integer factor[], double x[], Integer tdx,
            const double v[], double reps[], XelError* fail)
{
    const xel::Report report("g04eac", fail);
    if (!report.at_least("levels", levels, 2)) return;
    if (n < levels) return report.error<XE_2_INT_ARG_LT>("n", n, "levels", levels, "n", "levels");
    if (!report.one_of("type", type, {Xel_Poly, Xel_Helmert, Xel_FirstLevel, Xel_LastLevel, Xel_AllLevels})) return;
    const bool all = type == Xel_AllLevels;
    const std::ptrdiff_t columns = all ? levels : levels - 1;
    // The name of the limit changes with its value, so the message tells the caller which bound
    // applied.
    if (!report.spans("tdx", tdx, all ? "levels" : "levels-1", columns)) return;
    // A row for each level, which the observations then copy.
    double *rows, *counts;
    const xel::WorkArrays memory(xel::array(rows, levels, columns), xel::array(counts, levels));
    if (!memory) return report.out_of_memory();
    const xel::MatrixView<double> row{rows, columns};

    Integer bad = 0;
    switch (find_level_rows(type, n, levels, factor, v, counts, row, bad)) {
        case DummyOutcome::complete:
            break;
        case DummyOutcome::values_repeated:
            return report.error<XE_ARRAY_CONS>("v", "all values of v must be distinct");
        case DummyOutcome::no_level:
            // The index bad counts from 0 and is used to fetch the offending level for the
            // message.
            return report.error<XE_INT_ARRAY_CONS>("factor", bad, factor[bad], "1 <= ", "factor", bad, " <= levels");
        case DummyOutcome::level_absent:
            return report.error<XE_G04EA_LEVELS>("factor");
        case DummyOutcome::polynomial_vanishes:
            return report.error<XE_G04EA_ORTHO_POLY>();
    }
    std::copy_n(counts, levels, reps);
    // A row of the table is contiguous and can be copied whole. With levels = 3, type Xel_Helmert
    // and tdx = 4, observation 2 fills x[8] and x[9], and the other two places in its row are left
    // alone.
    for (std::ptrdiff_t i = 0; i < n; ++i) std::copy_n(&row(factor[i] - 1, 0), columns, x + i * tdx);
    report.success();
}
