// f01qaw, f01qax, f01qay, f01qaz: guarded reflections and the vector operations under them.
#include <cmath>

#include "linalg/dense/guarded_reflections.hpp"
#include "xel/internal/f01.h"

namespace {

// Whether x y would underflow for a |x| < 1; small is the least number that counts.
bool vanishes(double x, double y) { return std::fabs(x) < 1.0 && std::fabs(y) < xel::smallest / std::fabs(x); }

}  // namespace

void f01qaw(Integer n, double x[], double alpha, const double y[], Boolean check)
{
    if (!check) return xel::axpy(n, -alpha, y, x);
    if (alpha == 0.0) return;
    for (Integer i = 0; i < n; ++i)
        if (!vanishes(alpha, y[i])) x[i] -= alpha * y[i];
}
void f01qaw_f(Integer n, double x[], double alpha, const double y[], Boolean check) { f01qaw(n, x, alpha, y, check); }

double f01qax(Integer, Integer n, double beta, Boolean add, const double x[], const double y[], Boolean check)
{
    for (Integer i = 0; i < n; ++i) {
        if (check && x[i] != 0.0 && vanishes(x[i], y[i])) continue;
        beta += add ? x[i] * y[i] : -(x[i] * y[i]);
    }
    return beta;
}

void f01qay(Integer n, double x[], Boolean havenorm, double* zeta, double tol, double, double big)
{
    if (n <= 1) return;
    if (havenorm && *zeta < big) *zeta = xel::make_guarded_reflection(n - 1, x[0], x + 1, tol, *zeta);
    else *zeta = xel::make_guarded_reflection(n - 1, x[0], x + 1, tol);
}

void f01qaz(Integer n, const double u[], double zeta, double y[])
{
    if (n > 1) xel::reflect_guarded(n - 1, zeta, u + 1, y[0], y + 1);
}
