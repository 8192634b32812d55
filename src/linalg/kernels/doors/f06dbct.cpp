// f06dbc: sets every element of an integer vector to a value.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06dbc(Integer n, Integer value, Integer x[], Integer incx) { xel::fill(n, value, {x, incx}); }
