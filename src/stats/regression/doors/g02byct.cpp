// g02byc: partial correlations.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/partial_correlation.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02byc(Integer m, Integer ny, Integer nx, const Integer isz[], const double r[], Integer tdr, double p[],
            Integer tdp, XelError* fail)
{
    const xel::Report report("g02byc", fail);
    if (!report.at_least("m", m, 3) || !report.at_least("ny", ny, 2) || !report.at_least("nx", nx, 1)) return;
    if (std::ptrdiff_t{ny} + nx > m) return report.error<XE_3_INT_ARG_CONS>("ny", ny, "nx", nx, "m", m, "ny + nx <= m");
    if (!report.spans("tdr", tdr, "m", m) || !report.spans("tdp", tdp, "ny", ny)) return;
    const Roles roles{m, isz};
    if (const Integer count = roles.count(explained); count != ny) return report.error<XE_BAD_NY_SET>(ny, count);
    if (roles.count(given) != nx) return report.error<XE_BAD_NX_SET>(nx);
    const xel::Workspace<double> work(nx, std::ptrdiff_t{ny} + nx);
    if (!work) return report.out_of_memory();

    const PartialOutcome outcome = correlate_partially(roles, {r, tdr}, {p, tdp}, work);
    if (outcome.singular) report.error<XE_COR_MAT_RANK>();
    else if (outcome.no_variance || outcome.beyond_one) report.error<XE_COR_MAT_POSDEF>();
    else report.success();
}
