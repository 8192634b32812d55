// Elliptic functions and integrals of complex argument. elliptic.hpp has the limits of the arguments.
#pragma once

#include "xel/types.h"

namespace xel::special {

struct ComplexJacobiFunctions {
    Complex sn, cn, dn;
};
// The Jacobian elliptic functions of the parameter m, 0 <= m <= 1.
ComplexJacobiFunctions jacobi_functions(Complex z, double m);

// The general integral of the second kind for Re z >= 0. False: it is infinite, or the iteration doesn't end.
bool second_kind_integral(Complex z, double akp, double a, double b, Complex& result);

}  // namespace xel::special
