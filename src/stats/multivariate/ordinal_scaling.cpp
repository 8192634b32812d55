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
        while (blocks > 0 && fitted[blocks - 1] > mean) {
            --blocks;
            mean = (sizes[blocks] * fitted[blocks] + size * mean) / (sizes[blocks] + size);
            size += sizes[blocks];
        }
        fitted[blocks] = mean;
        sizes[blocks++] = size;
    }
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

Stress::Stress(std::ptrdiff_t n, std::ptrdiff_t dimensions, const double dissimilarities[], bool of_squares,
               const FittedDistances& found)
    : n_(n),
      dimensions_(dimensions),
      pairs_(pairs_of(n)),
      dissimilarities_(dissimilarities),
      of_squares_(of_squares),
      found_(found),
      memory_(array(order_, pairs_), array(pulls_, n))
{
    if (!memory_) return;
    missing_ = std::count_if(dissimilarities, dissimilarities + pairs_, [](double d) { return d < 0.0; });
    std::iota(order_, order_ + pairs_, std::ptrdiff_t{0});
    sort_numbers(order_, order_ + pairs_, [=](std::ptrdiff_t i, std::ptrdiff_t k) {
        return dissimilarities[i] < dissimilarities[k] || (dissimilarities[i] == dissimilarities[k] && i < k);
    });
}

double Stress::evaluate(const double x[], double g[])
{
    const auto& [distances, sorted, sorted_fit, fit] = found_;
    find_distances(n_, dimensions_, x, of_squares_, distances);
    for (std::ptrdiff_t k = 0; k < pairs_; ++k) sorted[k] = distances[order_[k]];
    std::fill_n(sorted_fit, missing_, 0.0);
    fit_ascending(pairs_ - missing_, sorted + missing_, sorted_fit + missing_, fit);
    for (std::ptrdiff_t k = 0; k < pairs_; ++k) fit[order_[k]] = sorted_fit[k];

    double misfit2 = 0.0, length2 = 0.0;
    for (std::ptrdiff_t k = missing_; k < pairs_; ++k) {
        const double misfit = sorted[k] - sorted_fit[k];
        misfit2 += misfit * misfit;
        length2 += sorted[k] * sorted[k];
    }
    std::fill_n(g, n_ * dimensions_, 0.0);
    if (length2 == 0.0) return 1.0;
    const double stress = std::sqrt(misfit2 / length2);
    // What is left beneath this are rounding errors, which have no slope.
    if (!(stress <= 10.0 * precision)) find_gradient(x, stress, length2, g);
    return stress;
}

// A change of the points changes the fit as well, but to first order that doesn't count: the fit is the best one.
void Stress::find_gradient(const double x[], double stress, double length2, double g[])
{
    const double kept = 1.0 - stress * stress, factor = (of_squares_ ? 2.0 : 1.0) / (stress * length2);
    for (std::ptrdiff_t i = 1; i < n_; ++i) {
        const std::ptrdiff_t first = pair_index(i, 0);
        for (std::ptrdiff_t k = 0; k < i; ++k) {
            const double distance = found_.distances[first + k], fit = found_.fit[first + k];
            const bool counts = distance != 0.0 && !(dissimilarities_[first + k] < 0.0);
            const double pull = of_squares_ ? kept * distance - fit : kept - fit / distance;
            pulls_[k] = counts ? factor * pull : 0.0;
        }
        for (std::ptrdiff_t l = 0; l < dimensions_; ++l) {
            const double* const coordinate = x + l * n_;
            double* const slope = g + l * n_;
            for (std::ptrdiff_t k = 0; k < i; ++k) {
                const double change = pulls_[k] * (coordinate[i] - coordinate[k]);
                slope[i] += change;
                slope[k] -= change;
            }
        }
    }
}

}  // namespace xel::stats
