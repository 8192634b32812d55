// Integrals with a weight that is singular at the ends a and b of the range: (x - a)^alfa (b - x)^beta, and the
// logarithms of the two distances.
#pragma once

#include "quadrature/adaptive_call.hpp"

namespace xel::quadrature {

// The factor of the weight that belongs to one end.
struct EndFactor {
    double exponent;  // > -1
    bool logarithm;

    bool singular() const { return exponent != 0.0 || logarithm; }
    double operator()(double distance) const
    {
        const double power = exponent == 0.0 ? 1.0 : std::pow(distance, exponent);
        return logarithm ? power * std::log(distance) : power;
    }
    // value times the factor, also where the factor alone is out of range.
    double times(double value, double distance) const
    {
        const double factor = (*this)(distance);
        if (in_range(factor)) return value * factor;
        const double root = std::pow(distance, 0.5 * exponent);
        return value * root * root * (logarithm ? std::log(distance) : 1.0);
    }
    static bool in_range(double factor) { return std::abs(factor) >= smallest && std::isfinite(factor); }
};

struct AlgebraicWeight {
    double a, b;
    EndFactor lower, upper;

    // kind: 1 no logarithm, 2 that of x - a, 3 that of b - x, 4 both.
    AlgebraicWeight(double range_begin, double range_end, double alfa, double beta, Integer kind)
        : a(range_begin), b(range_end), lower{alfa, kind == 2 || kind == 4}, upper{beta, kind == 3 || kind == 4}
    {
    }
    double operator()(double x) const { return lower(x - a) * upper(b - x); }
    double times(double value, double x) const
    {
        const double weight = (*this)(x);
        return EndFactor::in_range(weight) ? value * weight : upper.times(lower.times(value, x - a), b - x);
    }
};

// The integrals over [-1, 1] of (1 + t)^exponent T_n(t), n = 0 .. 24, and of the same times ln((1 + t) / 2), where the
// factor has its logarithm.
struct EndMoments {
    double plain[25], logarithmic[25];

    // The moments with 1 - t in place of 1 + t.
    EndMoments mirrored() const;
};
EndMoments moments_of(const EndFactor& factor);

// The rule on a part [begin, end] of the range. Only at a singular end does it need the moments of that end.
struct AlgebraicRule {
    Integrand& f;
    const AlgebraicWeight& weight;
    const EndMoments &lower, &upper;

    bool uses_moments(double begin, double end) const
    {
        return (begin == weight.a && weight.lower.singular()) || (end == weight.b && weight.upper.singular());
    }
    Estimate operator()(double begin, double end) const;
};

Outcome integrate_algebraic(Integrand& f, const AlgebraicWeight& weight, Tolerance tolerance, Subintervals& list);
void integrate_algebraic(const AdaptiveCall& call, Integrand f, double a, double b, double alfa, double beta,
                         Xel_QuadWeight wt_func);

}  // namespace xel::quadrature
