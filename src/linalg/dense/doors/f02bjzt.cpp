// f02bjz: the eigenvectors of a pencil whose quasi-triangular form is known.
#include "linalg/dense/qz.hpp"
#include "xel/internal/f02.h"

void f02bjz(Integer n, double a[], Integer tda, double b[], Integer tdb, const Complex alfa[], const double beta[],
            double v[], Integer tdv)
{
    xel::find_eigenvectors({n, {a, tda}, {b, tdb}, {v, tdv}, true}, alfa, beta);
}
