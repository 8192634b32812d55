// f01bqc: modified Cholesky factorisation of a symmetric matrix; f01bqz, f01bqz_f: the same for other callers.
#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "linalg/dense/modified_cholesky.hpp"
#include "xel/f01.h"
#include "xel/internal/f01.h"

void f01bqc(Integer n, double* eps, double l[], double d[], Integer* k, XelError* fail)
{
    const xel::Report report("f01bqc", fail);
    if (!report.at_least("n", n, 1)) return;

    const Integer row = xel::factorise_modified(n, *eps, l, d);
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
