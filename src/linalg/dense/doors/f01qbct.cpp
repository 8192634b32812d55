// f01qbc: factorises a real matrix as A = (R 0) P' by plane rotations.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/pivot_column.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/rotations.hpp"
#include "xel/internal/f01.h"

namespace {

// Rotates column k with each of the columns last, last - 1, ..., last - count + 1 in the rows above row k, with the
// rotations that take the elements of row k into its diagonal.
void reduce_row(std::ptrdiff_t k, std::ptrdiff_t last, std::ptrdiff_t count, double* a, std::ptrdiff_t tda, double* c,
                double* s)
{
    double* const row = a + k * tda;
    for (std::ptrdiff_t j = 0; j < count; ++j) {
        const xel::Rotation<double> rotation = xel::annihilate(row[k], row[last - j]);
        c[j] = rotation.c;
        s[j] = rotation.s;
    }
    xel::rotate_pivot_column(k, k, last, -1, count, {a, tda}, c, s);
}

}  // namespace

void f01qbc(Integer m, Integer n, const double a[], Integer tda, double c[], Integer tdc, double[], XelError* fail)
{
    const xel::Report report("f01qbc", fail);
    if (!report.spans("tda", tda, "n", n) || !report.spans("tdc", tdc, "n", n) || !report.at_least("m", m, 1) ||
        !report.at_least("n", n, "m", m))
        return;
    const xel::Workspace<double> rotations(n, 2);
    if (!rotations) return report.out_of_memory();

    if (c != a) xel::copy_region(xel::whole_matrix, m, n, a, tda, c, tdc);
    for (std::ptrdiff_t k = m - 1; k >= 0; --k) {
        reduce_row(k, k - 1, k, c, tdc, rotations, rotations + n);
        reduce_row(k, n - 1, n - m, c, tdc, rotations, rotations + n);
    }
    report.success();
}
