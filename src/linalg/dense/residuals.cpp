#include "linalg/dense/residuals.hpp"

#include <algorithm>
#include <cmath>

#include "frame/inner_product.hpp"
#include "frame/vector_unit.hpp"

namespace xel {
namespace {

// The sums of so many rows are formed side by side, for so many columns of X while their elements are at hand.
constexpr int rows_abreast = 16, columns_together = 8;
// So many elements of the rows are taken at a time: as many as stay in the nearest memory.
constexpr Integer depth = 128;

struct RowSums {
    alignas(64) double high[rows_abreast], low[rows_abreast];
};

// A number, and its halves, whose products with other halves are exact.
constexpr double splitter = 0x1p27 + 1.0, splittable = 0x1p996;
struct SplitNumber {
    double value, high, low;
};

#define VECTOR_CODE "linalg/dense/pair_sums.inc"
#include "frame/each_vector_unit.inc"

struct Panel {
    alignas(64) double elements[depth * rows_abreast];
    bool in_range;

    // Elements k, ..., k + count - 1 of the rows from i on; rows that are missing become zeros.
    void fill(const SquareMatrix& a, Integer i, Integer rows, Integer k, Integer count)
    {
        in_range = true;
        const auto put = [&](Integer r, Integer l, double x) {
            elements[l * rows_abreast + r] = x;
            in_range &= std::fabs(x) <= splittable;
        };
        for (Integer r = 0; r < rows; ++r) {
            const Integer beyond = a.symmetric ? std::clamp(i + r - k, 0, count) : 0;
            for (Integer l = 0; l < beyond; ++l) put(r, l, a.at(k + l, i + r));
            for (Integer l = beyond; l < count; ++l) put(r, l, a.at(i + r, k + l));
        }
        for (Integer r = rows; r < rows_abreast; ++r)
            for (Integer l = 0; l < count; ++l) put(r, l, 0.0);
    }
};

void add_products(const Panel& panel, Integer count, const double* x, std::ptrdiff_t step, RowSums& sums)
{
    SplitNumber numbers[depth];
    bool in_range = panel.in_range;
    for (Integer l = 0; l < count; ++l) {
        const double value = x[l * step], p = value * splitter, high = (value - p) + p;
        numbers[l] = {value, high, value - high};
        in_range &= std::fabs(value) <= splittable;
    }
    if (!in_range) {
        for (int r = 0; r < rows_abreast; ++r) {
            PairSum sum(sums.high[r], sums.low[r]);
            sum.add_products(count, panel.elements + r, rows_abreast, x, step);
            sums.high[r] = sum.value();
            sums.low[r] = sum.remainder();
        }
        return;
    }
    const int width = vector_width();
    const auto add = width == 8 ? widest::add_to_rows : width == 4 ? wide::add_to_rows : narrow::add_to_rows;
    add(count, panel.elements, numbers, sums);
}

}  // namespace

void find_residuals(const SquareMatrix& a, Integer n, Integer columns, const MatrixView<const double>& b,
                    const MatrixView<const double>& x, const MatrixView<double>& r)
{
    Panel panel;
    RowSums sums[columns_together];
    for (Integer i = 0; i < n; i += rows_abreast) {
        const Integer rows = std::min(rows_abreast, n - i);
        for (Integer j = 0; j < columns; j += columns_together) {
            const Integer together = std::min(columns_together, columns - j);
            for (Integer c = 0; c < together; ++c) {
                sums[c] = {};
                for (Integer l = 0; l < rows; ++l) sums[c].high[l] = -b(i + l, j + c);
            }
            for (Integer k = 0; k < n; k += depth) {
                const Integer count = std::min(depth, n - k);
                panel.fill(a, i, rows, k, count);
                for (Integer c = 0; c < together; ++c) add_products(panel, count, &x(k, j + c), x.down, sums[c]);
            }
            for (Integer c = 0; c < together; ++c)
                for (Integer l = 0; l < rows; ++l) r(i + l, j + c) = -(sums[c].high[l] + sums[c].low[l]);
        }
    }
}

}  // namespace xel
