// f01adf_f: the inverse of a symmetric positive-definite matrix, column-major.
#include "frame/ifail.hpp"
#include "linalg/dense/inverse_beneath.hpp"
#include "xel/internal/f01.h"

// Runs a chain of tests in which the first fault decides the code: 2 for an illegal n or ia, 1 for
// an inversion that fails.
Integer f01adf_f(Integer n, double a[], Integer ia, Integer* ifail)
{
    const xel::IfailReport report("F01ADF", ifail);
    // ia has to exceed n, not just reach it: n = 4 needs ia of 5 or more.
    if (n < 0) report.error(2, " ** On entry, N.lt.0: N = %16ld", n);
    else if (ia <= n) report.error(2, " ** On entry, IA.lt.N + 1: IA, N = %16ld,%16ld", ia, n);
    else if (!xel::invert_beneath(n, {a, 1, ia})) report.error(1, " ** Matrix A is not positive-definite.");
    else report.success();
    return *ifail;
}
