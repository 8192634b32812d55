// g02brc: rank correlations.
#include <algorithm>

#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/rank_correlation.hpp"
#include "xel/g02.h"

using namespace xel::stats;

namespace {

// Reports the first negative element; counts the positive ones.
bool selects(const xel::Report& report, const char* name, Integer n, const Integer selection[], Integer& selected)
{
    selected = n;
    if (selection == nullptr) return true;
    selected = static_cast<Integer>(std::count_if(selection, selection + n, [](Integer s) { return s > 0; }));
    const Integer i = first_negative(n, selection);
    if (i < n) report.error<XE_INT_ARRAY_1>(selection[i], name, i, name, xel::Text("%s[i] >=", name), 0);
    return i == n;
}

}  // namespace

void g02brc(Integer n, Integer m, const double x[], Integer tdx, const Integer svar[], const Integer sobs[],
            double corr[], Integer tdc, XelError* fail)
{
    const xel::Report report("g02brc", fail);
    if (!report.at_least("n", n, 2) || !report.at_least("m", m, 2) || !report.spans("tdx", tdx, "m", m) ||
        !report.spans("tdc", tdc, "m", m))
        return;
    Integer observations = 0, variables = 0;
    if (!selects(report, "sobs", n, sobs, observations)) return;
    if (observations < 2) return report.error<XE_SOBS_LOW>();
    if (!selects(report, "svar", m, svar, variables)) return;
    if (variables < 1) return report.error<XE_SVAR_LOW>();

    double* values;
    std::uint32_t *ranks, *work;
    Integer* orders;
    RankedVariable* ranked;
    const xel::WorkArrays memory(xel::array(values, observations), xel::array(ranks, variables, observations),
                                 xel::array(orders, variables, observations), xel::array(work, observations, 2),
                                 xel::array(ranked, variables));
    if (!memory) return report.out_of_memory();
    std::ptrdiff_t k = 0;
    for (std::ptrdiff_t j = 0; j < m; ++j) {
        if (svar != nullptr && svar[j] <= 0) continue;
        double* next = values;
        for (std::ptrdiff_t i = 0; i < n; ++i)
            if (sobs == nullptr || sobs[i] > 0) *next++ = x[i * tdx + j];
        ranked[k] = rank_variable(observations, values, ranks + k * observations, orders + k * observations);
        ++k;
    }
    for (std::ptrdiff_t p = 0; p < variables; ++p) {
        corr[p * tdc + p] = 1.0;
        for (std::ptrdiff_t q = p + 1; q < variables; ++q) {
            const RankCorrelations found = correlate_ranks(observations, ranked[p], ranked[q], work);
            corr[q * tdc + p] = found.kendall;
            corr[p * tdc + q] = found.spearman;
        }
    }
    report.success();
}
