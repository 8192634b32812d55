// f04mcz: f04mcc without checks, for matrices in any storage order; f04mcx solves with L alone, f04mcy with D and
// f04mcw with L'; f04mcv copies a matrix.
#include "linalg/dense/envelope.hpp"
#include "xel/internal/f04.h"

// Each pair of steps goes into a view, so the two matrices may be stored in different orders. The
// unnamed arguments have no effect.
void f04mcv(Integer n, Integer nrhs, const double b[], Integer sb1, Integer sb2, Integer, double alpha, double x[],
            Integer sx1, Integer sx2, Integer)
{
    const xel::MatrixView<const double> from{b, sb1, sb2};
    const xel::MatrixView<double> to{x, sx1, sx2};
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < nrhs; ++j) to(i, j) = alpha * from(i, j);
}

void f04mcz(Integer n, const double al[], Integer, const double d[], const Integer row[], Integer nrhs,
            const double b[], Integer sb1, Integer sb2, Integer lb, Xel_SkylineSolve selct, double x[], Integer sx1,
            Integer sx2, Integer lx)
{
    // This comes before the copy, so that an unknown system leaves x as it was instead of filled
    // with b.
    if (selct < Xel_LDLTX || selct > Xel_LTX) return;
    // The factor 1.0 makes this a plain copy, which the solver then overwrites with the solution.
    f04mcv(n, nrhs, b, sb1, sb2, lb, 1.0, x, sx1, sx2, lx);
    xel::solve_envelope(selct, n, {al, d, row}, nrhs, {x, sx1, sx2});
}

void f04mcx(Integer n, const double al[], Integer lal, const Integer row[], Integer nrhs, const double b[], Integer sb1,
            Integer sb2, Integer lb, double x[], Integer sx1, Integer sx2, Integer lx)
{
    // D may be null here, since uses_diagonal is false for Xel_LX and the division is left out.
    f04mcz(n, al, lal, nullptr, row, nrhs, b, sb1, sb2, lb, Xel_LX, x, sx1, sx2, lx);
}

void f04mcw(Integer n, const double al[], Integer lal, const Integer row[], Integer nrhs, const double b[], Integer sb1,
            Integer sb2, Integer lb, double x[], Integer sx1, Integer sx2, Integer lx)
{
    // Xel_LTX runs only the backward substitution, which doesn't read D either.
    f04mcz(n, al, lal, nullptr, row, nrhs, b, sb1, sb2, lb, Xel_LTX, x, sx1, sx2, lx);
}

void f04mcy(Integer n, const double d[], Integer nrhs, const double b[], Integer sb1, Integer sb2, Integer lb,
            double x[], Integer sx1, Integer sx2, Integer lx)
{
    // None of the systems of solve_envelope stands for D alone, so the rows are divided directly.
    f04mcv(n, nrhs, b, sb1, sb2, lb, 1.0, x, sx1, sx2, lx);
    xel::divide_rows(n, d, nrhs, {x, sx1, sx2});
}
