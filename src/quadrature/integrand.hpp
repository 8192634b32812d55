// The caller's integrand, in either of its forms.
#pragma once

#include "frame/callers_function.hpp"
#include "xel/d01.h"

namespace xel::quadrature {

using Integrand = CallersFunction<double(double)>;
using PointIntegrand = CallersFunction<double(Integer, const double*)>;  // the number of coordinates, and these

}  // namespace xel::quadrature
