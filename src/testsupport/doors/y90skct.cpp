// y90skc: makes a matrix symmetric.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90skc(char uplo, double a[], Integer tda, Integer n) { xel::testsupport::symmetrise<double>(uplo, n, {a, tda}); }
