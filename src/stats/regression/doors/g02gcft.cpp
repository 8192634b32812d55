// g02gcf_f: a generalised linear model with Poisson errors for column-major matrices.
#include "frame/ifail.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/generalised_model.hpp"
#include "stats/regression/pass_reports.hpp"
#include "stats/regression/rank_of_design.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

// Fits a Poisson model by iteratively reweighted least squares, with matrices stored by columns
// and errors told through ifail. After the checks come starting values, the passes and the final
// statistics. The columns of v serve both as working arrays of the fit and as its results. A fit
// that did not converge or whose rank changed still gets its statistics before the error is
// raised.
void g02gcf_f(const char* link, const char* mean, const char* offset, const char* weight, Integer n, const double x[],
              Integer ldx, Integer m, const Integer isx[], Integer ip, const double y[], const double wt[], double a,
              double* dev, Integer* idf, double b[], Integer* irank, double se[], double cov[], double v[], Integer ldv,
              double tol, Integer maxit, Integer iprint, double eps, double wk[], Integer* ifail)
{
    const xel::IfailReport report("G02GCF", ifail);
    // All these refusals share code 1. As the lambda returns void, a check and its exit fit in one
    // return statement.
    const auto refuse = [&](const char* format, auto... values) { report.error(1, format, values...); };
    if (n < 2) return refuse(" ** On entry, N.lt.2 : N = %16ld", n);
    if (m < 1) return refuse(" ** On entry, M.lt.1 : M = %16ld", m);
    if (ip < 1) return refuse(" ** On entry, IP.lt.1 : IP = %16ld", ip);
    if (ldx < n) return refuse(" ** On entry, LDX.lt.N : LDX = %16ld N = %16ld", ldx, n);
    if (ldv < n) return refuse(" ** On entry, LDV.lt.N : LDV = %16ld N = %16ld", ldv, n);
    if (!is_letter(link, "eilsr")) return refuse(" ** On entry, LINK is not valid : LINK = %1.1s", link);
    // A power of 0 turns every mean into 1, so the link could not be inverted.
    if (is_letter(link, "e") && a == 0.0) return refuse(" ** On entry, A = 0.0 and LINK = E");
    if (mean_letter(mean) == Xel_NoOption) return refuse(" ** On entry, MEAN is not valid : MEAN = %1.1s", mean);
    if (!is_letter(weight, "uw")) return refuse(" ** On entry, WEIGHT is not valid : WEIGHT = %1.1s", weight);
    if (!is_letter(offset, "ny")) return refuse(" ** On entry, OFFSET is not valid : OFFSET = %1.1s", offset);
    if (maxit < 0) return refuse(" ** On entry, MAXIT.lt.0 : MAXIT = %16ld", maxit);
    // Negated, as for eps below, so that a NaN is refused.
    if (!(tol >= 0.0)) return refuse(" ** On entry, TOL.lt.0.0 : TOL = %13.5e", tol);
    if (!(eps >= 0.0)) return refuse(" ** On entry, EPS.lt.0.0 : EPS = %13.5e", eps);

    const double* const weights = is_letter(weight, "w") ? wt : nullptr;
    const Design design{{n, m, {x, 1, ldx}, weights, isx}, is_letter(mean, "m")};
    const Responses responses{n, nullptr, weights, design.data.effective_n()};
    if (const Integer i = first_negative(n, weights); i < n)
        return report.error(2, " ** On entry, WT(%16ld).lt.0.0", i + 1);
    if (const Integer j = first_negative(m, isx); j < m) return report.error(3, " ** On entry, ISX(%16ld).lt.0", j + 1);
    // design counts the parameters from isx and mean, and ip must agree, since the arrays are
    // sized by it.
    if (ip != design.parameters())
        return report.error(3,
                            " ** On entry, IP incompatible with number of non-zero values of ISX:\n"
                            "              IP = %16ld",
                            ip);
    // Compared with the observations that count, which can be fewer than n when some weights are
    // 0.
    if (ip > responses.effective_n) return report.error(3, " ** Number of requested x-variables greater than N");
    // A negative or NaN response matters only where the observation takes part, so one without
    // weight may hold anything.
    for (Integer i = 0; i < n; ++i)
        if (!(y[i] >= 0.0) && design.data.takes_part(i))
            return report.error(4, " ** On entry, Y(%16ld).lt.0.0 ", i + 1);

    // Columns count from 1 here: with ldv = 10, column(4) is v + 30. A ptrdiff_t index keeps the
    // product from overflowing a narrower Integer.
    const auto column = [=](std::ptrdiff_t j) { return v + (j - 1) * ldv; };
    // The layout of v: 1 predictors, 2 fitted values, 3 variance factors, 4 row factors, 5 and 6
    // for find_results, 7 offsets, and the factorisation from 8 on.
    double *const eta = column(1), *const fv = column(2), *const row_factors = column(4), *const offsets = column(7);
    // With offset 'y' the caller has already put the offsets into column 7, so v is an input
    // there.
    if (is_letter(offset, "n")) std::fill_n(offsets, n, 0.0);
    // A maxit of 0 stands for 10 passes, and the message of error 7 then shows 10.
    const Integer most_passes = maxit == 0 ? 10 : maxit;
    PoissonErrors errors(responses, {*link, a}, y);
    // Must precede the fit, which starts from the values stored here in fv and eta.
    errors.start(fv, eta);
    // A tol or eps below the machine precision, 0 included, is replaced by a default.
    ReweightedFit fit(design, y, offsets, errors, {b, fv, eta, column(3), row_factors, {column(8), 1, ldv}, wk},
                      {tol < xel::precision ? 10.0 * xel::precision : tol, most_passes,
                       eps < xel::precision ? default_rank_tolerance(n) : eps});
    while (fit.pass())
        if (is_due(fit, iprint)) print_pass_on_unit(fit, ip, b);
    *dev = fit.deviance;
    *irank = fit.rank;
    // After these three outcomes no statistics are worked out; dev and irank are set all the same.
    if (fit.outcome == ReweightedFit::at_boundary) return report.error(5, " ** Fitted value is at the boundary");
    if (fit.outcome == ReweightedFit::no_singular_values) return report.error(6, " ** SVD solution failed to converge");
    if (fit.outcome == ReweightedFit::no_memory) return report.error(10);

    // find_results stores the degrees of freedom as a double, while this entry returns an Integer,
    // hence the detour.
    double df = 0.0;
    const Integer code =
        find_results(design, fit, errors, {fv, row_factors, column(5), column(6), &df, nullptr, se, cov});
    *idf = static_cast<Integer>(df);
    // Takes precedence over the outcomes below: a fit that did not converge and has no degrees of
    // freedom ends with 9, not 7.
    if (code == XE_ZERO_DOF_ERROR) return report.error(9, " ** Degrees of freedom for error are 0");
    if (code != XE_NOERROR) return report.error(10);
    // Raised only now, so that se, cov and the columns of v describe the last pass even when the
    // fit is doubtful.
    if (fit.outcome == ReweightedFit::not_converged)
        return report.error(7, " ** IWLS failed to converge in MAXIT iterations : MAXIT = %16ld", most_passes);
    if (fit.outcome == ReweightedFit::rank_changed)
        return report.error(8, " ** Rank of model has changed during iteration");
    report.success();
}
