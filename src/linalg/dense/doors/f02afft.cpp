// f02aff_f: all eigenvalues of a real general matrix, column-major.
#include "frame/ifail.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "xel/internal/f02.h"

void f02aff_f(double a[], Integer ia, Integer n, double rr[], double ri[], Integer intger[], Integer* ifail)
{
    const xel::IfailReport report("F02AFF", ifail);
    if (!xel::find_general_eigenvalues(n, {a, 1, ia}, xel::Eigenvalues(rr, ri), intger, rr)) return report.error(1);
    report.success();
}
