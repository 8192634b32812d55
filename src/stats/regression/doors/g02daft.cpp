// g02daf_f: multiple linear regression for column-major matrices.
#include "frame/ifail.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/linear_model.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

void g02daf_f(const char* mean, const char* weight, Integer n, const double x[], Integer ldx, Integer m,
              const Integer isx[], Integer ip, const double y[], const double wt[], double* rss, Integer* df,
              double b[], double se[], double cov[], double res[], double h[], double q[], Integer ldq, Boolean* svd,
              Integer* rank, double p[], double tol, double work[], Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("G02DAF", ifail);
    if (n < 2) return report.error(1, " ** On entry N .lt. 2 : N = %16ld", n);
    if (m < 1) return report.error(1, " ** On entry M .lt. 1 : M = %16ld", m);
    if (ip < 1) return report.error(1, " ** On entry IP .lt. 1 : IP = %16ld", ip);
    if (ip > n) return report.error(1, " ** On entry IP .gt. N : IP = %16ld N = %16ld", ip, n);
    if (ldx < n) return report.error(1, " ** On entry LDX .lt. N : LDX = %16ld N = %16ld", ldx, n);
    if (ldq < n) return report.error(1, " ** On entry LDQ .lt. N : LDQ = %16ld N = %16ld", ldq, n);
    if (!(tol >= 0.0)) return report.error(1, " ** On entry TOL .lt. 0.0: TOL = %12.5e", tol);
    if (mean_letter(mean) == Xel_NoOption)
        return report.error(2, " ** On entry MEAN is not a valid character : MEAN is %1.1s", mean);
    if (!is_letter(weight, "uw"))
        return report.error(2, " ** On entry WEIGHT is not a valid character : WEIGHT is %1.1s", weight);
    const double* const weights = is_letter(weight, "w") ? wt : nullptr;
    if (const Integer bad = first_negative(n, weights); bad < n)
        return report.error(3, " ** On entry element %16ld of WT .lt. 0", bad + 1);
    if (const Integer bad = first_negative(m, isx); bad < m)
        return report.error(4, " ** On entry element %16ld of ISX .lt. 0", bad + 1);
    const Design design{{n, m, {x, 1, ldx}, weights, isx}, mean_letter(mean) == Xel_MeanInclude};
    if (ip != design.parameters())
        return report.error(4,
                            " ** On entry value of IP incompatible with number of non-zero values of ISX :\n"
                            "             IP = %16ld",
                            ip);

    double degrees = 0.0;
    const LinearModel model = stored_model(n, ip, {q, 1, ldq}, p, work, b, se, cov);
    const LinearFit fit = fit_linear_model(design, y, tol, model, {rss, &degrees, res, h});
    *df = static_cast<Integer>(degrees);
    *svd = fit.decomposed;
    *rank = fit.rank;
    switch (fit.code) {
        case XE_NOERROR:
            return report.success();
        case XE_ZERO_DOF_RESID:
            return report.error(5, " ** Degrees of freedom for error equal 0");
        case XE_SVD_NOT_CONV:
            return report.error(6, " ** SVD solution failed to converge");
        default:
            return report.error(7);
    }
}
