// f02apz_f: the eigenvalues of a real upper Hessenberg matrix, column-major.
#include "frame/ifail.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "xel/internal/f02.h"

void f02apz_f(Integer n, double eps, double a[], Integer lda, double wr[], double wi[], Integer cnt[], Integer* ifail)
{
    const xel::IfailReport report("F02APZ", ifail);
    if (!xel::find_hessenberg_eigenvalues(n, eps, {a, 1, lda}, xel::Eigenvalues(wr, wi), cnt)) return report.error(1);
    report.success();
}
