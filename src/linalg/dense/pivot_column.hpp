// Rotations of one column with many others, as factorisations A = (R 0) P' make and undo them.
#pragma once

#include <cstddef>

#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

// Rotates one element of each line with other elements of the same line, in turn.
template <int R>
struct PivotRotations {
    double pivot[R];

    template <class Elements>
    void operator()(Elements a, double c, double s)
    {
        for (int r = 0; r < R; ++r) {
            const double old = pivot[r];
            pivot[r] = c * old + s * a(r);
            a(r) = c * a(r) - s * old;
        }
    }
};

// In the given number of rows, rotates column k with each of the columns first, first + step, ... in turn. The step is
// 1 or -1, and c and s hold count rotations.
inline void rotate_pivot_column(std::ptrdiff_t rows, std::ptrdiff_t k, std::ptrdiff_t first, std::ptrdiff_t step,
                                std::ptrdiff_t count, const MatrixView<double>& a, const double* c, const double* s)
{
    in_groups<8, 4>(rows, true, true, [&](auto size, std::ptrdiff_t row) {
        Lines<size, double, std::ptrdiff_t> lines{{}, step};
        PivotRotations<size> rotate;
        for (int r = 0; r < size; ++r) {
            lines.first[r] = &a(row + r, first);
            rotate.pivot[r] = a(row + r, k);
        }
        rotate = walk(count, lines, rotate, c, s);
        for (int r = 0; r < size; ++r) a(row + r, k) = rotate.pivot[r];
    });
}

}  // namespace xel
