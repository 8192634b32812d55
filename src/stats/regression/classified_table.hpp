// Observations classified by factors, and the cells of a table to which they belong.
#pragma once

#include <cstddef>

#include "frame/report.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

struct Classification {
    Integer n, factors;
    const Integer *chosen, *levels;  // a factor is a dimension of the table where chosen is positive
    MatrixView<const Integer> level;

    // The last factor varies fastest.
    std::ptrdiff_t cell(std::ptrdiff_t i) const
    {
        std::ptrdiff_t cell = 0;
        for (Integer f = 0; f < factors; ++f)
            if (chosen[f] > 0) cell = cell * levels[f] + level(i, f) - 1;
        return cell;
    }
};

// Whether the factors have levels and each observation has one of them; their constraint as the message shows it.
bool accepts_classes(const Report& report, const Classification& classes, const char* level_constraint);

// How many cells there are, or the largest number if it can't hold that.
std::ptrdiff_t count_cells(const Classification& classes);
// The dimensions of the table, and the numbers of their levels.
void store_dimensions(const Classification& classes, Integer& dimensions, Integer sizes[]);

// The percentile of count > 0 values, which it sorts. wanted is in per cent.
struct WeightedValue {
    double value, weight;
};
double percentile(double wanted, bool continuous, std::ptrdiff_t count, WeightedValue values[]);
double percentile(double wanted, bool continuous, std::ptrdiff_t count, double values[]);

// The percentile of every cell, 0 for an empty one; false: there is an empty one. work has room for every value, with
// its weight if they have some.
struct PercentileWork {
    double* values;
    WeightedValue* weighted;
};
bool tabulate_percentiles(const Classification& classes, double wanted, bool continuous, const double y[],
                          const double wt[], const PercentileWork& work, Integer cells, double table[],
                          Integer counts[]);

}  // namespace xel::stats
