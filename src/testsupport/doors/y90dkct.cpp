// y90dkc: makes a matrix Hermitian.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90dkc(char uplo, Complex a[], Integer tda, Integer n)
{
    xel::testsupport::symmetrise<Complex>(uplo, n, {a, tda});
}
