// f04adc: solves A X = B for a complex general matrix.
#include "frame/report.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "linalg/dense/lu_solve.hpp"
#include "xel/f04.h"

// Solves through solve_general after checking the sizes.
void f04adc(Integer n, Integer nrhs, Complex a[], Integer tda, const Complex b[], Integer tdb, Complex x[], Integer tdx,
            XelError* fail)
{
    const xel::Report report("f04adc", fail);
    if (!xel::accepts_system(report, n, nrhs, tda, tdb) || !report.spans("tdx", tdx, "nrhs", nrhs)) return;

    // The solver receives one array for right-hand sides and solution, so B is copied to x first
    // and the const b stays unchanged; a is passed on as writable.
    xel::copy_region(xel::whole_matrix, n, nrhs, b, tdb, x, tdx);
    report.conclude(xel::solve_general<Complex>(n, nrhs, {a, tda}, {x, tdx}));
}
