// y90dhc: copies or transposes a complex matrix.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90dhc(char op, Integer m, Integer n, const Complex a[], Integer tda, Complex b[], Integer tdb)
{
    xel::testsupport::copy_by_letter<Complex>(op, m, n, {a, tda}, {b, tdb});
}
