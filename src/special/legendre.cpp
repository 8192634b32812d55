#include "special/legendre.hpp"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "special/exact_arguments.hpp"

namespace xel::special {
namespace {

// (n + a)! / (n - a)!
double factorial_ratio(Integer n, Integer a)
{
    double product = 1.0;
    for (Integer i = n - a + 1; i <= n + a; ++i) product *= i;
    return product;
}

// 1 3 5 ... (2a - 1) (1 - x^2)^(a/2), the function of order and degree a. 1 - x^2 keeps its rounding error, which the
// power magnifies.
double first_function(double x, Integer a)
{
    if (std::fabs(x) == 1.0) return a == 0 ? 1.0 : 0.0;
    const Split square = exact_square(x), difference = exact_sum(1.0, -square.value);
    const auto [sine_squared, rest] = exact_sum(difference.value, difference.rest - square.rest);
    double product = std::pow(sine_squared, 0.5 * a) * (1.0 + 0.5 * a * rest / sine_squared);
    for (Integer i = 1; i <= a; ++i) product *= 2 * i - 1;
    return product;
}

// The functions of the order a >= 0 and the degrees 0 .. nl.
void fill(double x, Integer a, Integer nl, double* p)
{
    std::fill_n(p, std::min(a, nl + 1), 0.0);
    if (a > nl) return;

    // The recurrence over n for |x|. Near 1, where neighbours differ little, it runs over their differences: over the
    // values it would lose two digits.
    const double y = std::fabs(x);
    double before = 0.0, difference = first_function(x, a);
    p[a] = difference;
    for (Integer n = a; n < nl; ++n) {
        if (y > 0.5) {
            difference = ((2 * n + 1) * (y - 1.0) * p[n] + (n + a) * difference) / (n - a + 1);
            p[n + 1] = p[n] + difference;
        } else {
            p[n + 1] = ((2 * n + 1) * y * p[n] - (n + a) * before) / (n - a + 1);
            before = p[n];
        }
    }
    if (x < 0.0)
        for (Integer n = a + 1; n <= nl; n += 2) p[n] = -p[n];
}

}  // namespace

void legendre_functions(bool orthonormal, double x, Integer m, Integer nl, double p[])
{
    const Integer a = std::abs(m);
    fill(x, a, nl, p);
    for (Integer n = a; n <= nl; ++n) {
        if (orthonormal) p[n] *= std::sqrt((n + 0.5) / factorial_ratio(n, a));
        else if (m < 0) p[n] /= factorial_ratio(n, a);
    }
}

}  // namespace xel::special
