// Matrices whose elements are finished one by one from inner products.
#pragma once

#include <algorithm>
#include <array>

#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/scratch.hpp"

namespace xel {

// Walks along row i of p and down column j of q by their strides, adding from zero in ascending l;
// an empty range gives zero.
template <class T>
T inner_product(const Factor<T>& p, const Factor<T>& q, std::ptrdiff_t i, std::ptrdiff_t j, std::ptrdiff_t first,
                std::ptrdiff_t end)
{
    const T *p_at = &p.at(i, first), *q_at = &q.at(first, j);
    T sum{};
    for (std::ptrdiff_t l = first; l < end; ++l, p_at += p.at.across, q_at += q.at.down)
        sum += p.turned(*p_at) * q.turned(*q_at);
    return sum;
}

// Calls finish(i, j, sums) for each element (i, j) of the region. sums holds, for every pair of factors, the sum of
// p(i, l) q(l, j) over those l = 0, ..., depth - 1 that p_region has in row i.
template <class T, std::size_t pairs, class Finish>
void for_each_inner_product(std::ptrdiff_t rows, std::ptrdiff_t columns, std::ptrdiff_t depth,
                            const std::array<Factor<T>, pairs>& p, const std::array<Factor<T>, pairs>& q,
                            const Region& region, const Region& p_region, Finish finish)
{
    // Products with an empty dimension are handled here too, so width below is never 0 when it
    // divides.
    if (rows * columns * depth <= small_product) {
        for (std::ptrdiff_t i = 0; i < rows; ++i) {
            const std::ptrdiff_t j_end = region.end(i, columns);
            const std::ptrdiff_t l_first = p_region.first(i, depth), l_end = p_region.end(i, depth);
            for (std::ptrdiff_t j = region.first(i, columns); j < j_end; ++j) {
                std::array<T, pairs> sum;
                for (std::size_t f = 0; f < pairs; ++f) sum[f] = inner_product(p[f], q[f], i, j, l_first, l_end);
                finish(i, j, sum);
            }
        }
        return;
    }

    // most_rows shrinks with the number of pairs and the size of an element, so that all sums
    // together take at most 64 * 128 doubles: 64 rows for one real pair, 32 for two.
    constexpr std::ptrdiff_t most_columns = 128, most_rows = 64 * sizeof(double) / (pairs * sizeof(T));
    const std::ptrdiff_t width = std::min(most_columns, columns), row_size = pairs * width;
    Scratch<T, 8 * most_columns * sizeof(double) / sizeof(T)> memory(row_size * std::min(most_rows, rows));
    // Worked out from the size that memory has, not from the rows asked for, so that the sums of
    // all pairs fit.
    const std::ptrdiff_t height = std::min(most_rows, memory.size() / row_size);
    T* sums[pairs];
    for (std::size_t f = 0; f < pairs; ++f) sums[f] = memory.data() + f * width * height;
    for (std::ptrdiff_t i0 = 0; i0 < rows; i0 += height) {
        const std::ptrdiff_t i_count = std::min(height, rows - i0);
        // The last row gives the end and the first row the start, which covers the block as long
        // as neither bound of the region falls from row to row. In a lower triangle, rows 64 to
        // 127 need columns 0 to 127.
        const std::ptrdiff_t j_end = region.end(i0 + i_count - 1, columns);
        for (std::ptrdiff_t j0 = region.first(i0, columns); j0 < j_end; j0 += width) {
            const std::ptrdiff_t j_count = std::min(width, j_end - j0);
            const Region block = region.seen_from(i0, j0);
            for (std::size_t f = 0; f < pairs; ++f) {
                // add_products() adds to what is there, so each block has to start from zero.
                std::fill_n(sums[f], i_count * j_count, T{});
                ProductSums<T> of_block{{sums[f], j_count},       i_count, j_count, depth, p[f], q[f], block,
                                        p_region.seen_from(i0, 0)};
                // The factors move to the rows and columns of the block while l still counts from
                // 0, which is why p_region is shifted by rows alone.
                of_block.p.at = p[f].at.from(i0, 0);
                of_block.q.at = q[f].at.from(0, j0);
                add_products(of_block);
            }
            // Elements are finished once each, after all pairs are summed; callers rely on this
            // when they apply beta in finish().
            for (std::ptrdiff_t i = 0; i < i_count; ++i)
                for (std::ptrdiff_t j = block.first(i, j_count); j < block.end(i, j_count); ++j) {
                    std::array<T, pairs> sum;
                    for (std::size_t f = 0; f < pairs; ++f) sum[f] = sums[f][i * j_count + j];
                    finish(i0 + i, j0 + j, sum);
                }
        }
    }
}

}  // namespace xel
