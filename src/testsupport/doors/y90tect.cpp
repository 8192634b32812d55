// y90tec: the inverse of what y90tdc forms.
#include "linalg/kernels/copies.hpp"
#include "testsupport/elimination_inverse.hpp"
#include "xel/y90.h"

void y90tec(Integer n, Integer k, Integer l, const double d[], const Integer piv[], const double a[], Integer tda,
            double v[], Integer tdv, double w[], Integer tdw)
{
    // The inverse routine exchanges rows of the multipliers in place, so it gets a copy in w and a
    // stays as it was.
    xel::copy_matrix<double>(n, n, {a, tda}, {w, tdw});
    xel::testsupport::form_elimination_inverse(n, {k - 1, l}, d, piv, {w, tdw}, {v, tdv});
}
