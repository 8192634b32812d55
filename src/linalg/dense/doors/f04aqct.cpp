// f04aqc, f04aqz: solve a system with the factors of f01bqc.
#include "linalg/dense/modified_cholesky.hpp"
#include "xel/internal/f04.h"

void f04aqc(Integer n, const double l[], const double d[], const double b[], double x[])
{
    xel::solve_modified(n, l, d, b, x);
}

void f04aqz(Integer n, Integer, const double l[], const double d[], const double b[], double x[])
{
    xel::solve_modified(n, l, d, b, x);
}
