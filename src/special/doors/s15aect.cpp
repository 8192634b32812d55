// s15aec: the error function.
#include "special/error_function.hpp"
#include "xel/s15.h"

double s15aec(double x) { return xel::error_function(x); }
