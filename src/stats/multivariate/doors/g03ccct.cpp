// g03ccc: coefficients that turn standardised variables into factor scores.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Reports the first element that isn't above the bound.
bool all_above(const xel::Report& report, const char* name, Integer n, const double x[], double bound)
{
    // The comparison is negated so that a NaN, which fails every ordering test, is stopped too.
    // When all elements pass, the search ends at n, and otherwise i is the zero-based position
    // that goes into the report.
    const auto i = std::find_if(x, x + n, [=](double value) { return !(value > bound); }) - x;
    if (i < n) report.error<XE_REAL_ARRAY_INPUT>(name, i, x[i], name, i, ">", bound);
    return i == n;
}

// Works in one pass after the checks: each loading is divided by e[j], or by e[j] - 1 for
// Xel_FacScoreBart, and then by psi[i]. A loading of 0.6 with e = 3 and psi = 0.5 gives 0.6 / 3 /
// 0.5 = 0.4 by the first method and 0.6 / 2 / 0.5 = 0.6 by the second.
void find_score_coefficients(const xel::Report& report, Xel_FactorScoreMethod method, Xel_FactorRotate rotate,
                             Integer nvar, Integer nfac, const double fl[], Integer tdfl, const double psi[],
                             const double e[], const double r[], Integer tdr, double fs[], Integer tdfs)
{
    if (!report.at_least("nfac", nfac, 1) || !report.spans("nvar", nvar, "nfac", nfac) ||
        !report.spans("tdfl", tdfl, "nfac", nfac) || !report.spans("tdfs", tdfs, "nfac", nfac) ||
        !report.one_of("method", method, {Xel_FacScoreRegsn, Xel_FacScoreBart}) ||
        !report.one_of("rotate", rotate, {Xel_FacRotate, Xel_FacNoRotate}))
        return;
    const bool rotated = rotate == Xel_FacRotate;
    // The rotation matrix is read only when rotating, so callers without one may pass any tdr.
    if (rotated && tdr < nfac)
        return report.error<XE_2_INT_ARG_ENUM_CONS>("tdr", tdr, "nfac", nfac, "rotate", "Xel_FacRotate", "tdr >= nfac",
                                                    "rotate = Xel_FacRotate");
    // The bound of 1 on e holds for both methods and keeps the divisor e[j] - 1 positive; the
    // bound of 0 on psi does the same for the second division.
    if (!all_above(report, "e", nfac, e, 1.0) || !all_above(report, "psi", nvar, psi, 0.0)) return;
    // The product below can't write over its own input, so rotation needs a separate buffer of
    // nvar by nfac. Without rotation no rows are asked for.
    const xel::Workspace<double> plain(rotated ? nvar : 0, nfac);
    if (!plain) return report.out_of_memory();

    const xel::MatrixView<const double> loadings{fl, tdfl};
    // Without rotation this view lies on fs itself, and the loop writes the final answer there.
    const xel::MatrixView<double> scores{fs, tdfs},
        coefficients = rotated ? xel::MatrixView<double>{plain, nfac} : scores;
    const double shift = method == Xel_FacScoreBart ? 1.0 : 0.0;
    for (Integer i = 0; i < nvar; ++i)
        for (Integer j = 0; j < nfac; ++j) coefficients(i, j) = loadings(i, j) / (e[j] - shift) / psi[i];
    // Multiplies on the right by the nfac by nfac matrix r. The factor 0.0 for the target means
    // that what fs held before doesn't count.
    if (rotated)
        xel::general_matrix_product<double>(NoTranspose, NoTranspose, nvar, nfac, nfac, 1.0, coefficients, {r, tdr},
                                            0.0, scores);
    report.success();
}

}  // namespace

void g03ccc(Xel_FactorScoreMethod method, Xel_FactorRotate rotate, Integer nvar, Integer nfac, const double fl[],
            Integer tdfl, const double psi[], const double e[], const double r[], Integer tdr, double fs[],
            Integer tdfs, XelError* fail)
{
    find_score_coefficients(xel::Report("g03ccc", fail), method, rotate, nvar, nfac, fl, tdfl, psi, e, r, tdr, fs,
                            tdfs);
}

void g03ccf(const char* method, const char* rotate, Integer nvar, Integer nfac, const double fl[], Integer tdfl,
            const double psi[], const double e[], const double r[], Integer tdr, double fs[], Integer tdfs,
            double /*work*/[], Integer* result)
{
    const WorkerResult outcome("g03ccf");
    find_score_coefficients(outcome.report(), option_of_letter(method, "rb", Xel_FacScoreRegsn),
                            option_of_letter(rotate, "ru", Xel_FacRotate), nvar, nfac, fl, tdfl, psi, e, r, tdr, fs,
                            tdfs);
    *result = outcome.number({{XE_REAL_ARRAY_INPUT}});
}
