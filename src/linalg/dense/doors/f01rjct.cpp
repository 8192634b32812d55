// f01rjc: factorises a complex matrix as A = (R 0) P' by reflections.
#include "frame/report.hpp"
#include "linalg/dense/rq_factorisation.hpp"
#include "xel/f01.h"

void f01rjc(Integer m, Integer n, Complex a[], Integer tda, Complex theta[], XelError* fail)
{
    const xel::Report report("f01rjc", fail);
    if (n == 0) return report.success();
    if (!report.at_least("m", m, 0) || !report.at_least("n", n, "m", m) || !report.spans("tda", tda, "n", n)) return;

    xel::factorise_rq(m, n, a, tda, theta);
    report.success();
}
