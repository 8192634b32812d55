// f03afc: factorises a real matrix as P A = L U and finds its determinant.
#include "linalg/dense/determinant_lu.hpp"
#include "xel/f03.h"

void f03afc(Integer n, double a[], Integer tda, Integer pivot[], double* det_mant, Integer* det_exp, XelError* fail)
{
    xel::factorise_with_determinant(xel::Report("f03afc", fail), n, a, tda, pivot, det_mant, det_exp);
}
