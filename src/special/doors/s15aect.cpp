// s15aec: the error function.
#include "special/error_function.hpp"
#include "xel/s15.h"

using namespace xel::special;

double s15aec(double x) { return error_function(x); }
