/*
 * Runs matrix routines from three chapters, f01, f03 and f07, on matrices built once from the
 * sweep's order n. The calls don't depend on each other: those that apply or form a factor get
 * plain numbers in its place, not the result of an earlier factorization.
 */
#include "xel/f01.h"

#include "sweep/sweep.hpp"
#include "xel/f03.h"
#include "xel/f07.h"

SWEEP("f01", "f03", "f07")
{
    const Integer n = order(), m = n + 3;
    const Values a = general(n, n), tall = general(m, n), wide = general(n, m), square = general(m, m);

    CALL(f01aac, a, extent(n), n, out(n * n), extent(n));
    // One row more than the order: 4 by 3 for n = 3.
    CALL(f01adc, n, general(n + 1, n), extent(n));
    CALL(f01acc, n, general(n + 1, n), extent(n), work(n * n), extent(n), work(n), work());
    CALL(f01bnc, n, definite(n), extent(n), out(n));
    // The off-diagonal elements go in as a strict lower triangle, with the diagonal 2n apart from
    // them.
    CALL(f01bqc, extent(n), 1e-15, numbers(n * (n - 1) / 2), std::vector<double>(n, 2.0 * n), out());
    // Rows of width 1, 2 and 2 make the 5 stored elements.
    CALL(f01mcc, extent(3), list(4, 2, 5, 1, 3), 5, list(1, 2, 2), out(5), out(3));
    CALL(f01crc, tall, extent(m), extent(n));

    CALL(f01qcc, extent(m), n, tall, extent(n), out(n));
    CALL(f01rcc, extent(m), n, tall, extent(n), out(n));
    CALL(f01qjc, n, m, wide, extent(m), out(n));
    CALL(f01rjc, n, m, wide, extent(m), out(n));
    for (const Integer where : {Xel_ElementsSeparate, Xel_ElementsIn}) {
        CALL(f01qdc, Transpose, where, extent(m), n, tall, extent(n), numbers(n), n, tall, extent(n));
        CALL(f01rdc, ConjugateTranspose, where, extent(m), n, tall, extent(n), numbers(n), n, tall, extent(n));
        CALL(f01qec, where, extent(m), n, n, tall, extent(n), numbers(n));
        CALL(f01rec, where, extent(m), n, n, tall, extent(n), numbers(n));
        // These two ask for m rows of length m, so they need square where wide would be too small.
        CALL(f01qkc, where, n, m, m, square, extent(m), numbers(n));
        CALL(f01rkc, where, n, m, m, square, extent(m), numbers(n));
    }

    CALL(f03afc, n, a, extent(n), out(n), out(), out());
    CALL(f03ahc, n, a, extent(n), out(n), out(), out());
    CALL(f03aec, n, definite(n), extent(n), out(n), out(), out());
    CALL(f03abc, definite(n), extent(n), n, out(), out(n));
    CALL(f07fdc, UpperTriangle, n, definite(n), extent(n), out());
}
