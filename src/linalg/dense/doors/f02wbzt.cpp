// f02wby, f02wbz: a matrix times a vector, and the first rows of the orthogonal factor that f01qbc has left.
#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/dense/pivot_column.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/rotations.hpp"
#include "xel/internal/f02.h"

void f02wby(Integer nr, Integer nc, const double w[], Integer tdw, const double x[], double y[], double t[],
            Integer* ifail)
{
    std::fill_n(t, nr, 0.0);
    xel::general_product<double>(
        NoTranspose, {.origin = w, .pitch = tdw, .lines = nr, .length = nc, .below = nr, .above = nc}, 1.0, x, 0.0, t);
    std::copy_n(t, nr, y);
    *ifail = 0;
}

void f02wbz(Integer m, Integer n, const double a[], Integer tda, double q[], Integer tdq, double[], Integer* ifail)
{
    const xel::Workspace<double> cosines(n, 2);
    *ifail = !cosines;
    if (!cosines) return;

    double* const sines = cosines + n;
    for (std::ptrdiff_t k = 0; k < m; ++k) {
        // The rotations that made row k zero to the left and to the right of R are taken back, the last one first.
        const auto undo = [&](std::ptrdiff_t first, std::ptrdiff_t count) {
            for (std::ptrdiff_t j = 0; j < count; ++j) {
                const auto [c, s] = xel::rotation_of(-a[k * tda + first + j]);
                cosines[j] = c;
                sines[j] = s;
            }
            std::fill_n(q + k * tdq + first, count, 0.0);
            xel::rotate_pivot_column(k + 1, k, first, 1, count, {q, tdq}, cosines, sines);
        };
        for (std::ptrdiff_t i = 0; i <= k; ++i) q[i * tdq + k] = i == k;
        undo(m, n - m);
        undo(0, k);
    }
}
