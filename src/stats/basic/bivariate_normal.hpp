// The bivariate normal distribution.
#pragma once

namespace xel::stats {

// P(X <= a, Y <= b) for standard normal X and Y with the correlation rho, |rho| <= 1. a and b may be infinite.
double bivariate_normal(double a, double b, double rho);

// P(a1 <= X <= a2, b1 <= Y <= b2)
struct Span {
    double from, to;
};
double bivariate_normal(const Span& x, const Span& y, double rho);

}  // namespace xel::stats
