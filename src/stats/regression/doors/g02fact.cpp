// g02fac: standardised residuals and influence statistics.
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "xel/g02.h"

// Turns residuals and leverages into four numbers for each of nres observations, stored side by
// side in sres: the internally and externally standardised residuals, Cook's distance and a scaled
// form of the external residual. The loop stops at the first observation it cannot accept, with
// the earlier rows already filled.
void g02fac(Integer n, Integer ip, Integer nres, const double res[], const double h[], double rms, double sres[],
            XelError* fail)
{
    const xel::Report report("g02fac", fail);
    if (!report.at_least("ip", ip, 1)) return;
    // With n > ip + 1, df is at least 2, so df - 1 stays above 0.
    if (n <= std::int64_t{ip} + 1)
        return report.error<XE_2_INT_ARG_LE>("n", n, "ip+1", std::int64_t{ip} + 1, "n", "ip+1");
    if (!report.above("rms", rms, 0.0, "0.0e0") || !report.at_least("nres", nres, 1) ||
        !report.spans("n", n, "nres", nres))
        return;

    const double df = n - ip;
    // Where the model follows an observation wherever it goes, the leverage is 1, and the residual 0, up to rounding.
    constexpr double rounding = 256.0 * xel::precision;
    const auto is_followed = [=](double residual, double leverage) {
        return std::fabs(1.0 - leverage) <= rounding && residual * residual <= rounding * df * rms;
    };
    for (std::ptrdiff_t i = 0; i < nres; ++i) {
        double* const to = sres + 4 * i;
        // This comes before the check of the leverage, as a leverage of 1 would otherwise be
        // refused.
        if (res[i] == 0.0 || is_followed(res[i], h[i])) {
            to[0] = to[1] = to[2] = to[3] = 0.0;
            continue;
        }
        // A leverage of 0 is fine, but 1 would divide by zero below. The negated form catches a
        // NaN, too.
        if (!(h[i] >= 0.0 && h[i] < 1.0)) {
            const xel::Text name("h[%2ld]", i);
            if (report.above(name, h[i], 0.0, "0.0e0")) report.below(name, h[i], 1.0, "1.0e0");
            return;
        }
        // With df = 10, ip = 2, rms = 1, res = 1 and h = 0.5, the square is 2 and odds is 1; the
        // row becomes about 1.414, 1.5, 1 and 3.354.
        const double internal = res[i] / std::sqrt((1.0 - h[i]) * rms), square = internal * internal;
        // From df on, the root below would divide by zero or be taken of a negative number.
        if (!(square < df)) return report.error<XE_RESID_LARG>(xel::Text("res[%2ld]", i), res[i], "rms", rms);
        const double external = internal * std::sqrt((df - 1.0) / (df - square)), odds = h[i] / (1.0 - h[i]);
        to[0] = internal;
        to[1] = external;
        to[2] = square * odds / ip;
        to[3] = external * std::sqrt(odds * df / ip);
    }
    report.success();
}
