// g04dbf_f, g04eaf_f: intervals for differences of means, and dummy variables, for column-major matrices.
#include "frame/ifail.hpp"
#include "frame/ordinal_suffix.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/dummy_variables.hpp"
#include "stats/regression/mean_differences.hpp"
#include "xel/internal/g04.h"

using namespace xel::stats;

// Serves callers that store matrices by columns and choose options by letter: intervals for
// differences of means, then dummy variables for a factor. The letter is turned into the option
// that the C interface uses, and the shared routines do the numerical work. The two shorter
// functions at the end fill dummy variables directly, without checks or an ifail.
void g04dbf_f(const char* type, Integer nt, const double tmean[], double rdf, const double c[], Integer ldc,
              double clevel, double cil[], double ciu[], Integer isig[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G04DBF", ifail);
    if (nt < 2) return report.error(1, " ** On entry, NT .lt. 2: NT = %16ld", nt);
    if (ldc < nt) return report.error(1, " ** On entry, LDC .lt. NT: LDC = %16ld NT = %16ld", ldc, nt);
    if (!(rdf >= 1.0)) return report.error(1, " ** On entry, RDF .lt. 1.0: RDF = %13.5e", rdf);
    if (!(clevel > 0.0 && clevel < 1.0))
        return report.error(1, " ** On entry, CLEVEL .le. 0.0 or .ge. 1.0: CLEVEL = %13.5e", clevel);
    // The letters follow the order in which g04dbc lists its methods, from Tukey to Scheffe, so
    // the string should not be rearranged.
    const Integer method = option_of_letter(type, "tbdls", Xel_TukeyInterval);
    if (method == Xel_NoOption) return report.error(1, " ** On entry, TYPE is not valid: TYPE = %1.1s", type);
    // Rows are 1 apart and columns ldc apart: with ldc = 5, errors(2, 1) is c[7].
    const xel::MatrixView<const double> errors{c, 1, ldc};
    for (Integer i = 1; i < nt; ++i)
        for (Integer j = 0; j < i; ++j)
            if (!(errors(i, j) > 0.0))
                return report.error(2, " ** On entry, C(i,j) .le. 0.0: i = %16ld, j = %16ld", i + 1, j + 1);

    const double factor = interval_factor(method, nt, rdf, clevel);
    if (factor != factor) return report.error(3, " ** Failure in computation of studentized range statistic");
    find_intervals(nt, tmean, errors, factor, cil, ciu, isig);
    report.success();
}

// Builds a small table with a row for each level, then gives each observation the row of its
// level. Since x is filled last, a refusal leaves it unchanged, but rep is passed straight to
// find_level_rows and may have been written by then.
void g04eaf_f(const char* type, Integer n, Integer levels, const Integer ifact[], double x[], Integer ldx,
              const double v[], double rep[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G04EAF", ifail);
    if (levels < 2) return report.error(1, " ** On entry, LEVELS .lt. 2: LEVELS = %16ld", levels);
    if (n < levels) return report.error(1, " ** On entry, N .lt. LEVELS: N = %16ld LEVELS = %16ld", n, levels);
    if (ldx < n) return report.error(1, " ** On entry, LDX .lt. N: LDX = %16ld N = %16ld", ldx, n);
    const Integer option = option_of_letter(type, "phflc", Xel_Poly);
    if (option == Xel_NoOption) return report.error(1, " ** On entry, TYPE is not valid: TYPE = %1.1s", type);
    // With a column for every level the columns number levels; the other types need one fewer.
    const std::ptrdiff_t columns = option == Xel_AllLevels ? levels : levels - 1;
    const xel::Workspace<double> rows(levels, columns);
    if (!rows) return report.error(4);

    const xel::MatrixView<double> row{rows, columns};
    Integer bad;
    switch (find_level_rows(option, n, levels, ifact, v, rep, row, bad)) {
        case DummyOutcome::complete:
            break;
        case DummyOutcome::values_repeated:
            return report.error(2, " ** On entry, not all values of V are distinct");
        case DummyOutcome::no_level:
            // Here bad is an index from 0 and is raised by 1 for the message, while for a
            // vanishing polynomial it is already the number to print.
            return report.error(2, " ** On entry, element %16ld of IFACT is not valid", bad + 1);
        case DummyOutcome::level_absent:
            return report.error(2, " ** On entry, not all levels are present in IFACT");
        case DummyOutcome::polynomial_vanishes:
            return report.error(3, " ** The %16ld%3.3s polynomial has all elements zero", bad,
                                xel::ordinal_suffix(bad));
    }
    // Levels count from 1 and rows of the table from 0. With ldx = 10, observation 3 in column 1
    // goes to x[13].
    for (std::ptrdiff_t c = 0; c < columns; ++c)
        for (std::ptrdiff_t i = 0; i < n; ++i) x[c * ldx + i] = row(ifact[i] - 1, c);
    report.success();
}

// Computes each dummy variable on its own without a table. If all is set, first has no effect. The
// levels in ifact have to lie between 1 and levels, as nothing here tests them.
void g04eax_f(Integer n, const Integer ifact[], Integer levels, Boolean all, Boolean first, double x[], Integer ldx)
{
    const Xel_DummyType type = all ? Xel_AllLevels : first ? Xel_FirstLevel : Xel_LastLevel;
    const std::ptrdiff_t columns = all ? levels : levels - 1;
    for (std::ptrdiff_t c = 0; c < columns; ++c)
        for (std::ptrdiff_t i = 0; i < n; ++i)
            x[c * ldx + i] = dummy_variable(type, ifact[i] - 1, static_cast<Integer>(c), 0.0);
}

// Fills Helmert dummy variables and overwrites rep with the weights they need. A second call
// therefore cannot reuse the same rep without restoring it.
void g04eay_f(Integer n, const Integer ifact[], Integer levels, double rep[], double x[], Integer ldx)
{
    HelmertWeights weights;
    // The first value is fed in to start the weights, and what comes back is dropped, so rep[0]
    // keeps its value. The rest must follow in order of level, because one object supplies them in
    // turn.
    weights.next(rep[0]);
    for (Integer t = 1; t < levels; ++t) rep[t] = weights.next(rep[t]);
    for (std::ptrdiff_t c = 0; c < levels - 1; ++c)
        for (std::ptrdiff_t i = 0; i < n; ++i)
            x[c * ldx + i] = dummy_variable(Xel_Helmert, ifact[i] - 1, static_cast<Integer>(c), rep[ifact[i] - 1]);
}
