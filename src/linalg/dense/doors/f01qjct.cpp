// f01qjc: factorises a real matrix as A = (R 0) P' by reflections.
#include "frame/report.hpp"
#include "linalg/dense/rq_factorisation.hpp"
#include "xel/f01.h"

void f01qjc(Integer m, Integer n, double a[], Integer tda, double zeta[], XelError* fail)
{
    const xel::Report report("f01qjc", fail);
    if (!report.at_least("m", m, 0) || !report.at_least("n", n, "m", m) || !report.spans("tda", tda, "n", n)) return;

    xel::factorise_rq(m, n, a, tda, zeta);
    report.success();
}
