// The modified Chebyshev moments of the trigonometric weights. They satisfy a recurrence that is stable upwards as long
// as the degree stays below theta; beyond, it is solved as a boundary value problem (Piessens and Branders, BIT 13,
// 1973).
#include <cmath>

#include "quadrature/trigonometric.hpp"

namespace xel::quadrature {
namespace {

// The recurrence of the moments m[n]:
//     (n - 1)(n - 2) theta^2 m[n + 2] - 2 (n^2 - 4)(theta^2 + 2 - 2 n^2) m[n] + (n + 1)(n + 2) theta^2 m[n - 2]
//     = (n^2 - 4) main + constant
struct Recurrence {
    double theta_squared;
    double main, constant;

    double above(double n) const { return (n - 1.0) * (n - 2.0) * theta_squared; }
    double middle(double n) const { return -2.0 * (n * n - 4.0) * (theta_squared + 2.0 - 2.0 * n * n); }
    double below(double n) const { return (n + 1.0) * (n + 2.0) * theta_squared; }
    double right(double n) const { return (n * n - 4.0) * main + constant; }

    void upwards(double m[], int from) const
    {
        for (int n = from; n + 2 <= 24; n += 2)
            m[n + 2] = (right(n) - middle(n) * m[n] - below(n) * m[n - 2]) / above(n);
    }
};

// A row of a tridiagonal system, with the place that an exchange of rows fills.
struct Row {
    double middle, above, fill, right;
};

// The even moments from degree 6 on: 25 unknowns, of which the last serve to make the first exact.
void solve_even_moments(const Recurrence& recurrence, double theta, double sine, double cosine, double m[])
{
    constexpr int unknowns = 25, first = 6, last = first + 2 * (unknowns - 1);
    // The moment of the next degree, from its asymptotic expansion.
    const double p = recurrence.theta_squared, w = theta * sine, square = (last + 2) * (last + 2);
    const double beyond =
        2.0 *
        ((((((210.0 * p - 1.0) * cosine - (105.0 * p - 63.0) * w) / square - (1.0 - 15.0 * p) * cosine + 15.0 * w) /
               square -
           cosine + 3.0 * w) /
              square -
          cosine) /
         square);

    Row row[unknowns];
    for (int k = 0; k < unknowns; ++k) {
        const double n = first + 2 * k;
        row[k] = {recurrence.middle(n), recurrence.above(n), 0.0, recurrence.right(n)};
    }
    row[0].right -= recurrence.below(first) * m[first - 2];
    row[unknowns - 1].right -= recurrence.above(last) * beyond;
    row[unknowns - 1].above = 0.0;

    for (int k = 0; k + 1 < unknowns; ++k) {
        Row& pivot = row[k];
        Row& next = row[k + 1];
        double below = recurrence.below(first + 2 * (k + 1));
        if (std::abs(below) > std::abs(pivot.middle)) {
            const Row upper = pivot;
            pivot = {below, next.middle, next.above, next.right};
            next = {upper.above, 0.0, 0.0, upper.right};
            below = upper.middle;
        }
        const double factor = below / pivot.middle;
        next.middle -= factor * pivot.above;
        next.above -= factor * pivot.fill;
        next.right -= factor * pivot.right;
    }

    double solution[unknowns + 2] = {};
    for (int k = unknowns; k-- > 0;)
        solution[k] = (row[k].right - row[k].fill * solution[k + 2] - row[k].above * solution[k + 1]) / row[k].middle;
    for (int n = first; n <= 24; n += 2) m[n] = solution[(n - first) / 2];
}

}  // namespace

void trigonometric_moments(double theta, double m[25])
{
    const double p = theta * theta, sine = std::sin(theta), cosine = std::cos(theta);
    m[0] = 2.0 * sine / theta;
    m[1] = 2.0 * (sine - theta * cosine) / p;
    m[2] = (8.0 * cosine + (2.0 * p - 8.0) * sine / theta) / p;
    m[3] = (18.0 - 48.0 / p) * sine / p + (48.0 / p - 2.0) * cosine / theta;
    m[4] = (32.0 * (p - 12.0) * cosine + 2.0 * ((p - 80.0) * p + 192.0) * sine / theta) / (p * p);

    const Recurrence even{p, -8.0 * cosine, 24.0 * theta * sine};
    if (std::abs(theta) > 24.0) {
        const Recurrence odd{p, -8.0 * sine, -24.0 * theta * cosine};
        even.upwards(m, 4);
        odd.upwards(m, 3);
    } else {
        solve_even_moments(even, theta, sine, cosine, m);
        // The other odd moments by integration by parts, since 2 T_n = T'_(n+1) / (n + 1) - T'_(n-1) / (n - 1).
        for (int n = 5; n < 24; n += 2)
            m[n] = -2.0 * sine / (n * n - 1) - 0.5 * theta * (m[n + 1] / (n + 1) - m[n - 1] / (n - 1));
    }
}

}  // namespace xel::quadrature
