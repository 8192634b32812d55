// f02xuu, f02xuu_f: the first rotation of an implicit QR sweep over a bidiagonal matrix.
#include <cmath>

#include "linalg/dense/bidiagonal_steps.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "xel/internal/f02.h"

namespace {

// The last two elements of the diagonal and the two above them.
struct Corner {
    double dnm1, dn, enm2, enm1;
};

// How far dn^2 lies above the eigenvalue of the last 2 by 2 block of B' B that is closer to the block's last element.
double distance_by_columns(const Corner& b)
{
    if (b.enm1 == 0.0) return 0.0;
    const double difference = (b.dnm1 - b.dn) * (b.dnm1 + b.dn) + (b.enm2 - b.enm1) * (b.enm2 + b.enm1);
    double r = 1.0;
    if (difference != 0.0) {
        const auto [g, failed] = xel::safe_quotient(difference, 2.0 * b.dnm1 * b.enm1);
        if (failed) return -b.enm1 * b.enm1;
        const double size = std::fabs(g), root = std::sqrt(xel::precision);
        r = std::copysign(size > 1.0 / root ? 2.0 * size : size < root ? 1.0 + size : size + std::sqrt(1.0 + g * g), g);
    }
    return b.enm1 * (b.dnm1 / r - b.enm1);
}

// The smaller eigenvalue of the last 2 by 2 block, from its determinant and its trace.
double smaller_eigenvalue(const Corner& b)
{
    const auto square = [](double x) { return x * x; };
    const double determinant = square(b.dnm1 * b.dn) + square(b.enm2 * b.dn) + square(b.enm2 * b.enm1);
    if (determinant == 0.0) return 0.0;
    const double trace = square(b.dnm1) + square(b.dn) + square(b.enm2) + square(b.enm1);
    const double discriminant = std::fmax(square(trace) - 4.0 * determinant, 0.0);
    return xel::safe_quotient(2.0 * determinant, trace + std::sqrt(discriminant)).value;
}

}  // namespace

void f02xuu(Integer shift_kind, double d1, double e1, double dnm1, double dn, double enm2, double enm1, double* c,
            double* s)
{
    double x = 1.0, y = 0.0;
    if (shift_kind == 0) {
        x = d1;
        y = e1;
    } else if (d1 != 0.0) {
        y = e1;
        if (shift_kind == -1) x = xel::shifted_start(d1, dn, xel::distance_of_shift(dnm1, enm1, dn));
        else if (shift_kind == 1) x = xel::shifted_start(d1, dn, distance_by_columns({dnm1, dn, enm2, enm1}));
        else x = d1 - smaller_eigenvalue({dnm1, dn, shift_kind == 2 ? enm2 : 0.0, enm1}) / d1;
    }
    const xel::Rotation<double> rotation = xel::turn_onto(x, y);
    *c = rotation.c;
    *s = rotation.s;
}

void f02xuu_f(Integer shift_kind, double d1, double e1, double dnm1, double dn, double enm2, double enm1, double* c,
              double* s)
{
    f02xuu(shift_kind, d1, e1, dnm1, dn, enm2, enm1, c, s);
}
