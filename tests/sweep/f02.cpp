/*
 * Calls the f02 functions once each on matrices whose sizes all derive from order(). The inputs
 * are made first and shared by the calls, and the results go to arrays sized from the same
 * numbers. Matrices are stored by rows, so the extent that follows a matrix is its number of
 * columns: tall has m rows but is passed with extent(n).
 */
#include "xel/f02.h"

#include "sweep/sweep.hpp"

SWEEP("f02")
{
    const Integer n = order(), m = n + 3, columns = 2;
    const Values a = general(n, n), b = general(n, columns), tall = general(m, n), r = triangle(n);

    CALL(f02aac, n, a, extent(n), out(n));
    CALL(f02abc, n, a, extent(n), out(n), out(n * n), extent(n));
    CALL(f02adc, n, a, extent(n), definite(n), extent(n), out(n));
    CALL(f02aec, n, a, extent(n), definite(n), extent(n), out(n), out(n * n), extent(n));
    CALL(f02awc, n, a, extent(n), out(n));
    CALL(f02axc, n, definite(n), extent(n), out(n), out(n * n), extent(n));

    CALL(f02afc, n, a, extent(n), out(n), work(n));
    CALL(f02agc, n, a, extent(n), out(n), out(n * n), extent(n), work(n));
    // No modulus is below zero, so 0.0 to 1e6 takes in all eigenvalues up to that size, and there
    // must be room for n vectors. Real parts can be negative, so the next call starts its range at
    // -1e6.
    CALL(f02ecc, Xel_Select_Modulus, n, a, extent(n), 0.0, 1e6, extent(n), out(), out(n), out(n * n), extent(n));
    CALL(f02gcc, Xel_Select_RealPart, n, a, extent(n), -1e6, 1e6, extent(n), out(), out(n), out(n * n), extent(n));
    CALL(f02bjc, n, a, extent(n), definite(n), extent(n), 0.0, out(n), out(n), TRUE, out(n * n), extent(n), work(n));

    CALL(f02wec, extent(m), n, tall, extent(n), columns, general(m, columns), extent(columns), TRUE, out(m * m),
         extent(m), out(n), TRUE, out(n * n), extent(n), work(), work(n), work());
    CALL(f02xec, extent(m), n, tall, extent(n), columns, general(m, columns), extent(columns), TRUE, out(m * m),
         extent(m), out(n), TRUE, out(n * n), extent(n), work(), work(n), work());
    CALL(f02wuc, n, r, extent(n), columns, b, extent(columns), TRUE, out(n * n), extent(n), out(n), TRUE, work(),
         work(n), work());
    CALL(f02xuc, n, r, extent(n), columns, b, extent(columns), TRUE, out(n * n), extent(n), out(n), TRUE, work(),
         work(n), work());

    CALL(f02swc, n, r, extent(n), out(n), out(n), columns, b, extent(columns), TRUE, out(n * n), extent(n));
    CALL(f02uwc, n, r, extent(n), out(n), out(n), columns, b, extent(columns), TRUE, out(n * n), extent(n));
    CALL(f02sxc, n, r, extent(n), columns, b, extent(columns));
    CALL(f02uxc, n, r, extent(n), columns, b, extent(columns));
    // The middle matrix lies across: it has two rows of n and goes with extent(n), while b on
    // either side of it has n rows of two.
    CALL(f02syc, extent(n), numbers(n), numbers(n), columns, b, extent(columns), extent(columns), general(columns, n),
         extent(n), columns, b, extent(columns), work(), work());
    CALL(f02uyc, extent(n), numbers(n), numbers(n), columns, b, extent(columns), extent(columns), general(columns, n),
         extent(n), columns, b, extent(columns), work(), work());
}
