// f01lzc: reduces a real upper triangular matrix to an upper bidiagonal one by plane rotations.
#include "frame/report.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/qr_updates.hpp"
#include "xel/internal/f01.h"

// Works in c on the upper triangle, row by row. Rotations of neighbouring columns clear a row up
// to its superdiagonal element, and row rotations then restore the triangle. On request the column
// rotations are applied to z, the row rotations to b and y, and the tangents are kept beneath the
// diagonal of c. Until their final values arrive, the free ends of d and e hold the cosines and
// sines of the current step.
void f01lzc(Integer n, const double a[], Integer tda, double c[], Integer tdc, Boolean wantb, double b[], Boolean wantq,
            Boolean wanty, double y[], Integer tdy, Integer ly, Boolean wantz, double z[], Integer tdz, Integer ncz,
            double d[], double e[], XelError* fail)
{
    const xel::Report report("f01lzc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdc", tdc, "n", n)) return;
    // The sizes of y and z are tested only when these are wanted, so a caller who skips them may
    // pass anything there.
    if (wanty && (!report.at_least("ly", ly, 1) || !report.spans("tdy", tdy, "n", n))) return;
    if (wantz && (!report.at_least("ncz", ncz, 1) || !report.spans("tdz", tdz, "ncz", ncz))) return;

    if (c != a) xel::copy_region(xel::upper_triangle, n, n, a, tda, c, tdc);
    const xel::MatrixView<double> r{c, tdc};
    d[0] = r(0, 0);
    // One row has no superdiagonal, and the closing lines would read row -1.
    if (n == 1) return;

    // Row j is reduced by rotations of neighbouring columns, the last ones first. Each makes an element beneath the
    // diagonal, which a rotation of the same two rows takes away.
    for (std::ptrdiff_t j = 0; j + 2 < n; ++j) {
        const std::ptrdiff_t first = j + 1;
        const Integer order = n - first;
        // The rotations of this step fill d and e from first to n - 2, which lies behind the
        // results already stored.
        double *const cosines = d + first, *const sines = e + first;
        const xel::RotationSequence<double> rotations{.pivot = VariablePivot,
                                                      .direction = BackwardSequence,
                                                      .k1 = 1,
                                                      .k2 = order,
                                                      .c = cosines,
                                                      .s = sines,
                                                      .skip_identities = true};

        // Each rotation moves the last remaining element into its left neighbour: with order = 3,
        // k = 1 clears the third element and k = 0 the second, so that only r(j, first) is left.
        for (std::ptrdiff_t k = order - 2; k >= 0; --k)
            xel::store(xel::annihilate(r(j, first + k), r(j, first + k + 1)), cosines[k], sines[k]);
        // z takes the column rotations, so it comes before the triangle is treated; b, y and the
        // tangents come after it.
        if (wantz) xel::rotate_rows(rotations, order, ncz, z + first * tdz, tdz);

        const xel::TriangularFactor<double> rest{r.from(first, first), order, 1, order};
        xel::rotate_triangle_columns(rest, cosines, sines, xel::Rotations::given);
        if (wantb) xel::rotate_rows(rotations, order, 1, b + first, 1);
        if (wanty) xel::rotate_columns(rotations, ly, order, y + first, tdy);
        // Column j is free beneath the diagonal; for j = 0 the tangents start at r(2, 0).
        if (wantq)
            for (std::ptrdiff_t k = 0; k + 1 < order; ++k) r(first + k + 1, j) = sines[k] / cosines[k];

        d[first] = r(first, first);
        e[first] = r(j, first);
    }
    // Row n - 2 has a single element beside its diagonal and needs no rotation. e[i] belongs to
    // the column of d[i], so e[0] is not set.
    d[n - 1] = r(n - 1, n - 1);
    e[n - 1] = r(n - 2, n - 1);
    report.success();
}
