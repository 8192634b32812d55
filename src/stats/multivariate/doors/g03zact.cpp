// g03zac: standardised variables.
#include <algorithm>

#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// The selected variables, column by column. Returns m; or the first variable with a scale that isn't positive, and then
// nothing is done.
Integer standardise_columns(Integer n, Integer m, const xel::MatrixView<const double>& x, const Integer isx[],
                            const double s[], const double loc[], const xel::MatrixView<double>& z)
{
    // All scales are checked before the first write, so a failure leaves z untouched. The negated
    // test refuses NaN too. Variables that aren't selected may have any scale.
    for (Integer j = 0; j < m; ++j)
        if (isx[j] != 0 && !(s[j] > 0.0)) return j;
    // z holds the selected variables without gaps: isx = {1, 0, 1} sends variables 0 and 2 to
    // columns 0 and 1.
    Integer column = 0;
    for (Integer j = 0; j < m; ++j) {
        if (isx[j] == 0) continue;
        const double factor = 1.0 / s[j];
        for (Integer i = 0; i < n; ++i) z(i, column) = (x(i, j) - loc[j]) * factor;
        ++column;
    }
    // No variable has index m, so the callers can tell success from a bad scale by comparing with
    // it.
    return m;
}

// Any value but 0 selects, negative ones included. standardise_columns uses the same test, and the
// two must agree, or it would write more columns than nvar allows for.
Integer count_selected(Integer m, const Integer isx[]) { return static_cast<Integer>(m - std::count(isx, isx + m, 0)); }

void standardise(const xel::Report& report, Integer n, Integer m, const double x[], Integer tdx, Integer nvar,
                 const Integer isx[], const double s[], const double loc[], double z[], Integer tdz)
{
    if (!report.at_least("n", n, 1) || !report.at_least("nvar", nvar, 1) || !report.spans("m", m, "nvar", nvar) ||
        !report.spans("tdx", tdx, "m", m) || !report.spans("tdz", tdz, "nvar", nvar))
        return;
    // Must come before the work: z has been checked to hold nvar columns, and standardise_columns
    // fills as many as isx selects, without knowing nvar.
    if (!variables_match(report, "nvar", nvar, "", "isx", count_selected(m, isx))) return;
    const Integer j = standardise_columns(n, m, {x, tdx}, isx, s, loc, {z, tdz});
    // j counts from 0 and is the first selected variable whose scale was refused.
    if (j < m)
        return report.error<XE_INTARR_REALARR>("isx", j, isx[j], "s", j, s[j],
                                               "if isx[j-1] != 0 then s[j-1] > 0.0, j=1,2,...,m");
    report.success();
}

}  // namespace

void g03zac(Integer n, Integer m, const double x[], Integer tdx, Integer nvar, const Integer isx[], const double s[],
            const double loc[], double z[], Integer tdz, XelError* fail)
{
    standardise(xel::Report("g03zac", fail), n, m, x, tdx, nvar, isx, s, loc, z, tdz);
}

// Takes matrices stored by rows, as g03zac does: ldx is checked against m and ldz against nvar.
// Only the way of reporting differs.
void g03zaf(Integer n, Integer m, const double x[], Integer ldx, Integer nvar, const Integer isx[], const double s[],
            const double loc[], double z[], Integer ldz, Integer* ifail)
{
    const WorkerResult outcome("g03zaf");
    standardise(outcome.report(), n, m, x, ldx, nvar, isx, s, loc, z, ldz);
    *ifail = outcome.number({{XE_VAR_INCL_INDICATED}, {XE_INTARR_REALARR}});
}

// g03zaf for column-major matrices.
void g03zaf_f(const Integer* n, const Integer* m, const double x[], const Integer* ldx, const Integer* nvar,
              const Integer isx[], const double s[], const double loc[], double z[], const Integer* ldz, Integer* ifail)
{
    // The error numbers are given directly here: 1 for sizes, 2 for a wrong number of selected
    // variables and 3 for a scale. The scalar arguments come as pointers and are read without a
    // test for null.
    const xel::IfailReport report("G03ZAF", ifail);
    if (*n < 1) return report.error(1, " ** On entry, N.lt.1: N = %16ld", *n);
    if (*nvar < 1) return report.error(1, " ** On entry, NVAR.lt.1: NVAR = %16ld", *nvar);
    if (*m < *nvar) return report.error(1, " ** On entry, M.lt.NVAR: M = %16ld NVAR = %16ld", *m, *nvar);
    // Columns are contiguous here, so both leading dimensions must cover the n observations, not
    // the number of variables as in g03zaf.
    if (*ldx < *n) return report.error(1, " ** On entry, LDX.lt.N : LDX = %16ld N = %16ld", *ldx, *n);
    if (*ldz < *n) return report.error(1, " ** On entry, LDZ.lt.N : LDZ = %16ld N = %16ld", *ldz, *n);
    // This keeps the columns written to z down to nvar, so it has to precede the work.
    if (const Integer selected = count_selected(*m, isx); selected != *nvar)
        return report.error(
            2, " ** On entry, %16ld values of ISX.gt.0,\n             rather than NVAR values: NVAR =%16ld", selected,
            *nvar);
    // The views step by 1 from one observation to the next and by the leading dimension from one
    // variable to the next: with ldx = 10, x(2, 3) is x[32]. The same loop thus serves both
    // storage orders.
    const Integer j = standardise_columns(*n, *m, {x, 1, *ldx}, isx, s, loc, {z, 1, *ldz});
    // The message counts elements from 1, hence j + 1.
    if (j < *m) return report.error(3, " ** On entry, element %16ld of S.le.0.0", j + 1);
    report.success();
}
