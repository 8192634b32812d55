// f03ahc: factorises a complex matrix as P A = L U and finds its determinant.
#include "linalg/dense/determinant_lu.hpp"
#include "xel/f03.h"

void f03ahc(Integer n, Complex a[], Integer tda, Integer pivot[], Complex* det_mant, Integer* det_exp, XelError* fail)
{
    xel::factorise_with_determinant(xel::Report("f03ahc", fail), n, a, tda, pivot, det_mant, det_exp);
}
