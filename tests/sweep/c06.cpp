/*
 * Sweeps the transforms of c06 and their helpers, after c06gzc has filled the tables trig and
 * trigm that many of the calls read.
 */
#include "xel/c06.h"

#include "sweep/sweep.hpp"

SWEEP("c06")
{
    // n is 60 where each allocation is made to fail in turn, and 600 where order() gives 75 to
    // compare vector units. rows holds m rows of n elements.
    const Integer n = order() == 4 ? 60 : 600, m = 5;
    const Values x = numbers(n), y = numbers(n), rows = numbers(m * n);
    std::vector<double> trig(2 * n), trigm(2 * m);
    c06gzc(n, trig.data(), nullptr);
    c06gzc(m, trigm.data(), nullptr);

    CALL(c06eac, extent(n), x);
    CALL(c06ebc, extent(n), x);
    CALL(c06ecc, extent(n), x, y);
    CALL(c06ekc, Xel_Convolution, extent(n), x, y);
    CALL(c06gzc, extent(n), out(2 * n));
    CALL(c06fpc, extent(m), extent(n), rows, trig);
    CALL(c06fqc, extent(m), extent(n), rows, trig);
    CALL(c06frc, extent(m), extent(n), rows, rows, trig);
    CALL(c06fuc, extent(m), extent(n), rows, rows, trigm, trig);
    CALL(c06hac, extent(m), extent(n), rows, trig);
    // 305 elements for n = 60, where the other calls with rows take 300.
    CALL(c06hbc, extent(m), extent(n), numbers(m * (n + 1)), trig);
    for (const Integer direct : {Xel_ForwardTransform, Xel_BackwardTransform}) {
        CALL(c06hcc, direct, extent(m), extent(n), rows, trig);
        CALL(c06hdc, direct, extent(m), extent(n), rows, trig);
    }
    CALL(c06gbc, extent(n), x);
    CALL(c06gqc, extent(m), extent(n), rows);
    CALL(c06gcc, extent(n), y);
    CALL(c06gsc, extent(m), extent(n), rows, out(m * n), out(m * n));
}
