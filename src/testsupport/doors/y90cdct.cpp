// y90cdc: multiplies a matrix by a random unitary one.
#include "testsupport/random_matrices.hpp"
#include "xel/y90.h"

void y90cdc(char side, char init, Integer m, Integer n, Complex a[], Integer tda, Complex work[], Complex d[],
            Integer seed[])
{
    xel::testsupport::multiply_by_random_unitary<Complex>(side, init, m, n, {a, tda}, work, d, seed);
}
