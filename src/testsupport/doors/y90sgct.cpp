// y90sgc: rounds a real matrix to fewer binary digits.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90sgc(char scope, Integer nbits, double a[], Integer tda, Integer m, Integer n)
{
    xel::testsupport::drop_digits<double>(scope, nbits, m, n, {a, tda});
}
