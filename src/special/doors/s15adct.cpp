// s15adc: the complementary error function.
#include "special/error_function.hpp"
#include "xel/s15.h"

using namespace xel::special;

double s15adc(double x) { return complementary_error_function(x); }
