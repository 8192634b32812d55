// g11bbc: a table of percentiles of classified observations.
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/classified_table.hpp"
#include "xel/g11.h"

using namespace xel::stats;

// Checks the arguments, sizes the table and leaves the percentiles to tabulate_percentiles. Unlike
// g11bac it has no option for weights: a null wt is what makes the table unweighted.
void g11bbc(Xel_TabulateVar type, Integer n, Integer nfac, const Integer sf[], const Integer lfac[],
            const Integer factor[], Integer tdf, double percnt, const double y[], const double wt[], double table[],
            Integer maxt, Integer* ncells, Integer* ndim, Integer idim[], Integer icount[], XelError* fail)
{
    const xel::Report report("g11bbc", fail);
    if (!report.at_least("n", n, 2) || !report.at_least("nfac", nfac, 1) || !report.spans("tdf", tdf, "nfac", nfac))
        return;
    // Written as a negation to refuse a NaN along with values outside the open range.
    if (!(percnt > 0.0 && percnt < 100.0)) return report.error<XE_REAL>("percnt", percnt, "0.0 < percnt < 100.0");
    if (!report.one_of("type", type, {Xel_TabulateVarDiscr, Xel_TabulateVarCont})) return;
    if (const Integer i = first_negative(n, wt); i < n)
        return report.error<XE_REAL_ARRAY_CONS>("wt", i, wt[i], "wt[i] >= 0, for i = 0,1,..n-1");
    const Classification classes{n, nfac, sf, lfac, {factor, tdf}};
    if (!accepts_classes(report, classes, "if sf[i] > 0, lfac[i] >= 2 for i=0,1,...,nfac")) return;
    double* values;
    WeightedValue* weighted;
    // Just one of the two arrays gets n elements. Unweighted values need no room for a weight
    // beside them, so wt decides which.
    const xel::WorkArrays memory(xel::array(values, wt == nullptr ? n : 0),
                                 xel::array(weighted, wt == nullptr ? 0 : n));
    if (!memory) return report.out_of_memory();
    const std::ptrdiff_t cells = count_cells(classes);
    // Must precede the cast to Integer, which then can't overflow because cells is at most maxt.
    if (cells > maxt) return report.error<XE_MAXT>();
    *ncells = static_cast<Integer>(cells);
    store_dimensions(classes, *ndim, idim);

    // Empty cells are reported only after the call, when ncells, ndim and idim have been stored.
    if (!tabulate_percentiles(classes, percnt, type == Xel_TabulateVarCont, y, wt, {values, weighted}, *ncells, table,
                              icount))
        return report.error<XE_CELL_EMPTY>();
    report.success();
}
