/*
 * Computes the stress of a configuration of points and, on request, its gradient. Distances go
 * from the order of the pairs into that of the ranks, where a monotone fit is made, and the fit
 * goes back to the order of the pairs for the gradient. The gradient reads the distances and the
 * fit that the stress has just left in the shared arrays, so it must follow for the same x. Ranks
 * must be there before either.
 */
#include "stats/multivariate/ordinal_scaling.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "frame/machine.hpp"
#include "frame/number_sort.hpp"
#include "stats/multivariate/packed_distances.hpp"

namespace xel::stats {

// Neighbours in the wrong order share their mean. These blocks stand at the front until all are known.
void fit_ascending(std::ptrdiff_t n, const double y[], double fitted[], double sizes[])
{
    std::ptrdiff_t blocks = 0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        double mean = y[i], size = 1.0;
        // A merged block may now lie below the one before it, so the check repeats: 2, 3, 1 gives
        // 3 and 1 the mean 2, which leaves the 2 in front alone.
        while (blocks > 0 && fitted[blocks - 1] > mean) {
            --blocks;
            mean = (sizes[blocks] * fitted[blocks] + size * mean) / (sizes[blocks] + size);
            size += sizes[blocks];
        }
        fitted[blocks] = mean;
        sizes[blocks++] = size;
    }
    // Spreading the means from the back is safe in place: each block covers at least one element,
    // so no mean still unread is overwritten.
    for (std::ptrdiff_t end = n; blocks > 0;) {
        const double mean = fitted[--blocks];
        const std::ptrdiff_t first = end - static_cast<std::ptrdiff_t>(sizes[blocks]);
        std::fill(fitted + first, fitted + end, mean);
        end = first;
    }
}

void find_distances(std::ptrdiff_t n, std::ptrdiff_t dimensions, const double x[], bool squares, double d[])
{
    for (std::ptrdiff_t i = 1; i < n; ++i) {
        double* const from_i = d + pair_index(i, 0);
        std::fill_n(from_i, i, 0.0);
        for (std::ptrdiff_t l = 0; l < dimensions; ++l) {
            const double* const coordinate = x + l * n;
            for (std::ptrdiff_t k = 0; k < i; ++k) {
                const double difference = coordinate[i] - coordinate[k];
                from_i[k] += difference * difference;
            }
        }
        if (!squares)
            for (std::ptrdiff_t k = 0; k < i; ++k) from_i[k] = std::sqrt(from_i[k]);
    }
}

void rank_dissimilarities(std::ptrdiff_t pairs, const double d[], Integer order[], Integer ranks[])
{
    std::iota(order, order + pairs, 0);
    // Ties go by index, so that ranks are distinct: 5, -1, 5 get 2, 1, 3.
    sort_numbers(order, order + pairs, [=](Integer i, Integer k) { return d[i] < d[k] || (d[i] == d[k] && i < k); });
    for (std::ptrdiff_t k = 0; k < pairs; ++k) ranks[order[k]] = static_cast<Integer>(k + 1);
}

double OrdinalScaling::find_stress(const double x[], double g[]) const
{
    const std::ptrdiff_t pairs = pairs_of(n);
    find_distances(n, dimensions, x, of_squares, distances);
    for (std::ptrdiff_t k = 0; k < pairs; ++k) sorted[ranks[k] - 1] = distances[k];
    std::fill_n(sorted_fit, missing, 0.0);
    // fit is only room for the block sizes here; the next line gives it its real content.
    fit_ascending(pairs - missing, sorted + missing, sorted_fit + missing, fit);
    for (std::ptrdiff_t k = 0; k < pairs; ++k) fit[k] = sorted_fit[ranks[k] - 1];

    double misfit2 = 0.0, length2 = 0.0;
    for (std::ptrdiff_t k = missing; k < pairs; ++k) {
        const double misfit = sorted[k] - sorted_fit[k];
        misfit2 += misfit * misfit;
        length2 += sorted[k] * sorted[k];
    }
    const double stress = length2 == 0.0 ? 1.0 : std::sqrt(misfit2 / length2);
    if (g == nullptr) return stress;
    // The gradient stays zero if all distances are zero or the fit is exact, where find_gradient
    // would divide by zero.
    std::fill_n(g, n * dimensions, 0.0);
    // What is left beneath this are rounding errors, which have no slope.
    if (length2 != 0.0 && !(stress <= 10.0 * precision)) find_gradient(x, stress, length2, g);
    return stress;
}

// A change of the points changes the fit as well, but to first order that doesn't count: the fit is the best one.
void OrdinalScaling::find_gradient(const double x[], double stress, double length2, double g[]) const
{
    // From the quotient rule on misfit2 / length2. Distances 2 and 1, both fitted by 1.5, have
    // kept = 0.9: the pull has the sign of 0.9 - 0.75 for the first and of 0.9 - 1.5 for the
    // second.
    const double kept = 1.0 - stress * stress, factor = (of_squares ? 2.0 : 1.0) / (stress * length2);
    std::ptrdiff_t pair = 0;
    for (std::ptrdiff_t i = 1; i < n; ++i)
        for (std::ptrdiff_t k = 0; k < i; ++k, ++pair) {
            if (distances[pair] == 0.0 || ranks[pair] <= missing) continue;
            const double pull =
                factor * (of_squares ? kept * distances[pair] - fit[pair] : kept - fit[pair] / distances[pair]);
            for (std::ptrdiff_t l = 0; l < dimensions; ++l) {
                const double change = pull * (x[l * n + i] - x[l * n + k]);
                g[l * n + i] += change;
                g[l * n + k] -= change;
            }
        }
}

}  // namespace xel::stats
