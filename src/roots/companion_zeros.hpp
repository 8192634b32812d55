// The zeros of a cubic or a quartic as the eigenvalues of its companion matrix, whose condition numbers tell how far
// they may be trusted.
#pragma once

#include "frame/ifail.hpp"
#include "frame/report.hpp"

namespace xel::roots {

// What is wrong with the coefficients, in the numbers that the workers report.
enum class CompanionFault : Integer { none = 0, no_leading_coefficient = 1, overflow = 2, not_converged = 3 };

// Where the real parts, the imaginary parts and the error estimates go.
struct EstimatedZeros {
    double *re, *im, *error;
};

// p: the coefficients, the leading one first; n is 3 or 4.
template <int n>
CompanionFault find_companion_zeros(const double (&p)[n + 1], const EstimatedZeros& zeros);

// name: the argument with the leading coefficient.
void report_companion_fault(const Report& report, CompanionFault fault, char name);
void report_companion_fault(const IfailReport& report, CompanionFault fault, char name);

}  // namespace xel::roots
