// f01qbc: factorises a real matrix as A = (R 0) P' by plane rotations.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/rotations.hpp"
#include "xel/internal/f01.h"

namespace {

// Rotations of one element of each line, in turn with others of the same line.
template <int R>
struct Rotate {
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
    xel::in_groups<8, 4>(k, true, true, [&](auto size, std::ptrdiff_t first) {
        xel::Lines<size, double, std::ptrdiff_t> lines{{}, -1};
        Rotate<size> rotate;
        for (int r = 0; r < size; ++r) {
            lines.first[r] = a + (first + r) * tda + last;
            rotate.pivot[r] = a[(first + r) * tda + k];
        }
        rotate = xel::walk(count, lines, rotate, c, s);
        for (int r = 0; r < size; ++r) a[(first + r) * tda + k] = rotate.pivot[r];
    });
}

}  // namespace

void f01qbc(Integer m, Integer n, const double a[], Integer tda, double c[], Integer tdc, double[], XelError* fail)
{
    const xel::Report report("f01qbc", fail);
    if (!report.spans("tda", tda, "n", n) || !report.spans("tdc", tdc, "n", n) || !report.at_least("m", m, 1) ||
        !report.spans("n", n, "m", m))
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
