// Chi-square, Student's t and F: the distributions that most statistics are compared with. The normal one has a header
// of its own.
#pragma once

#include "stats/basic/deviates.hpp"
#include "stats/basic/tails.hpp"

namespace xel::stats {

// df > 0, no whole number needed; x >= 0 and f >= 0. A tail that can't be found is a NaN.
Tails gamma_tails(double x, double a);  // of shape a and scale 1
Tails chi_square_tails(double x, double df);
Tails f_tails(double f, double df1, double df2);
// Whether callers hear that a tail of F is too small for a number. With more degrees of freedom than `many` the tail is
// 0 without a report.
inline bool is_f_out_of_reach(const Tails& tails, double f, double df1, double df2)
{
    constexpr double many = 1e5;
    return tails.underflow() && f > 0.0 && f <= largest_double && df1 <= many && df2 <= many;
}
SymmetricTails student_tails(double t, double df);

// A beta variable at x, 0 <= x <= 1. Where a tail underflows, both are 0 and 1, and the density is 0.
struct BetaValues : Tails {
    double density;
    bool underflow;
};
BetaValues beta_values(double x, double a, double b);

// The x with P(X <= x) = p, 0 < p < 1.
Deviate chi_square_deviate(double p, double df);
Deviate f_deviate(double p, double df1, double df2);
Deviate beta_deviate(double p, double a, double b);

// The t > 0 with the given tails, df >= 1; from three degrees of freedom on by a formula that is good to 4 digits and
// more. With one degree of freedom the neighbourhood of 0 counts as out of range.
Deviate student_deviate(const SymmetricTails& at, double df, double hill_constant = 0.82);
inline constexpr double worker_hill_constant = 0.822;  // of g01fbf_f, and of all that builds on it

}  // namespace xel::stats
