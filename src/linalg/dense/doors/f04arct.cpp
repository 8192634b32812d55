// f04arc: solves A x = b for a real general matrix and one right-hand side.
#include <algorithm>

#include "frame/report.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "xel/f04.h"

void f04arc(Integer n, double a[], Integer tda, const double b[], double x[], XelError* fail)
{
    const xel::Report report("f04arc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    std::copy_n(b, n, x);
    report.conclude(xel::solve_general<double>(n, 1, {a, tda}, {x, 1}));
}
