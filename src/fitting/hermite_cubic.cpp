// Piecewise cubics with given slopes.
#include "fitting/hermite_cubic.hpp"

#include <algorithm>
#include <cmath>

namespace xel::fitting {
namespace {

// Whether a and b have the same sign; a zero has none. Their product could underflow.
bool agree(double a, double b) { return (a > 0.0 && b > 0.0) || (a < 0.0 && b < 0.0); }
bool oppose(double a, double b) { return agree(a, -b); }

// The slope at an end from a parabola, kept from overshooting. near is the secant at the end with its length, far the
// next one.
double end_slope(double near_length, double near, double far_length, double far)
{
    const double share = near_length / (near_length + far_length);
    const double slope = (1.0 + share) * near - share * far;
    if (std::isnan(slope)) return slope;
    if (!agree(slope, near)) return 0.0;
    return oppose(near, far) && std::fabs(slope) > 3.0 * std::fabs(near) ? 3.0 * near : slope;
}

// The weighted harmonic mean of the secants on both sides (F. N. Fritsch and J. Butland, 1984).
double inner_slope(double left_length, double left, double right_length, double right)
{
    if (std::isnan(left + right)) return left + right;
    if (!agree(left, right)) return 0.0;
    const double sum = left_length + right_length;
    const double left_weight = (sum + left_length) / (3.0 * sum), right_weight = (sum + right_length) / (3.0 * sum);
    const double large = std::max(std::fabs(left), std::fabs(right)),
                 small = std::min(std::fabs(left), std::fabs(right));
    return small / (left_weight * (left / large) + right_weight * (right / large));
}

// One cubic, about the left end of its interval. The interval is the unit of all but its first two terms, whose powers
// could overflow otherwise.
struct Cubic {
    double start, h, f, d, c2, c3;  // the interval; value and slope at its start; the other coefficients

    Cubic(const HermiteCurve& curve, std::ptrdiff_t i)
        : start(curve.x[i]), h(curve.x[i + 1] - start), f(curve.f[i]), d(curve.d[i])
    {
        const double secant = (curve.f[i + 1] - f) / h;
        const double left = d - secant, right = curve.d[i + 1] - secant;
        c2 = -(left + left + right);
        c3 = left + right;
    }
    double value(double p) const
    {
        const double t = p - start, share = t / h;
        return f + t * (d + share * (c2 + share * c3));
    }
    double slope(double p) const
    {
        const double share = (p - start) / h;
        return d + share * (2.0 * c2 + 3.0 * c3 * share);
    }
};

// The integral of one cubic from a to b. Two-point Gauss quadrature is exact for it, and as small as b - a where they
// are close together.
double piece_integral(const HermiteCurve& curve, std::ptrdiff_t i, double a, double b)
{
    constexpr double node = 0.57735026918962576451;  // 1 / sqrt(3)
    const Cubic cubic(curve, i);
    const double half = 0.5 * b - 0.5 * a, middle = a + half;
    return half * (cubic.value(middle - node * half) + cubic.value(middle + node * half));
}

double whole_piece_integral(const HermiteCurve& curve, std::ptrdiff_t i)
{
    const double h = curve.x[i + 1] - curve.x[i];
    return 0.5 * h * ((curve.f[i] + curve.f[i + 1]) + (curve.d[i] - curve.d[i + 1]) * (h / 6.0));
}

}  // namespace

void choose_monotone_slopes(std::ptrdiff_t n, const double* x, const double* f, double* d)
{
    double left_length = x[1] - x[0], left = (f[1] - f[0]) / left_length;
    d[0] = d[1] = left;
    if (n == 2) return;
    for (std::ptrdiff_t i = 1; i < n - 1; ++i) {
        const double right_length = x[i + 1] - x[i], right = (f[i + 1] - f[i]) / right_length;
        if (i == 1) d[0] = end_slope(left_length, left, right_length, right);
        d[i] = inner_slope(left_length, left, right_length, right);
        if (i == n - 2) d[n - 1] = end_slope(right_length, right, left_length, left);
        left_length = right_length;
        left = right;
    }
}

std::ptrdiff_t HermiteCurve::piece_at(double p, std::ptrdiff_t hint) const
{
    const auto holds = [&](std::ptrdiff_t i) { return (i == 0 || x[i] <= p) && (i == n - 2 || p < x[i + 1]); };
    if (holds(hint)) return hint;
    if (hint < n - 2 && holds(hint + 1)) return hint + 1;
    return std::upper_bound(x + 1, x + n - 1, p) - (x + 1);
}

std::ptrdiff_t HermiteCurve::evaluate(std::ptrdiff_t m, const double* px, double* pf, double* pd) const
{
    std::ptrdiff_t beyond = 0;
    std::ptrdiff_t i = piece_at(px[0], 0);
    Cubic cubic(*this, i);
    for (std::ptrdiff_t j = 0; j < m; ++j) {
        const std::ptrdiff_t next = piece_at(px[j], i);
        if (next != i) cubic = Cubic(*this, i = next);
        pf[j] = cubic.value(px[j]);
        if (pd != nullptr) pd[j] = cubic.slope(px[j]);
        beyond += !covers(px[j]);
    }
    return beyond;
}

double HermiteCurve::integral(double a, double b) const
{
    if (a == b) return 0.0;
    if (a > b) return -integral(b, a);
    const std::ptrdiff_t first = piece_at(a, 0), last = piece_at(b, first);
    if (first == last) return piece_integral(*this, first, a, b);
    double sum = piece_integral(*this, first, a, x[first + 1]);
    for (std::ptrdiff_t i = first + 1; i < last; ++i) sum += whole_piece_integral(*this, i);
    return sum + piece_integral(*this, last, x[last], b);
}

}  // namespace xel::fitting
