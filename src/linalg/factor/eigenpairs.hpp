// What the symmetric eigenvalue iterations do with the columns that become the eigenvectors.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/kernels/gathered_rotations.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/rotation_sequences.hpp"

namespace xel {

// Turns the columns of Z by the rotations of an iteration. The rotations are gathered first, and applied at the next
// flush.
template <class T>
class ColumnTurns {
public:
    ColumnTurns(std::ptrdiff_t n, const MatrixView<T>& z) : n_(n), z_(z)
    {
        // Gathering pays for some columns; it also needs memory.
        if (n > 8) gathered_.emplace(n);
        if (gathered_ && !*gathered_) gathered_.reset();
    }

    // Call this before a sweep of rotations, one for each pair of neighbours among the columns first, ..., last.
    void begin(SequenceOption direction, std::ptrdiff_t first, std::ptrdiff_t last)
    {
        if (!gathered_) return;
        const bool reversed = direction == BackwardSequence;
        if (reversed != reversed_ || !gathered_->has_room_for(last - first)) flush();
        reversed_ = reversed;
        sweep_ = gathered_->add(reversed ? n_ - 1 - last : first, last - first);
    }
    // Takes the columns (i, i + 1) = (x, y) to (c x + s y, c y - s x).
    void add(std::ptrdiff_t i, Rotation<double> rotation)
    {
        if (!gathered_) {
            for (std::ptrdiff_t row = 0; row < n_; ++row) turn(rotation, z_(row, i), z_(row, i + 1));
            return;
        }
        const std::ptrdiff_t k = (reversed_ ? n_ - 2 - i : i) - sweep_.first;
        sweep_.c[k] = rotation.c;
        sweep_.s[k] = reversed_ ? -rotation.s : rotation.s;
    }
    void flush()
    {
        if (!gathered_) return;
        const MatrixView<T> columns = z_.transposed();
        gathered_->turn_rows(n_, reversed_ ? columns.upside_down(n_) : columns);
        gathered_->clear();
    }

private:
    std::ptrdiff_t n_;
    MatrixView<T> z_;
    std::optional<GatheredRotations> gathered_;
    GatheredRotations::Sweep sweep_{};
    bool reversed_ = false;
};

// How many columns are treated in one walk over the rows, as the memory lies.
inline constexpr Integer columns_together = 64;

// Brings the eigenvalues into ascending order by exchanges, and the first columns of z with them. Of equal eigenvalues
// the first one is taken.
template <class T>
void sort_eigenpairs(Integer n, double d[], std::ptrdiff_t rows, const MatrixView<T>& z)
{
    for (Integer first = 0; first < n; first += columns_together) {
        const Integer end = std::min(n, first + columns_together);
        Integer partner[columns_together];
        bool sorted = true;
        for (Integer i = first; i < end; ++i) {
            const Integer smallest = static_cast<Integer>(std::min_element(d + i, d + n) - d);
            partner[i - first] = smallest;
            sorted = sorted && smallest == i;
            std::swap(d[i], d[smallest]);
        }
        if (sorted) continue;
        for (std::ptrdiff_t row = 0; row < rows; ++row)
            for (Integer i = first; i < end; ++i) std::swap(z(row, i), z(row, partner[i - first]));
    }
}

// Changes the sign of the columns whose first element of largest size is negative.
inline void make_largest_positive(Integer n, const MatrixView<double>& z)
{
    for (Integer first = 0; first < n; first += columns_together) {
        const Integer count = std::min(n - first, columns_together);
        double largest[columns_together] = {};
        for (Integer row = 0; row < n; ++row)
            for (Integer j = 0; j < count; ++j) {
                const double element = z(row, first + j);
                if (std::fabs(element) > std::fabs(largest[j])) largest[j] = element;
            }
        for (Integer row = 0; row < n; ++row)
            for (Integer j = 0; j < count; ++j)
                if (largest[j] < 0.0) z(row, first + j) = -z(row, first + j);
    }
}

}  // namespace xel
