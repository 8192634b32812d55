// y90tdc: the matrix by which balancing and elimination transformed another one.
#include "linalg/dense/elementary_reduction.hpp"
#include "xel/y90.h"

void y90tdc(Integer n, Integer k, Integer l, const double d[], const Integer piv[], const double a[], Integer tda,
            double v[], Integer tdv)
{
    const xel::ActiveRange active{k - 1, l};
    const xel::MatrixView<double> factor{v, tdv};
    xel::form_elimination_factor(n, active, piv, {a, tda}, factor);
    xel::undo_balancing({true, true}, RightSide, n, active, d, n, factor);
}
