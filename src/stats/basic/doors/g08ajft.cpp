// g08ajf_f, g08akf_f: exact probabilities of Mann and Whitney's statistic.
#include <algorithm>
#include <cmath>

#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Finds exact tail probabilities of the statistic u, from the two sizes alone or, when there are
// ties, from the pooled ranks as well. The workspace arguments are unnamed and unused, yet two of
// the routines still insist on their length.
constexpr const char* short_workspace =
    " ** On entry, the workspace provided in WRK is not large enough.\n"
    "    LWRK was %16ld but should be at least %16ld";

}  // namespace

void g08ajf_f(Integer n1, Integer n2, const char* tail, double u, double* p, double*, Integer lwrk, Integer* ifail,
              Integer)
{
    const xel::IfailReport report("G08AJF", ifail);
    if (n1 < 1 || n2 < 1) return report.error(1, " ** On entry, N1.lt.1 or N2.lt.1, N1 = %16ld , N2 = %16ld", n1, n2);
    const Xel_TailProbability wanted = rank_tail_of_letter(tail);
    if (wanted == Xel_NoOption) return report.error(2, " ** On entry, TAIL is not valid: TAIL = %1.1s", tail);
    // Written as a negation so that NaN is refused too.
    if (!(u >= 0.0)) return report.error(3, " ** On entry, U.lt.zero : U = %13.5e", u);
    // For sizes 3 and 4 this is floor(6) + 1 = 7.
    const double least = std::floor(0.5 * n1 * n2) + 1.0;
    if (lwrk < least) return report.error(4, short_workspace, lwrk, static_cast<std::ptrdiff_t>(least));
    *p = exact_probability(n1, n2, wanted, u, nullptr);
    // NaN signals failure, and *p already holds it.
    if (std::isnan(*p)) return report.error(5);
    report.success();
}

void g08akf_f(Integer n1, Integer n2, const char* tail, const double ranks[], double u, double* p, double*,
              Integer lwrk, Integer iwrk[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G08AKF", ifail);
    if (n1 < 1 || n2 < 1)
        return report.error(1, " ** On entry, N1.lt.1 or N2.lt.1 : N1 = %16ld  and N2 = %16ld", n1, n2);
    const Xel_TailProbability wanted = rank_tail_of_letter(tail);
    if (wanted == Xel_NoOption) return report.error(2, " ** On entry, TAIL is not valid: TAIL = %1.1s", tail);
    if (!(u >= 0.0)) return report.error(3, " ** On entry, U.lt.0.0 : U = %13.5e", u);
    const double m = std::min(n1, n2), n = static_cast<double>(n1) + n2;
    // For sizes 2 and 3, m = 2 and n = 5, giving 30 + 2 - 10 + 1 = 23.
    const double least = (m + 1.0) * m * n + m - std::floor((m + 1.0) * m * (2.0 * m + 1.0) / 3.0) + 1.0;
    // Capped so that the cast to ptrdiff_t stays in range for huge samples.
    if (lwrk < least) return report.error(4, short_workspace, lwrk, static_cast<std::ptrdiff_t>(std::min(least, 9e18)));
    // Tied ranks may end in one half, so doubling makes them whole: 1, 2.5, 2.5, 4 become 2, 5, 5,
    // 8.
    std::transform(ranks, ranks + n1 + n2, iwrk, [](double rank) { return static_cast<Integer>(2.0 * rank); });
    // ranks follows the observations, so the doubled values need sorting here.
    std::sort(iwrk, iwrk + n1 + n2);
    *p = exact_probability(n1, n2, wanted, u, iwrk);
    if (std::isnan(*p)) return report.error(5);
    report.success();
}

void g08ajz_f(Integer n1, Integer n2, Integer v, double* p, double*, Integer)
{
    *p = untied_rank_probability(n1, n2, v);
}

void g08akz_f(Integer n1, Integer n2, const Integer iwrk[], Integer, Integer v2, double* p, double*, Integer)
{
    *p = tied_rank_probability(n1, n2, iwrk, v2);
}
