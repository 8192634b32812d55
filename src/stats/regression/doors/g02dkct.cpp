// g02dkc, g02gkc: estimates under constraints; g02dkz: their worker.
#include "frame/report.hpp"
#include "stats/regression/estimable_functions.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

namespace {

// Finds estimates that obey linear constraints, with their standard errors and covariances. The
// three entries share apply_constraints and differ in where the stored vectors lie and in the
// variance: g02dkc takes p and rss / df, g02gkc takes v and the given scale, g02dkz passes on what
// it gets. Only the first two check their arguments and report; g02dkz hands the bare code back.
void conclude_constraints(const xel::Report& report, Integer code)
{
    // The message for this code needs the name of the matrix, so it cannot go through conclude
    // like the others.
    if (code == XE_MAT_NOT_FULL_RANK) report.error<XE_MAT_NOT_FULL_RANK>("c");
    else report.conclude(code);
}

}  // namespace

void g02dkc(Integer ip, Integer iconst, const double p[], const double c[], Integer tdc, double b[], double rss,
            double df, double se[], double cov[], XelError* fail)
{
    const xel::Report report("g02dkc", fail);
    if (!report.at_least("ip", ip, 1) || !report.above("iconst", iconst, 0) ||
        !report.spans("tdc", tdc, "iconst", iconst))
        return;
    // As many constraints as parameters would leave nothing free: ip = 3 allows at most 2.
    if (iconst >= ip) return report.error<XE_2_INT_ARG_GE>("iconst", iconst, "ip", ip, "iconst", "ip");
    if (!report.above("rss", rss, 0.0, "0.0") || !report.above("df", df, 0.0, "0.0")) return;
    // Both rss and df have been found above 0, so the variance rss / df is defined and not
    // negative.
    conclude_constraints(report,
                         apply_constraints(ip, iconst, stored_vectors(ip, p, 0), {c, tdc}, b, rss / df, se, cov));
}

void g02gkc(Integer ip, Integer nclin, const double v[], Integer tdv, const double c[], Integer tdc, double b[],
            double scale, double se[], double cov[], XelError* fail)
{
    const xel::Report report("g02gkc", fail);
    if (!report.at_least("ip", ip, 1) || !report.above("nclin", nclin, 0)) return;
    if (nclin >= ip) return report.error<XE_2_INT_ARG_GE>("nclin", nclin, "ip", ip, "nclin", "ip");
    // The vectors start at column 6 of v, so a row needs ip + 6 elements: 9 for ip = 3. The sum is
    // formed in 64 bits, so a large ip cannot overflow it.
    if (tdv < std::int64_t{ip} + 6) return report.error<XE_2_INT_ARG_LT>("tdv", tdv, "ip", ip, "tdv", "ip+6");
    if (!report.spans("tdc", tdc, "nclin", nclin) || !report.above("scale", scale, 0.0, "0.0")) return;
    conclude_constraints(report,
                         apply_constraints(ip, nclin, stored_vectors(ip, v + 6, tdv), {c, tdc}, b, scale, se, cov));
}

void g02dkz(Integer ip, Integer k, const double base[], Integer stride, const double c[], Integer tdc, double b[],
            double s2, double se[], double cov[], Integer* code)
{
    *code = apply_constraints(ip, k, stored_vectors(ip, base, stride), {c, tdc}, b, s2, se, cov);
}
