// What the boundary-value solvers are built on, as functions of their own.
#include <algorithm>

#include "ode/linear_conditions.hpp"
#include "ode/mesh_formulas.hpp"
#include "xel/internal/d02.h"

// Works on a copy of c in w, so c survives. The points begin at x[i - j] and the scale is the
// interval before x[i]: i = 5 and j = 2 give x[3] and x[5] - x[4].
void d02raw(const Integer* i, const Integer* k, const Integer* j, double w[], const double c[], const double x[],
            Integer, double xbar, double d[])
{
    std::copy_n(c, *k, w);
    xel::ode::find_weights(*k, x + *i - *j, xbar, x[*i] - x[*i - 1], d, w);
}

void d02rax(Integer k1, Integer k2, Integer k3, Integer N, Integer n, double c[], const double x[], Integer,
            const double y[], double ymid[], Integer, double d[], double w[], Integer* ifail)
{
    // Widened before multiplying, against overflow. With k1 = 2, k2 = 3 and k3 = 1, count is 7, so
    // N must be at least 6.
    const std::ptrdiff_t count = std::ptrdiff_t{k1} * k2 + k3, points = std::ptrdiff_t{N} + 1;
    *ifail = k1 < 1 || k2 < 1 || count > points;
    if (*ifail != 0) return;
    std::fill_n(c, k3, 0.0);
    xel::ode::apply_at_midpoints(count, c, points, x, n, y, ymid, d, w);
}

void d02gbz(const double c[], const double d[], Integer n, double cs[], double ds[], Integer* info, double mark[])
{
    *info = xel::ode::first_dependent(n, c, d, cs, ds, mark);
}
