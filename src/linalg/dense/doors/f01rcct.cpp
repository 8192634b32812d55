// f01rcc: factorises a complex matrix as A = Q R by reflections.
#include "frame/report.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "xel/f01.h"

void f01rcc(Integer m, Integer n, Complex a[], Integer tda, Complex theta[], XelError* fail)
{
    const xel::Report report("f01rcc", fail);
    if (n == 0) return;
    if (!report.at_least("m", m, "n", n) || !report.at_least("n", n, 0) || !report.spans("tda", tda, "n", n)) return;

    xel::factorise_by_reflections<Complex>(m, n, {a, tda}, theta);
    report.success();
}
