// f01bqc: modified Cholesky factorisation of a symmetric matrix; f01bqz, f01bqz_f: the same for other callers.
#include <algorithm>
#include <cmath>

#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "linalg/dense/modified_cholesky.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f01.h"
#include "xel/internal/f01.h"

// The smallest element of D that passes is relative to G, but never below eps itself: a matrix whose elements are all
// below 1 would be changed for its unit alone. This power of two, by which it is multiplied meanwhile, changes no
// digits.
static double least_unit(std::ptrdiff_t n, const double l[], const double d[])
{
    const double size = std::max(xel::extremes(n * (n - 1) / 2, l).largest, xel::extremes(n, d).largest);
    return size > 0.0 && size < 1.0 ? std::ldexp(1.0, std::min(-std::ilogb(size), 1000)) : 1.0;
}

void f01bqc(Integer n, double* eps, double l[], double d[], Integer* k, XelError* fail)
{
    const xel::Report report("f01bqc", fail);
    if (!report.at_least("n", n, 1)) return;

    const double unit = least_unit(n, l, d);
    xel::scale(n * (std::ptrdiff_t{n} - 1) / 2, unit, l);
    xel::scale(n, unit, d);
    const Integer row = xel::factorise_modified(n, *eps, l, d);
    xel::scale(n, 1.0 / unit, d);
    *eps /= unit;
    *k = row == 0 ? 0 : row - 1;
    if (row != 0) return report.error<XE_MATRIX_NOT_ZERO>(*k);
    report.success();
}

void f01bqz(Integer n, double* eps, double l[], Integer, double d[], Integer* k)
{
    *k = xel::factorise_modified(n, *eps, l, d);
}

void f01bqz_f(Integer n, double* eps, double l[], Integer, double d[], Integer* ifail)
{
    const xel::IfailReport report("F01BQZ", ifail);
    const Integer row = xel::factorise_modified(n, *eps, l, d);
    if (row != 0) return report.error(row);
    report.success();
}
