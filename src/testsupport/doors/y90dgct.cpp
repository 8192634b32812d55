// y90dgc: rounds a complex matrix to fewer binary digits.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90dgc(char type, Integer nlost, Complex a[], Integer tda, Integer m, Integer n)
{
    xel::testsupport::drop_digits<Complex>(type, nlost, m, n, {a, tda});
}
