// f02uwc: reduces a complex upper triangular matrix to real bidiagonal form by plane rotations.
#include "linalg/dense/rotation_doors.hpp"
#include "xel/f02.h"

namespace {

// The factor of modulus 1 that makes z real; z becomes its product with that.
Complex make_real(Complex& z)
{
    const auto [c, s] = xel::annihilate(z.re, z.im);
    z.im = 0.0;
    return {c, -s};
}

// Scales rows and columns until the bidiagonal matrix is real. The diagonal of q receives what its columns are to be
// multiplied by, and the superdiagonal of a what f02uxc needs.
void make_real(Integer n, const xel::MatrixView<Complex>& a, double d[], double e[], Integer ncoly,
               const xel::MatrixView<Complex>& y, bool want_q, const xel::MatrixView<Complex>& q)
{
    for (Integer j = 0; j < n; ++j) {
        const Complex row_factor = make_real(a(j, j));
        d[j] = a(j, j).re;
        if (ncoly > 0) xel::scale(ncoly, row_factor, &y(j, 0));
        if (want_q) q(j, j) = xel::conjugate(row_factor);
        if (j + 1 == n) return;

        Complex& beside = a(j, j + 1);
        beside *= row_factor;
        const Complex column_factor = make_real(beside);
        e[j] = beside.re;
        beside = xel::conjugate(column_factor);
        a(j + 1, j + 1) *= column_factor;
    }
}

}  // namespace

void f02uwc(Integer n, Complex a[], Integer tda, double d[], double e[], Integer ncoly, Complex y[], Integer tdy,
            Boolean wantq, Complex q[], Integer tdq, XelError* fail)
{
    const xel::Report report("f02uwc", fail);
    if (!xel::accepts_reduction(report, n, tda, ncoly, tdy, wantq, tdq)) return;
    const xel::Workspace<Complex> sines(n);
    if (!sines) return report.out_of_memory();

    const xel::MatrixView<Complex> r{a, tda}, right{y, tdy}, left{q, tdq};
    xel::reduce_by_rotations<Complex>(n, r, {e, sines}, ncoly, right, wantq, left);
    make_real(n, r, d, e, ncoly, right, wantq, left);
    if (wantq) {
        // d lends its place to the cosines.
        xel::form_left_factor<Complex>(n, left, {d, sines});
        for (Integer j = 0; j < n; ++j) d[j] = r(j, j).re;
    }
    report.success();
}
