// Unknown values before a series. The derivative by each of them is that by the first one, some steps later, so the
// products of all these derivatives follow from those with the first one, and so does their Cholesky factor, in a time
// that grows with the square of their number only.
#pragma once

#include "frame/workspace.hpp"
#include "stats/timeseries/seasonal_filter.hpp"

namespace xel::stats {

// With its derivative by a coefficient of the model.
struct SlopedNumber {
    double value = 0.0, slope = 0.0;
};

class EarlierNoise {
public:
    explicit EarlierNoise(std::ptrdiff_t count)
        : count_(count),
          memory_(array(factor_, count, count), array(products_, count), array(more_products_, count),
                  array(generators_, 4, count), array(sloped_generators_, 4, count))
    {
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Takes the derivative by the first value, which must stay where it is. False if the equations have no solution.
    bool factorise(const SeasonalFilter& f, const FilteredSeries& first);

    // With L L' for the products of the derivatives, the first of these gives L^-1 times their products with x, and the
    // second makes (L L')^-1 times them of that.
    void project(const SeasonalFilter& f, const FilteredSeries& x, double projection[]) const;
    void solve(double projection[]) const;
    // Leaves of x what the values can't do, and turns its projection into what they did.
    void take_out(const SeasonalFilter& f, double projection[], const FilteredSeries& x) const;

    // The logarithm of the determinant of L, and its derivative by a coefficient, from that of the first derivative.
    double log_determinant() const;
    double slope(const SeasonalFilter& f, const FilteredSeries& change) const;

private:
    const std::ptrdiff_t count_;
    double* factor_;  // the rows of L', each from its diagonal on
    double *products_, *more_products_, *generators_;
    SlopedNumber* sloped_generators_;
    FilteredSeries first_{};
    const WorkArrays memory_;
};

}  // namespace xel::stats
