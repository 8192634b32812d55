// g03aac: principal components of a data matrix.
#include "frame/report.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/principal_components.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Both doors below end here. The checks go from sizes to strides, options, selection and weights,
// and the values of x come last, since each check relies on the ones before it. Each failure is
// reported and ends the call, so find_components starts only on input that has passed them all.
void analyse_components(const xel::Report& report, Xel_PcaMatrix pcmatrix, Xel_PcaScores scores, Integer n, Integer m,
                        const double x[], Integer tdx, const Integer isx[], double s[], const double wt[], Integer nvar,
                        double e[], Integer tde, double p[], Integer tdp, double v[], Integer tdv)
{
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, 2) || !report.at_least("nvar", nvar, 1)) return;
    if (nvar > m) return report.error<XE_2_INT_ARG_GT>("nvar", nvar, "m", m, "nvar", "m");
    // Equality is refused too: 5 observations carry at most 4 variables.
    if (nvar >= n) return report.error<XE_2_INT_ARG_GE>("nvar", nvar, "n", n, "nvar", "n");
    if (!report.spans("tdx", tdx, "m", m) || !report.spans("tdv", tdv, "nvar", nvar) ||
        !report.spans("tdp", tdp, "nvar", nvar) || !report.at_least("tde", tde, 6) ||
        !report.one_of("pcmatrix", pcmatrix,
                       {Xel_MatCorrelation, Xel_MatStandardised, Xel_MatSumSq, Xel_MatVarCovar}) ||
        !report.one_of("scores", scores, {Xel_ScoresStand, Xel_ScoresNotStand, Xel_ScoresUnitVar, Xel_ScoresEigenval}))
        return;
    const Observations data{n, m, {x, tdx}, wt, isx};
    if (!variables_match(report, "nvar", nvar, "", "isx", data.variables()) || !no_negative_weight(report, n, wt))
        return;
    const double total = sum_of_weights(data);
    // The weights take the place of n: 3 variables need a sum of at least 4. The test is negated
    // so that a sum that is not a number is refused as well.
    if (!(total - 1.0 >= nvar)) return report.error<XE_OBSERV_LT_VAR>(total, "", "nvar", nvar, "nvar");
    // Here s is an input, the divisor of each column, so it must be above 0 wherever a variable is
    // selected. Elements for variables left out are not looked at.
    if (pcmatrix == Xel_MatStandardised)
        for (Integer j = 0; j < m; ++j)
            if (data.has_variable(j) && !(s[j] > 0.0))
                return report.error<XE_VAR_INCL_STANDARD>("s", j, s[j], "isx", j, isx[j]);
    if (!data_usable(report, "x", data)) return;

    report.conclude(find_components(data, total, {pcmatrix, scores, s, {e, tde}, {p, tdp}, {v, tdv}}));
}

}  // namespace

void g03aac(Xel_PcaMatrix pcmatrix, Xel_PcaScores scores, Integer n, Integer m, const double x[], Integer tdx,
            const Integer isx[], double s[], const double wt[], Integer nvar, double e[], Integer tde, double p[],
            Integer tdp, double v[], Integer tdv, XelError* fail)
{
    analyse_components(xel::Report("g03aac", fail), pcmatrix, scores, n, m, x, tdx, isx, s, wt, nvar, e, tde, p, tdp, v,
                       tdv);
}

void g03aaf(const char* matrix, const char* scores, const char* weight, Integer n, Integer m, const double x[],
            Integer tdx, const Integer isx[], double s[], const double wt[], Integer nvar, double e[], Integer tde,
            double p[], Integer tdp, double v[], Integer tdv, double /*work*/[], Integer* result)
{
    const WorkerResult outcome("g03aaf");
    // A letter that doesn't go with wt ends the call with 1 before any output array is touched.
    if (!weight_letter(weight, wt)) return void(*result = 1);
    analyse_components(outcome.report(), option_of_letter(matrix, "csuv", Xel_MatCorrelation),
                       option_of_letter(scores, "suze", Xel_ScoresStand), n, m, x, tdx, isx, s, wt, nvar, e, tde, p,
                       tdp, v, tdv);
    *result = outcome.number({{XE_NEG_WEIGHT_ELEMENT},
                              {XE_VAR_INCL_INDICATED, XE_OBSERV_LT_VAR},
                              {XE_VAR_INCL_STANDARD},
                              {XE_SVD_NOT_CONV},
                              {XE_ZERO_EIGVALS},
                              {XE_ALLOC_FAIL},
                              {XE_INTERNAL_ERROR}});
}

// Centres the chosen columns of x one at a time and packs them side by side in v. The columns of v
// and the means advance only with a chosen variable, while s keeps the numbering of x: with isx =
// {1, 0, 1}, columns 0 and 2 go to columns 0 and 1 of v, but their scales are s[0] and s[2].
void g03aaz(const char* matrix, const char* weight, Integer n, const double x[], Integer tdx, Integer m,
            const Integer isx[], Integer /*nvar*/, const double wt[], double count, double v[], Integer tdv, double s[],
            double mean[], const double /*sqrtw*/[])
{
    if (!weight_letter(weight, wt)) return;
    // With n the variables marked by a negative isx are taken. Neither branch at the end of the
    // loop then applies, so those columns are centred and not scaled.
    const Integer sign = is_letter(matrix, "n") ? -1 : 1;
    for (Integer j = 0; j < m; ++j) {
        // The difference is the sign of isx[j]: 3 gives 1, -2 gives -1 and 0 gives 0, which never
        // matches, so such a variable is always skipped.
        if ((isx[j] > 0) - (isx[j] < 0) != sign) continue;
        centre({n, 1, {x + j, tdx}, wt}, count, mean++, {v, tdv});
        // The view keeps the column just centred, while v itself steps on to the place of the next
        // chosen variable.
        const xel::Strided<double> values{v++, tdv};
        // For c, s[j] is an output, the length by which the column was divided; for s it is an
        // input, the divisor.
        if (is_letter(matrix, "c")) s[j] = normalise(n, values);
        else if (is_letter(matrix, "s"))
            for (Integer i = 0; i < n; ++i) values[i] /= s[j];
    }
}
