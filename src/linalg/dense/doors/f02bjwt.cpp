// f02bjw: reduces A to upper Hessenberg and B to upper triangular form.
#include "linalg/dense/qz.hpp"
#include "xel/internal/f02.h"

void f02bjw(Integer n, double a[], Integer tda, double b[], Integer tdb, Boolean wantv, double v[], Integer tdv)
{
    xel::reduce_pencil({n, {a, tda}, {b, tdb}, {v, tdv}, wantv != 0});
}
