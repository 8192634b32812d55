// The Jacobian elliptic functions of a real argument.
#include "special/elliptic.hpp"

#include <cmath>

#include "frame/machine.hpp"

namespace xel::special {

namespace {

// Bulirsch's form of the descending Landen transformation (Numerische Mathematik 7, 1965), for a complement above 0.
JacobiFunctions by_landen(double u, double complement)
{
    constexpr int most_levels = 31;
    const double tolerance = std::sqrt(precision);

    double means[most_levels], roots[most_levels];
    double mean = 1.0, next_mean = 1.0;
    int levels = 0;
    while (levels < most_levels) {
        const double root = std::sqrt(complement);
        means[levels] = mean;
        roots[levels] = root;
        ++levels;
        next_mean = 0.5 * (mean + root);
        if (std::fabs(mean - root) <= tolerance * mean) break;
        complement = mean * root;
        mean = next_mean;
    }

    const double sine = std::sin(u * next_mean), cosine = std::cos(u * next_mean);
    if (sine == 0.0) return {sine, cosine, 1.0};
    double ratio = cosine / sine, c = next_mean * ratio, dn = 1.0;
    while (levels-- > 0) {
        const double product = ratio * c;
        c *= dn;
        dn = (roots[levels] + product) / (means[levels] + product);
        ratio = c / means[levels];
    }
    const double sn = std::copysign(1.0 / std::sqrt(c * c + 1.0), sine);
    return {sn, c * sn, dn};
}

}  // namespace

JacobiFunctions jacobi_functions(double u, double m, double complement)
{
    if (std::isnan(m)) return {m, m, m};
    // So near 0 the next terms of the series don't show, and the transformation would divide by squares that underflow.
    if (std::fabs(u) < 1e-9 && std::fabs(u * m * u) < 1e-18) return {u, 1.0, 1.0};
    if (m == 0.0) return {std::sin(u), std::cos(u), 1.0};
    if (complement == 0.0) {
        const double sech = 1.0 / std::cosh(u);
        return {std::tanh(u), sech, sech};
    }
    if (complement > 0.0) return by_landen(u, complement);

    // Beyond 1 the parameter changes places with its reciprocal.
    const double k = std::sqrt(m);
    const JacobiFunctions f = by_landen(u * k, -complement / m);
    return {f.sn / k, f.dn, f.cn};
}

}  // namespace xel::special
