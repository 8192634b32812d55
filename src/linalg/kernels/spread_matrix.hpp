// Matrices whose lines lie a large power of 2 apart: the elements across them compete for the same few places of the
// cache, so that each one comes from far away again and again. Lines that lie a little further apart don't.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

// The distance for lines of a given length.
template <class T>
constexpr std::ptrdiff_t spread_distance(std::ptrdiff_t length)
{
    // In bytes. A first-level cache has a place for every 64 of 4096, where 8 lines fit or a few more.
    constexpr std::ptrdiff_t crowded = 2048, place = 64;
    return length * sizeof(T) % crowded == 0 ? length + place / sizeof(T) : length;
}

// Stands for a matrix while much work is done on it: a copy with such lines, which returns to its place in the end, or
// the matrix itself if its lines are as good, or there is no memory.
template <class T>
class SpreadMatrix {
public:
    SpreadMatrix(std::ptrdiff_t rows, std::ptrdiff_t columns, const MatrixView<T>& a)
        : rows_(rows), columns_(columns), given_(a), view_(a)
    {
        constexpr std::ptrdiff_t few = 16;  // lines that find room
        const std::ptrdiff_t distance = std::max(a.down, a.across);
        if (std::min(rows, columns) <= few || spread_distance<T>(distance) == distance) return;
        const bool by_rows = a.down == distance;
        const std::ptrdiff_t length = spread_distance<T>(by_rows ? columns : rows);
        copy_ = allocate<T>(by_rows ? rows : columns, length);
        if (copy_ == nullptr) return;
        view_ = by_rows ? MatrixView<T>{copy_, length} : MatrixView<T>{copy_, 1, length};
        copy_matrix<T>(rows, columns, given_, view_);
    }
    ~SpreadMatrix()
    {
        if (copy_ == nullptr) return;
        copy_matrix<T>(rows_, columns_, view_, given_);
        release(copy_);
    }
    SpreadMatrix(const SpreadMatrix&) = delete;
    SpreadMatrix& operator=(const SpreadMatrix&) = delete;

    const MatrixView<T>& view() const { return view_; }

private:
    const std::ptrdiff_t rows_, columns_;
    const MatrixView<T> given_;
    MatrixView<T> view_;
    T* copy_ = nullptr;
};

}  // namespace xel
