// y90shf: copies or transposes a real matrix.
#include "testsupport/matrix_tools.hpp"
#include "xel/internal/y90.h"

void y90shf(const char* trans, Integer m, Integer n, const double a[], Integer tda, double b[], Integer tdb)
{
    const char op = xel::same_letter(*trans, 'T') ? 'T' : 'N';
    xel::testsupport::copy_by_letter<double>(op, m, n, {a, tda}, {b, tdb});
}
