// f01afc: turns the eigenvectors of the standard problem of f01aec into those
// of the definite one.
#include "linalg/dense/definite_pencil.hpp"
#include "xel/internal/f01.h"

void f01afc(Integer n, Integer m1, Integer m2, double b[], Integer tdb, double dl[], double z[], Integer tdz)
{
    if (m2 >= m1) xel::restore_eigenvectors(n, m2 - m1 + 1, b, tdb, dl, z + (m1 - 1), tdz);
}
