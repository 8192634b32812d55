// The beta distribution's tails, on which those of Student's t, F and the binomial distribution rest.
#pragma once

#include "stats/basic/tails.hpp"

namespace xel::stats {

// A point of the unit interval seen from both ends, so that neither distance has to come from the other by subtraction.
struct BetaPoint {
    double x, y;    // y = 1 - x
    double excess;  // (a + b) x - a: positive above the mean
};
BetaPoint beta_point(double a, double b, double x);

BetaPoint beta_point_of_odds(double a, double b, double odds);  // odds = x / y
BetaPoint beta_point_of_f(double a, double b, double f);        // where F with 2a and 2b degrees of freedom is f

// P(X <= x), P(X > x) and x^a y^b / B(a, b), each with its own digits. Any a > 0 and b > 0; a NaN gives NaNs.
struct BetaTails : Tails {
    double height;  // the density of ln(x/y); that of x is height / (x y)
};
BetaTails beta_tails(double a, double b, const BetaPoint& at);

// The tails at an x so close to 0 that the first term, x^a / (a B(a, b)), is all that counts: there x itself may be too
// small for a number. And the logarithm of the x where this term is p.
Tails beta_tails_near_0(double a, double b, double log_x);
double beta_log_x(double a, double b, double p);

}  // namespace xel::stats
