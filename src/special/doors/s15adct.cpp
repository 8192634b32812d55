// s15adc: the complementary error function.
#include "special/error_function.hpp"
#include "xel/s15.h"

double s15adc(double x) { return xel::complementary_error_function(x); }
