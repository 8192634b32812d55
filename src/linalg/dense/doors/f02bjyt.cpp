// f02bjy: the eigenvalues of a quasi-triangular pencil.
#include "linalg/dense/qz.hpp"
#include "xel/internal/f02.h"

void f02bjy(Integer n, double a[], Integer tda, double b[], Integer tdb, Complex alfa[], double beta[], Boolean wantv,
            double v[], Integer tdv)
{
    xel::find_eigenvalues({n, {a, tda}, {b, tdb}, {v, tdv}, wantv != 0}, alfa, beta);
}
