// Rows of a symmetric matrix that are eliminated together, since they have entries in the same columns. Here they are
// full rows with these columns in ascending order.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/growing_array.hpp"
#include "linalg/kernels/matrix_vector.hpp"

namespace xel::sparse {

class PivotBlock {
public:
    // False: there is no memory.
    bool start(Integer most_pivots, Integer columns)
    {
        const std::ptrdiff_t lines = 2 * std::ptrdiff_t{most_pivots} + 1;
        if (!memory_.reserve(lines * columns)) return false;
        pivots_ = 0;
        columns_ = columns;
        lines_ = memory_.data() + columns;
        return true;
    }

    // The row that is being worked on, without elements at first: that of the next pivot, or one that remains.
    double* clear_row()
    {
        std::fill_n(memory_.data(), columns_, 0.0);
        return memory_.data();
    }
    // Eliminates the pivots so far from the row whose diagonal element is in column `own`, or only from what is before
    // it. Each element has the bits that it would get from one pivot after the other, so that the order of equal pivots
    // is the same: of its row and its column, the later one gives the multiplier and the other one the value.
    void update_row(Integer own) const
    {
        update_row_before(own);
        subtract(multipliers(0), values(0) + own, own + 1, columns_);
    }
    void update_row_before(Integer own) const { subtract(values(0), multipliers(0) + own, 0, own); }
    // Makes it the row of a pivot. Returns what the others lose of it, as multiples.
    const double* add_pivot(double pivot)
    {
        double *const value = values(pivots_), *const multiplier = multipliers(pivots_);
        std::copy_n(memory_.data(), columns_, value);
        for (Integer j = 0; j < columns_; ++j) multiplier[j] = value[j] / pivot;
        ++pivots_;
        return multiplier;
    }
    // Leaves `count` columns, of which number k was number place(k). This must ascend with k, as columns move in place.
    template <class Place>
    void keep_columns(Integer count, Place place)
    {
        double* kept = lines_;
        for (Integer i = 0; i < 2 * pivots_; ++i)
            for (Integer k = 0; k < count; ++k) *kept++ = lines_[std::ptrdiff_t{i} * columns_ + place(k)];
        columns_ = count;
    }

private:
    double* values(Integer pivot) const { return lines_ + std::ptrdiff_t{2} * pivot * columns_; }
    double* multipliers(Integer pivot) const { return values(pivot) + columns_; }

    // row -= the pivots' lines, each times its own factor, in the columns from `from` to `end`
    void subtract(const double* lines, const double* factors, Integer from, Integer end) const
    {
        if (from >= end) return;
        const std::ptrdiff_t pitch = std::ptrdiff_t{2} * columns_, length = end - from;
        general_product<double>(Transpose, {lines + from, pitch, pivots_, length, pivots_, length}, -1.0,
                                {factors, pitch}, 1.0, memory_.data() + from);
    }

    GrowingArray<double> memory_;
    double* lines_ = nullptr;  // of each pivot its values and then its multipliers
    Integer pivots_ = 0, columns_ = 0;
};

}  // namespace xel::sparse
