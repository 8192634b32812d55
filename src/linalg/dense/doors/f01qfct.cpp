// f01qfc: factorises a real matrix as A P = Q R by reflections, where P interchanges columns.
#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f01.h"

namespace {

// The norms of the columns: at first, and of what the steps have not reduced yet.
struct ColumnNorms {
    double *initial, *remaining;

    double relative(Integer j) const { return remaining[j] / initial[j]; }
    void move(Integer from, Integer to) const
    {
        std::swap(initial[from], initial[to]);
        remaining[to] = remaining[from];
    }
};

// The first of the columns k, ..., n-1 with the largest remaining norm, itself or relative to the initial one.
Integer find_pivot(bool relative, Integer k, Integer n, const ColumnNorms& norms)
{
    Integer pivot = k;
    double largest = 0.0;
    for (Integer j = k; j < n; ++j) {
        if (relative && !(norms.initial[j] > 0.0)) continue;
        const double size = relative ? norms.relative(j) : norms.remaining[j];
        if (size > largest) {
            largest = size;
            pivot = j;
        }
    }
    return pivot;
}

// Takes the element that has just moved into row k of R out of the norm of column j; anew where that would cancel.
void reduce_norm(Integer m, Integer k, Integer j, const double* a, std::ptrdiff_t tda, const ColumnNorms& norms)
{
    double& norm = norms.remaining[j];
    if (!(norm > 0.0)) return;
    const double t = std::fabs(a[k * tda + j]) / norm, left = std::max(0.0, (1.0 - t) * (1.0 + t));
    const double ratio = norms.relative(j);
    if (1.0 + 0.01 * left * ratio * ratio > 1.0) norm *= std::sqrt(left);
    else norm = xel::norm(m - k - 1, {a + (k + 1) * tda + j, tda});
}

}  // namespace

void f01qfc(const char* pivot, Integer m, Integer n, double a[], Integer tda, double zeta[], Integer perm[],
            double work[], Integer* ifail)
{
    const int choice = *pivot | 0x20;
    const bool legal = (choice == 'c' || choice == 's') && m >= 0 && n >= 0 && tda >= n;
    *ifail = legal ? 0 : -1;
    const Integer steps = std::min(m, n);
    if (!legal || steps == 0) return;

    const std::ptrdiff_t stride = tda;
    const ColumnNorms norms{work, work + n};
    for (Integer j = 0; j < n; ++j) norms.initial[j] = norms.remaining[j] = xel::norm(m, {a + j, stride});

    for (Integer k = 0; k < steps; ++k) {
        const Integer p = find_pivot(choice == 's', k, n, norms);
        perm[k] = p + 1;
        if (p > k) {
            xel::exchange(m, {a + k, stride}, {a + p, stride});
            norms.move(k, p);
        }
        xel::reflect_column<double>(m, n, k, xel::precision * norms.initial[k], {a, stride}, zeta[k]);
        if (k + 1 == m) return;
        for (Integer j = k + 1; j < n; ++j) reduce_norm(m, k, j, a, stride, norms);
    }
}
