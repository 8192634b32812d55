// Many sums of products side by side, each carried in twice the working precision as PairSum does it, with the same
// bits.
#pragma once

#include <cmath>
#include <cstddef>

#include "xel/types.h"

namespace xel {

// The sums of so many rows are formed at a time.
constexpr int rows_abreast = 16;

struct RowSums {
    alignas(64) double high[rows_abreast], low[rows_abreast];
};

// Some elements of these rows, as many as stay in the nearest memory.
struct Panel {
    static constexpr Integer depth = 128;
    // Beyond it, a number can't be split.
    static constexpr double splittable = 0x1p996;

    alignas(64) double elements[depth * rows_abreast];
    bool in_range;

    void put(Integer row, Integer k, double x)
    {
        elements[k * rows_abreast + row] = x;
        in_range &= std::fabs(x) <= splittable;
    }
};

// Adds the products of the first count elements of each row with those of x.
void add_products(const Panel& panel, Integer count, const double* x, std::ptrdiff_t step, RowSums& sums);

}  // namespace xel
