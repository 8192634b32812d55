// The uniform expansions of Bessel functions for large order: Debye's, in elementary functions, and Olver's, in Airy
// functions, which holds near the imaginary axis as well, where the zeros are.
#pragma once

#include "special/bessel_engines.hpp"

namespace xel::special {

// Debye's expansion for Re z >= 0, p = (1 + (z / order)^2)^(-1/2):
//     I = amplitude / sqrt(2 pi) e^(root - log) (terms[0] + terms[1] + ...)
//     K = amplitude sqrt(pi / 2) e^(log - root) (terms[0] - terms[1] + ...)
struct DebyeExpansion {
    static constexpr int most_terms = 15;

    Complex log, root;
    Complex amplitude;  // sqrt(p / order)
    Complex terms[most_terms];
    int count;
};

// Olver's expansion of J at z with Re z >= 0, Im z <= 0:
//     J = amplitude e^(root - log) (e^xi Ai(argument) ai_factor + e^xi Ai'(argument) derivative_factor)
// where xi = log - root = 2/3 argument^(3/2).
struct OlverExpansion {
    Complex log, root;
    Complex amplitude;
    Complex argument;
    Complex ai_factor, derivative_factor;
};

// Without the sums, only the members that stand before them in the struct are set.
DebyeExpansion debye_expansion(Complex z, double order, double precision, bool with_sums = true);
OlverExpansion olver_expansion(Complex z, double order, double precision, bool with_sums = true);

// The sum of the terms, with alternating signs for K.
Complex debye_sum(const DebyeExpansion& expansion, bool alternating);

// Where Debye's expansion gives way to Olver's.
inline bool near_imaginary_axis(Complex z) { return std::fabs(z.im) > 1.7321 * std::fabs(z.re); }

// The leading term of I of a large order, for Re z >= 0: amplitude e^exponent, up to a phase.
struct LeadingTerm {
    Complex exponent, log_amplitude;
};
LeadingTerm leading_term(Complex z, double order, double precision);

// e^shift I and e^shift K of an order from about 80 on, for Re z >= 0.
WideComplex large_order_i(Complex z, double order, Complex shift, double precision);
WideComplex large_order_k(Complex z, double order, Complex shift, double precision);

}  // namespace xel::special
