// The Airy function of a complex argument.
#pragma once

#include "special/wide_complex.hpp"

namespace xel::special {

enum class AiryKind { function, derivative };

// Ai(z) or Ai'(z), scaled or not by e^zeta with zeta = 2/3 z^(3/2). Returns 1 when the value underflowed and became 0,
// 0, or an overflow.
Integer airy(Complex z, AiryKind kind, bool scaled, Complex& value);

// ---- Its parts, for the uniform expansions ----

// Ai(z) or Ai'(z) by the power series, for |z| <= 1.
Complex airy_series(Complex z, AiryKind kind);

// zeta, and what its nearest numbers leave out: it moves the phase of the waves where z is negative.
struct AiryExponent {
    Complex zeta, rest;
};
AiryExponent airy_exponent(Complex z);

// e^zeta Ai(z) or e^zeta Ai'(z).
Complex scaled_airy(Complex z, AiryExponent exponent, AiryKind kind);

}  // namespace xel::special
