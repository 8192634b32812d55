// Bessel functions of real order >= 0 and complex argument, over the whole plane.
//
// Each fills y with the function of the orders order, order + 1, ..., and returns how many members underflowed and
// became 0, or a negative failure. The range of arguments is for the caller to check (precise_range, whole_range).
#pragma once

#include <span>

#include "special/bessel_engines.hpp"

namespace xel::special {

Integer bessel_i(Complex z, double order, bool scaled, std::span<Complex> y);  // scaled: e^-|Re z| I
Integer bessel_k(Complex z, double order, bool scaled, std::span<Complex> y);  // scaled: e^z K, z != 0
Integer bessel_j(Complex z, double order, bool scaled, std::span<Complex> y);  // scaled: e^-|Im z| J

// The Hankel function of kind 1 or 2, z != 0; scaled: e^-iz H1, e^iz H2.
Integer hankel(Integer kind, Complex z, double order, bool scaled, std::span<Complex> y);

// Y for z != 0; scaled: e^-|Im z| Y. work: as long as y.
Integer bessel_y(Complex z, double order, bool scaled, std::span<Complex> y, std::span<Complex> work);

}  // namespace xel::special
