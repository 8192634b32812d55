// f08jex, f08jex_f: the eigenvalues of a symmetric 2 by 2 matrix.
#include "linalg/factor/small_symmetric.hpp"
#include "xel/internal/f08.h"

void f08jex(double a, double b, double c, double* rt1, double* rt2)
{
    const auto [larger, smaller] = xel::eigenvalues_of(a, b, c);
    *rt1 = larger;
    *rt2 = smaller;
}

void f08jex_f(double a, double b, double c, double* rt1, double* rt2) { f08jex(a, b, c, rt1, rt2); }
