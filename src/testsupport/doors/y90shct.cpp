// y90shc: copies or transposes a real matrix.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90shc(char trans, Integer m, Integer n, const double a[], Integer tda, double b[], Integer tdb)
{
    if (xel::same_letter(trans, 'C')) trans = 'N';
    xel::testsupport::copy_by_letter<double>(trans, m, n, {a, tda}, {b, tdb});
}
