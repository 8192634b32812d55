// Integrals with the weight cos(omega x) or sin(omega x).
#pragma once

#include "quadrature/adaptive_call.hpp"

namespace xel::quadrature {

enum class Trig : Integer { cosine = 1, sine = 2 };
inline Trig trig_of(Xel_TrigWeight option) { return option == Xel_Sine ? Trig::sine : Trig::cosine; }

// The weight at x.
double trigonometric_weight(double x, double omega, Trig trig);

// The integrals over [-1, 1] of T_n(t) cos(theta t) for even n and of T_n(t) sin(theta t) for odd n, n = 0 .. 24, for
// |theta| > 2.
void trigonometric_moments(double theta, double moment[25]);

// The moments of each level of bisection, on which all subintervals have the same length. The last row serves all
// levels for which there is no other.
class MomentTable {
public:
    static constexpr Integer width = 25, usual_rows = 21;
    using Storage = double[usual_rows * width];

    // The moments are kept in rows of 25, the first used of which belong to the levels 0, 1, ... .
    MomentTable(double* moments, Integer rows = usual_rows, Integer used = 0)
        : moments_(moments), rows_(rows), used_(used)
    {
    }

    // The row for a level; theta is omega times the half-length of its subintervals.
    const double* row(Integer level, double theta);
    Integer used() const { return used_; }

private:
    double* moments_;
    Integer rows_;
    Integer used_;
    Integer last_level_ = -1;  // the level in the last row
};

struct TrigonometricRule {
    Integrand& f;
    double omega;  // >= 0
    Trig trig;
    MomentTable& moments;

    // Subintervals with less than two thirds of a period need no moments.
    bool is_plain(double length) const { return !(std::abs(0.5 * length * omega) > 2.0); }
    Estimate operator()(double a, double b, Integer level) const;
};

// omega may have any sign. moments may come from an earlier integration over a range of the same length.
Outcome integrate_trigonometric(Integrand& f, double a, double b, double omega, Trig trig, MomentTable& moments,
                                Tolerance tolerance, Subintervals& list);
void integrate_trigonometric(const AdaptiveCall& call, Integrand f, double a, double b, double omega,
                             Xel_TrigWeight wt_func);

}  // namespace xel::quadrature
