// Plane rotations and symmetric 2 by 2 matrices as the eigenvalue iterations want them.
#pragma once

#include <cmath>

#include "linalg/kernels/rotations.hpp"

namespace xel {

// Finds the rotation that takes (f, g) to (r, 0); r has the sign of the larger of the two.
inline Rotation<double> rotation_onto(double f, double g, double& r)
{
    if (g == 0.0) {
        r = f;
        return {1.0, 0.0};
    }
    if (f == 0.0) {
        r = g;
        return {0.0, 1.0};
    }
    if (std::fabs(f) > std::fabs(g)) {
        const double t = g / f, u = std::sqrt(1.0 + t * t), c = 1.0 / u;
        r = f * u;
        return {c, t * c};
    }
    const double t = f / g, u = std::sqrt(1.0 + t * t), s = 1.0 / u;
    r = g * u;
    return {t * s, s};
}

struct EigenvaluePair {
    double larger, smaller;  // larger and smaller by absolute value
};

// sqrt((a - c)^2 + (2 b)^2), the distance of the eigenvalues of (a b; b c).
inline double eigenvalue_distance(double a, double b, double c)
{
    const double df = std::fabs(a - c), ab = std::fabs(b + b);
    const double big = df > ab ? df : ab, ratio = df > ab ? ab / df : df / ab;
    return df == ab ? ab * std::sqrt(2.0) : big * std::sqrt(1.0 + ratio * ratio);
}

inline EigenvaluePair eigenvalues_of(double a, double b, double c)
{
    const double sum = a + c, distance = eigenvalue_distance(a, b, c);
    if (sum == 0.0) return {0.5 * distance, -0.5 * distance};
    const double larger = 0.5 * (sum < 0.0 ? sum - distance : sum + distance);
    // The smaller eigenvalue is the determinant divided by the larger one, in an order that keeps the accuracy.
    const double big = std::fabs(a) > std::fabs(c) ? a : c, small = std::fabs(a) > std::fabs(c) ? c : a;
    return {larger, (big / larger) * small - (b / larger) * b};
}

// The rotation whose (c, s) is the unit eigenvector of the larger eigenvalue; (-s, c) is that of the other one.
inline Rotation<double> eigenvectors_of(double a, double b, double c)
{
    const double distance = eigenvalue_distance(a, b, c), df = a - c, tb = b + b;
    const bool descending = df >= 0.0;
    const double cs = descending ? df + distance : df - distance;
    Rotation<double> rotation{1.0, 0.0};
    if (std::fabs(cs) > std::fabs(tb)) {
        const double ct = -tb / cs;
        rotation.s = 1.0 / std::sqrt(1.0 + ct * ct);
        rotation.c = ct * rotation.s;
    } else if (tb != 0.0) {
        const double tn = -cs / tb;
        rotation.c = 1.0 / std::sqrt(1.0 + tn * tn);
        rotation.s = tn * rotation.c;
    }
    const bool positive = !(a + c < 0.0);
    return positive == descending ? Rotation<double>{-rotation.s, rotation.c} : rotation;
}

}  // namespace xel
