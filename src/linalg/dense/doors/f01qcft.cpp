// f01qcf_f: factorises a real column-major matrix as A = Q R by reflections.
#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "xel/internal/f01.h"

void f01qcf_f(Integer m, Integer n, double a[], Integer lda, double zeta[], Integer* ifail)
{
    const xel::IfailReport report("F01QCF", ifail);
    xel::ArgumentFaults faults("F01QCF", report);
    if (faults.require(m >= n, "M", m).require(n >= 0, "N", n).require(lda >= m, "LDA", lda).refuse(-1)) return;

    xel::factorise_by_reflections<double>(m, n, {a, 1, lda}, zeta);
    report.success();
}
