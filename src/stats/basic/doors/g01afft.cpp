// g01aff_f: independence in a two-way table.
#include "frame/ifail.hpp"
#include "stats/basic/contingency.hpp"
#include "xel/internal/g01.h"

using xel::stats::ContingencyTable;

// Tests a two-way table by adding it up, merging empty lines and comparing it with expectation, or
// by exact probabilities when the comparison calls for them.
void g01aff_f(Integer ldt, Integer lde, Integer m, Integer n, Integer table[], Integer* mode, double expected[],
              double* chisq, double prob[], Integer* iobs, Integer* ndf, Integer* mused, Integer* nused, Integer* ifail)
{
    const xel::IfailReport report("G01AFF", ifail);
    if (ldt < m || lde < m) return report.error(4);
    if (m <= 2 || n <= 2) return report.error(1);
    // The request to merge has to be read before mode is cleared, because the same variable
    // carries the answer back.
    const bool merging = *mode == 1;
    *mode = 0;
    ContingencyTable counts(table, ldt, m, n);
    if (!counts.add_up()) return report.error(2);
    const bool enough = counts.merge_empty_lines();
    const auto outcome = enough ? counts.compare(merging, expected, lde, *chisq) : ContingencyTable::Outcome::too_small;
    *mused = counts.rows();
    *nused = counts.columns();
    // The merged dimensions are stored before this return, so the caller can see what was left.
    if (outcome == ContingencyTable::Outcome::too_small) return report.error(1);
    if (outcome == ContingencyTable::Outcome::exact_case) {
        // Its positions count from 0, and the caller's from 1.
        const ContingencyTable::Exact exact = counts.exact(prob);
        *mode = exact.most + 1;
        *iobs = exact.observed + 1;
        *chisq = 0.0;
    }
    *ndf = (*mused - 1) * (*nused - 1);
    report.success();
}
