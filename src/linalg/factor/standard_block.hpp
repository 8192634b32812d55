// The 2 by 2 blocks on the diagonal of a real Schur form.
#pragma once

#include <cmath>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/kernels/rotations.hpp"

namespace xel {

// The imaginary part of the eigenvalues of a block with equal diagonal elements; zero unless the other two elements
// have opposite signs.
inline double imaginary_part_of_pair(double b, double c) { return std::sqrt(std::fabs(b)) * std::sqrt(std::fabs(c)); }

// Turns (a b; c d) by a similarity with the returned rotation, (cs -sn; sn cs)' (a b; c d) (cs -sn; sn cs), so that
// either c = 0, or a = d and b, c have opposite signs: then the eigenvalues are complex.
inline Rotation<double> standardise(double& a, double& b, double& c, double& d)
{
    const auto positive = [](double x) { return x > 0.0; };
    if (c == 0.0) return {1.0, 0.0};
    if (b == 0.0) {
        std::swap(a, d);
        b = -std::exchange(c, 0.0);
        return {0.0, 1.0};
    }
    if (a == d && positive(b) != positive(c)) return {1.0, 0.0};

    // A first rotation makes the diagonal elements equal.
    const double half = 0.5 * (a - d), sum = b + c, size = modulus(sum, a - d);
    double cs = std::sqrt(0.5 + 0.5 * (std::fabs(sum) / size));
    double sn = -(half / (size * cs)) * (positive(sum) ? 1.0 : -1.0);
    const double aa = a * cs + b * sn, bb = -a * sn + b * cs, cc = c * cs + d * sn, dd = -c * sn + d * cs;
    a = aa * cs + cc * sn;
    b = bb * cs + dd * sn;
    c = -aa * sn + cc * cs;
    d = -bb * sn + dd * cs;
    const double mean = 0.5 * (a + d);
    a = d = mean;
    if (c == 0.0) return {cs, sn};
    if (b == 0.0) {
        b = -std::exchange(c, 0.0);
        return {-sn, cs};
    }
    if (positive(b) != positive(c)) return {cs, sn};

    // The eigenvalues are real: a second rotation removes c.
    const double root_b = std::sqrt(std::fabs(b)), root_c = std::sqrt(std::fabs(c));
    const double distance = std::copysign(root_b * root_c, c), reciprocal = 1.0 / std::sqrt(std::fabs(b + c));
    a = mean + distance;
    d = mean - distance;
    b -= std::exchange(c, 0.0);
    const double cs1 = root_b * reciprocal, sn1 = root_c * reciprocal;
    return {cs * cs1 - sn * sn1, cs * sn1 + sn * cs1};
}

}  // namespace xel
