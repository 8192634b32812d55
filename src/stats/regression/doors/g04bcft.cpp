// g04bcf_f: the analysis of variance of a design in rows and columns, with column-major results.
#include <algorithm>

#include "frame/ifail.hpp"
#include "frame/ordinal_suffix.hpp"
#include "linalg/kernels/copies.hpp"
#include "stats/regression/designed_experiment.hpp"
#include "xel/internal/g04.h"

using namespace xel::stats;

// Runs the same analysis as g04bcc for a caller whose matrices are stored by columns, and reports
// through ifail with a printed message. The arguments are tested one at a time, so the first bad
// one decides the message. After that the blockings are built, analyse_design fills the caller's
// arrays, c is turned round in place, and the outcome is matched to a number from 2 to 8 or to
// success.
void g04bcf_f(Integer nrep, Integer nrow, Integer ncol, const double y[], Integer nt, const Integer it[], double* gmean,
              double tmean[], double table[], Integer ldt, double c[], Integer ldc, Integer irep[], double rpmean[],
              double rmean[], double cmean[], double r[], double ef[], double tol, Integer irdf, double[],
              Integer* ifail)
{
    const xel::IfailReport report("G04BCF", ifail);
    if (nrep < 1) return report.error(1, " ** On entry, NREP .lt. 1: NREP = %16ld", nrep);
    if (nrow < 2) return report.error(1, " ** On entry, NROW .lt. 2: NROW = %16ld", nrow);
    if (ncol < 2) return report.error(1, " ** On entry, NCOL .lt. 2: NCOL = %16ld", ncol);
    if (nt < 1) return report.error(1, " ** On entry, NT .lt. 1: NT = %16ld", nt);
    if (ldt < 6) return report.error(1, " ** On entry, LDT .lt. 6: LDT = %16ld", ldt);
    if (ldc < nt) return report.error(1, " ** On entry, LDC .lt. NT: LDC = %16ld NT = %16ld", ldc, nt);
    // Written as a negated comparison so that a NaN is refused too; tol < 0.0 would let it pass.
    if (!(tol >= 0.0)) return report.error(1, " ** On entry, TOL .lt. 0.0: TOL = %13.5e", tol);
    if (irdf < 0) return report.error(1, " ** On entry, IRDF .lt. 0: IRDF = %16ld", irdf);
    std::ptrdiff_t plots, n;
    // Overflow of the number of plots gives the same ifail, 8, as running out of memory in the
    // analysis.
    if (__builtin_mul_overflow(nrow, ncol, &plots) || __builtin_mul_overflow(plots, nrep, &n)) return report.error(8);
    // Treatments count from 1, and so does the element named in the message: a bad it[4] is
    // reported as element 5.
    for (std::ptrdiff_t i = 0; i < n && nt > 1; ++i)
        if (it[i] < 1 || it[i] > nt) return report.error(2, " ** On entry, element %16ld of IT is invalid", i + 1);

    const auto blockings = rows_and_columns(nrep, nrow, ncol, rpmean, rmean, cmean);
    const Integer rows[] = {0, 2, 1};
    // The view of table steps by 1 between rows and by ldt between columns, which is why ldt must
    // be at least 6. The matrix c is handed over by rows with stride ldc.
    const DesignOutcome outcome = analyse_design({n, y, nt, it, blockings, rows, tol == 0.0 ? 1e-5 : tol, false, irdf},
                                                 {gmean, tmean, {table, 1, ldt}, 3, {c, ldc}, irep, r, ef});
    // The analysis leaves c by rows, while this caller reads it by columns. The transpose comes
    // before the switch, so it is done whatever the outcome.
    xel::transpose<double>(nt, {c, ldc});
    switch (outcome) {
        case DesignOutcome::complete:
            return report.success();
        case DesignOutcome::treatment_absent: {
            // The first zero count in irep marks the absent treatment, so irep must be left as the
            // analysis filled it. Counts of 4, 0, 4 give position 1, hence treatment 2.
            const auto absent = static_cast<Integer>(std::find(irep, irep + nt, 0) - irep) + 1;
            return report.error(2, " ** On entry, the %16ld%3.3s treatment is not present", absent,
                                xel::ordinal_suffix(absent));
        }
        case DesignOutcome::constant:
            return report.error(3, " ** On entry, the elements in Y are constant");
        case DesignOutcome::no_standard_error:
            return report.error(4, " ** A computed standard error is zero");
        case DesignOutcome::no_eigenvalues:
            return report.error(4, " ** The computation of the eigenvalues has failed to converge");
        case DesignOutcome::confounded:
            return report.error(5, " ** The treatments are totally confounded with blocks");
        case DesignOutcome::no_residual:
            // One outcome covers two causes. Element 4 of table is the fifth row of its first
            // column, the residual degrees of freedom: if positive, the mean square must be what
            // is zero.
            return report.error(6, table[4] > 0.0 ? " ** The residual mean square is zero"
                                                  : " ** The residual degrees of freedom is 0");
        case DesignOutcome::disconnected:
            return report.error(7, " ** The design is disconnected");
        case DesignOutcome::out_of_memory:
            return report.error(8);
    }
}
