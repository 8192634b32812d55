// s17dgu_f, s17dgv_f, s17dgs_f, s17dgw_f: small helpers for values that are carried with a scale.
#include <algorithm>

#include "special/bessel_engines.hpp"
#include "special/order_recurrence.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

namespace {

// True where a part of y that is not negligible has fallen to the floor or below it, and lost digits there.
bool loses_digits(Complex y, double floor, double precision)
{
    const double a = std::fabs(y.re), b = std::fabs(y.im);
    const double small = std::min(a, b), large = std::max(a, b);
    return small <= floor && large < small / precision;
}

}  // namespace

void s17dgu_f(Complex z, Complex* sh, Complex* ch)
{
    const double sinh = xel::hyperbolic_sine(z.re), cosh = xel::hyperbolic_cosine(z.re);
    const double sin = std::sin(z.im), cos = std::cos(z.im);
    *sh = {sinh * cos, cosh * sin};
    *ch = {cosh * cos, sinh * sin};
}

void s17dgv_f(Complex y, Integer* nz, double ascle, double tol) { *nz = loses_digits(y, ascle, tol); }

void s17dgs_f(Complex zr, Complex* s1, Complex* s2, Integer* nz, double ascle, double scalelim, Integer* iuf)
{
    const double exponent = std::log(xel::modulus(*s1)) - 2.0 * zr.re;  // -infinity for 0
    if (exponent >= -scalelim) {
        *s1 = narrow(wide_exponential(-2.0 * zr) * *s1);
        ++*iuf;
    } else {
        *s1 = {0.0, 0.0};
    }
    *nz = std::max(xel::modulus(*s1), xel::modulus(*s2)) <= ascle;
    if (*nz == 0) return;
    *s1 = *s2 = {0.0, 0.0};
    *iuf = 0;
}

void s17dgw_f(Complex zr, double fnu, Integer n, Complex y[], Integer* nz, Complex rz, double ascle, double tol,
              double explim)
{
    // The members without the factor e^-zr; applied to one it tells whether it is on scale.
    OrderRecurrence member(Complex{2.0, 0.0} / rz, {y[0]}, {n > 1 ? y[1] : y[0]});
    const WideComplex factor = wide_exponential(-zr) * (1.0 / tol);
    const double smallest_exponent = std::log(1.0 / tol) - explim;
    bool last_fits = false;
    for (Integer i = 0; i < n; ++i) {
        if (i > 1) member.step(fnu + (i - 1.0));
        const WideComplex value = normalised((i == 0 ? member.before() : member.current()) * factor);
        const double exponent = std::log(xel::modulus(value.value)) + static_cast<double>(value.power) * ln2;
        const Complex scaled = narrow(value);
        const bool fits = exponent >= smallest_exponent && !loses_digits(scaled, ascle, tol);
        y[i] = fits ? scaled : Complex{0.0, 0.0};
        if (fits && last_fits) {
            // Two members in a row that fit carry the recurrence on.
            *nz = i - 1;
            std::fill_n(y, *nz, Complex{0.0, 0.0});
            return;
        }
        last_fits = fits;
    }
    *nz = n - last_fits;
    std::fill_n(y, *nz, Complex{0.0, 0.0});
}
