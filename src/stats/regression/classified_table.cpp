/*
 * Checks the factors that classify objects, measures the table that the chosen ones span, and
 * fills it with a percentile for each cell. accepts_classes has to succeed first, since the cell
 * numbers used later are only meaningful for levels from 1 to the number given.
 * tabulate_percentiles then groups the values by cell in one work array and gives each stretch to
 * the percentile for plain or for weighted values, which sorts it in place.
 */
#include "stats/regression/classified_table.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/number_sort.hpp"

namespace xel::stats {

bool accepts_classes(const Report& report, const Classification& classes, const char* level_constraint)
{
    for (Integer f = 0; f < classes.factors; ++f)
        if (classes.chosen[f] > 0 && classes.levels[f] < 2)
            return report.refuse<XE_2_INT_ARRAY_CONS>("sf", f, classes.chosen[f], "lfac", f, classes.levels[f],
                                                      level_constraint);
    // A level below 1 is reported at once, one that is too high only after the whole scan. If
    // object 2 has level 9 of 3 and object 5 has level 0, the message names object 5. Factors that
    // aren't chosen are checked too.
    Integer high_i = -1, high_f = 0;
    for (Integer i = 0; i < classes.n; ++i)
        for (Integer f = 0; f < classes.factors; ++f) {
            const Integer level = classes.level(i, f);
            if (level < 1) {
                report.error<XE_2D_INT_ARRAY_CONS>("factor", i, f, level,
                                                   "factor[i][j] >= 1 for i=0,1,...,n-1;j=0,1,...,nfac-1.");
                return false;
            }
            if (level > classes.levels[f] && high_i < 0) {
                high_i = i;
                high_f = f;
            }
        }
    if (high_i < 0) return true;
    report.error<XE_2D_1D_INT_ARRAYS_CONS>("factor", high_i, high_f, classes.level(high_i, high_f), "lfac", high_f,
                                           classes.levels[high_f],
                                           "factor[i][j] <= lfac[j] for i=0,1,...,n-1;j=0,1,...,nfac-1");
    return false;
}

std::ptrdiff_t count_cells(const Classification& classes)
{
    // Without a chosen factor there is one cell for everything. A product beyond the range gives
    // PTRDIFF_MAX, which a caller can treat as too many.
    std::ptrdiff_t cells = 1;
    for (Integer f = 0; f < classes.factors; ++f)
        if (classes.chosen[f] > 0 && __builtin_mul_overflow(cells, std::ptrdiff_t{classes.levels[f]}, &cells))
            return PTRDIFF_MAX;
    return cells;
}

void store_dimensions(const Classification& classes, Integer& dimensions, Integer sizes[])
{
    dimensions = 0;
    for (Integer f = 0; f < classes.factors; ++f)
        if (classes.chosen[f] > 0) sizes[dimensions++] = classes.levels[f];
    // Keeps the shape in step with the single cell of count_cells, so sizes needs room for one
    // element even then.
    if (dimensions == 0) sizes[dimensions++] = 1;
}

double percentile(double wanted, bool continuous, std::ptrdiff_t count, double values[])
{
    // For 10, 20, 30, 40 and wanted = 50, the continuous place is 50 * 3.5 / 100 + 0.5 = 2.25,
    // which gives 22.5. Otherwise the place is exactly 2 and the result the mean of 20 and 30; at
    // 60 it is 2.4, and the next value, 30, is taken. count must be at least 1.
    sort_doubles(values, values + count);
    const double last = values[count - 1], n = static_cast<double>(count);
    if (last != last) return last;
    // The product comes first, so that a place that is a whole number turns out as one.
    double place = continuous ? wanted * (n - 0.5) / 100.0 + 0.5 : wanted * n / 100.0;
    // So does 64.4 % of 250, which rounding errors take past 161.
    if (const double whole = std::round(place); std::fabs(place - whole) <= 4.0 * precision * place) place = whole;
    const auto below = static_cast<std::ptrdiff_t>(place);
    if (below == 0) return values[0];
    // Beyond this point values[below] exists.
    if (below >= count) return last;
    const double share = place - static_cast<double>(below), x = values[below - 1], next = values[below];
    if (continuous) return (1.0 - share) * x + share * next;
    return share == 0.0 ? 0.5 * x + 0.5 * next : next;
}

double percentile(double wanted, bool continuous, std::ptrdiff_t count, WeightedValue values[])
{
    // Equal values are ordered by weight, so that the sums below don't depend on the order in
    // which the objects came.
    sort_numbers(values, values + count, [](const WeightedValue& a, const WeightedValue& b) {
        const Integer order = compare_doubles(a.value, b.value);
        return order != 0 ? order < 0 : a.weight < b.weight;
    });
    const WeightedValue last = values[count - 1];
    double total = 0.0;
    for (std::ptrdiff_t i = 0; i < count; ++i) total += values[i].weight;
    if (last.value != last.value || !is_finite(total)) return NAN;

    if (!continuous) {
        // Sums of decimal weights that are equal differ by rounding errors.
        const double target = wanted * total / 100.0, rounding = static_cast<double>(count) * precision * total;
        double sum = 0.0;
        // With values 10, 20, 30 of weights 1, 1, 2 and wanted = 50, the target is 2. The sum
        // meets it at 20, which gives the mean of 20 and 30. The last value is left out because it
        // has no successor.
        for (std::ptrdiff_t i = 0; i < count - 1; ++i) {
            sum += values[i].weight;
            if (sum > target + rounding) return values[i].value;
            if (sum >= target - rounding) return 0.5 * values[i].value + 0.5 * values[i + 1].value;
        }
        return last.value;
    }
    // Each value stands in the middle of its weight.
    const double target = wanted * (total - 0.5 * last.weight) / 100.0;
    // Four values of weight 1 stand at 0.5, 1.5, 2.5 and 3.5. For wanted = 50 the target is 1.75,
    // a quarter of the way from the second to the third, as in the function for plain values.
    double place = 0.5 * values[0].weight;
    if (target <= place) return values[0].value;
    for (std::ptrdiff_t i = 1; i < count; ++i) {
        const double next = place + 0.5 * values[i - 1].weight + 0.5 * values[i].weight;
        if (next >= target) {
            // The target is above place here, or the loop would have ended before, so the divisor
            // is positive.
            const double share = (target - place) / (next - place);
            return (1.0 - share) * values[i - 1].value + share * values[i].value;
        }
        place = next;
    }
    // Reached when rounding leaves the last place just short of the target.
    return last.value;
}

bool tabulate_percentiles(const Classification& classes, double wanted, bool continuous, const double y[],
                          const double wt[], const PercentileWork& work, Integer cells, double table[],
                          Integer counts[])
{
    // Each cell's values side by side: counts[c] first counts them, then says where the next one goes, which in the end
    // is where the next cell begins.
    const auto takes_part = [&](std::ptrdiff_t i) { return wt == nullptr || wt[i] > 0.0; };
    std::fill_n(counts, cells, 0);
    for (std::ptrdiff_t i = 0; i < classes.n; ++i)
        if (takes_part(i)) ++counts[classes.cell(i)];
    // Cells with 2, 0 and 3 values begin at 0, 2 and 2; once all values are placed, counts holds
    // their ends 2, 2 and 5.
    Integer begin = 0;
    for (Integer c = 0; c < cells; ++c) {
        const Integer count = counts[c];
        counts[c] = begin;
        begin += count;
    }
    for (std::ptrdiff_t i = 0; i < classes.n; ++i) {
        if (!takes_part(i)) continue;
        const Integer place = counts[classes.cell(i)]++;
        if (wt == nullptr) work.values[place] = y[i];
        else work.weighted[place] = {y[i], wt[i]};
    }

    bool any_empty = false;
    begin = 0;
    for (Integer c = 0; c < cells; ++c) {
        const Integer end = counts[c], count = end - begin;
        table[c] = count == 0    ? 0.0
                 : wt == nullptr ? percentile(wanted, continuous, count, work.values + begin)
                                 : percentile(wanted, continuous, count, work.weighted + begin);
        any_empty = any_empty || count == 0;
        // counts goes back to the number of values, as the caller receives it. An empty cell has 0
        // in the table and makes the function return false, though all other cells are still
        // filled.
        counts[c] = count;
        begin = end;
    }
    return !any_empty;
}

}  // namespace xel::stats
