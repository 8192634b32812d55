/*
 * Adds one panel's products with a stretch of x to the running sums of its rows. If all numbers
 * can be split, the halves of x are found once and shared by the rows in a vector kernel;
 * otherwise PairSum takes the rows singly. count must not exceed Panel::depth.
 */
#include "linalg/dense/row_panel.hpp"

#include <cmath>

#include "frame/inner_product.hpp"
#include "frame/vector_unit.hpp"

namespace xel {
namespace {

// A number, and its halves, whose products with other halves are exact.
constexpr double splitter = 0x1p27 + 1.0;
struct SplitNumber {
    double value, high, low;
};

#define VECTOR_CODE "linalg/dense/pair_sums.inc"
#include "frame/each_vector_unit.inc"

}  // namespace

void add_products(const Panel& panel, Integer count, const double* x, std::ptrdiff_t step, RowSums& sums)
{
    SplitNumber numbers[Panel::depth];
    bool in_range = panel.in_range;
    for (Integer l = 0; l < count; ++l) {
        // The order of operations matters: simplified as algebra, high would be value itself. For
        // 1 + 2^-40, p rounds to 2^27 + 1 + 2^-13, which gives high = 1 and low = 2^-40.
        const double value = x[l * step], p = value * splitter, high = (value - p) + p;
        numbers[l] = {value, high, value - high};
        // A NaN fails this comparison as well and so takes the slower way.
        in_range &= std::fabs(value) <= Panel::splittable;
    }
    if (!in_range) {
        for (int r = 0; r < rows_abreast; ++r) {
            // Starts from what earlier panels left, so the two ways may alternate between calls.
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

}  // namespace xel
