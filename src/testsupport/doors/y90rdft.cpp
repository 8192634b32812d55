// y90rdf: multiplies a matrix by a random orthogonal one.
#include "testsupport/random_matrices.hpp"
#include "xel/internal/y90.h"

void y90rdf(const char* side, const char* init, Integer m, Integer n, double a[], Integer tda, double v[], double sgn[],
            Integer seed[])
{
    xel::testsupport::multiply_by_random_unitary<double>(*side, *init, m, n, {a, tda}, v, sgn, seed);
}
