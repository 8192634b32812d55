// f01qcc: factorises a real matrix as A = Q R by reflections.
#include "frame/report.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "xel/f01.h"

void f01qcc(Integer m, Integer n, double a[], Integer tda, double zeta[], XelError* fail)
{
    const xel::Report report("f01qcc", fail);
    if (!report.at_least("m", m, "n", n) || !report.at_least("n", n, 0) || !report.spans("tda", tda, "n", n)) return;

    xel::factorise_by_reflections<double>(m, n, {a, tda}, zeta);
    report.success();
}
