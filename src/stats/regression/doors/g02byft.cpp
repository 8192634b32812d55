// g02byf_f: partial correlations of a column-major matrix.
#include "frame/ifail.hpp"
#include "stats/regression/partial_correlation.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

void g02byf_f(const Integer* m, const Integer* ny, const Integer* nx, const Integer isz[], const double r[],
              const Integer* ldr, double p[], const Integer* ldp, double wk[], Integer* ifail)
{
    const xel::IfailReport report("G02BYF", ifail);
    if (*m < 3) return report.error(1, " ** On entry, M .le. 2 : M = %16ld", *m);
    if (*ny < 2) return report.error(1, " ** On entry, NY .le. 1 : NY = %16ld", *ny);
    if (*nx < 1) return report.error(1, " ** On entry, NX .lt. 1 : NX = %16ld", *nx);
    if (std::ptrdiff_t{*ny} + *nx > *m)
        return report.error(1,
                            " ** On entry, NY + NX .gt. M :\n"
                            "              NY = %16ld  NX = %16ld M = %16ld",
                            *ny, *nx, *m);
    if (*ldr < *m) return report.error(1, " ** On entry, LDR .lt. M : LDR = %16ld  M = %16ld", *ldr, *m);
    if (*ldp < *ny) return report.error(1, " ** On entry, LDP .lt. NY : LDP = %16ld  NY = %16ld", *ldp, *ny);
    const Roles roles{*m, isz};
    if (const Integer count = roles.count(explained); count != *ny)
        return report.error(2,
                            " ** On entry, there are %16ld elements of ISZ.lt.0\n"
                            "              rather than NY: NY = %16ld",
                            count, *ny);
    if (const Integer count = roles.count(given); count != *nx)
        return report.error(2,
                            " ** On entry, there are %16ld elements of ISZ.gt.0\n"
                            "              rather than NX: NX = %16ld",
                            count, *nx);

    const PartialOutcome outcome = correlate_partially(roles, {r, 1, *ldr}, {p, 1, *ldp}, wk);
    if (outcome.singular)
        return report.error(3, " ** On entry, the correlation matrix of the independent variables is singular");
    if (outcome.no_variance && outcome.beyond_one)
        return report.error(4,
                            " ** A diagonal element of the partial covariance matrix is zero\n"
                            " and an element of the partial correlation matrix is greater than one");
    if (outcome.no_variance) return report.error(4, " ** A diagonal element of the partial covariance matrix is zero");
    if (outcome.beyond_one)
        return report.error(4, " ** An element of the partial correlation matrix is greater than one");
    report.success();
}
