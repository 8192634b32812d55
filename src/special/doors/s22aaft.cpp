// s22aaf_f: the associated Legendre functions of one order.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "frame/ifail.hpp"
#include "special/exact_arguments.hpp"
#include "xel/internal/s22.h"

namespace {

constexpr Integer plain = 1, normalised = 2;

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
    const xel::Split square = xel::exact_square(x), difference = xel::exact_sum(1.0, -square.value);
    const auto [sine_squared, rest] = xel::exact_sum(difference.value, difference.rest - square.rest);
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

void s22aaf_f(Integer mode, double x, Integer m, Integer nl, double p[], Integer* ifail)
{
    const xel::IfailReport report("S22AAF", ifail);
    const long long wide = std::llabs(m);
    // Of two faults the one of m and nl is reported.
    if (m == 0 && nl < 0) return report.error(1, "\n ** On entry, NL .lt. 0 when abs(M) .eq. 0: NL = %16ld", nl);
    if (m == 0 && nl > 100) return report.error(1, "\n ** On entry, NL .gt. 100 when abs(M) .eq. 0: NL = %16ld", nl);
    if (nl < 0) return report.error(1, "\n ** On entry, NL .lt. 0 when abs(M) .ne. 0: NL = %16ld", nl);
    if (wide > 27) return report.error(1, "\n ** On entry, abs(M) .gt. 27: abs(M) = %16ld", wide);
    if (m != 0 && nl + wide > 55)
        return report.error(1, "\n ** On entry, NL + abs(M) .gt. 55:\n    NL = %16ld abs(M) = %16ld", nl, wide);
    if (mode < plain) return report.error(1, "\n ** On entry, MODE .lt. 1: MODE = %16ld", mode);
    if (mode > normalised) return report.error(1, "\n ** On entry, MODE .gt. 2: MODE = %16ld", mode);
    if (!(std::fabs(x) <= 1.0)) return report.error(1, "\n ** On entry, abs(X) .gt. 1.0: abs(X) = %13.5e", x);

    const Integer a = static_cast<Integer>(wide);
    fill(x, a, nl, p);
    for (Integer n = a; n <= nl; ++n) {
        if (mode == normalised) p[n] *= std::sqrt((n + 0.5) / factorial_ratio(n, a));
        else if (m < 0) p[n] /= factorial_ratio(n, a);
    }
    report.success();
}
