// The special functions against values computed in high precision (tools/special_references.py).
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <vector>

#include "support/error_record.hpp"
#include "xel/s01.h"
#include "xel/s07.h"
#include "xel/s10.h"
#include "xel/s11.h"
#include "xel/s13.h"
#include "xel/s14.h"
#include "xel/s15.h"
#include "xel/s17.h"
#include "xel/s18.h"
#include "xel/s19.h"
#include "xel/s20.h"
#include "xel/s21.h"
#include "xel/s22.h"

using xel::test::ErrorRecord;

namespace {

// Slots of arguments that an entry doesn't fill are zero. The longest list needs all five: a
// complex number in two parts and three real numbers, as second_kind reads them. Whole-number
// arguments are stored as double too and cast back by the wrappers.
struct Reference {
    std::string_view function;
    double arguments[5];
    long double value;
    double size;  // what an error is measured by: the value, or the amplitude around a zero
};
// The entries are pulled in at compile time. One is used only when its function string equals a
// name in the table functions below, so a new name needs a row there as well.
constexpr Reference references[] = {
#include "references.inc"
};

// The two overloads of of_x differ in the type of their template parameter. A function without an
// error record fits this one and a function with one fits the next, so the table can write of_x
// for both.
template <double function(double)>
double of_x(const double* a)
{
    return function(a[0]);
}
// A reported failure becomes NAN, which the test below treats as worse than any finite error. The
// other wrappers signal failure in the same way.
template <double function(double, XelError*)>
double of_x(const double* a)
{
    ErrorRecord fail;
    const double value = function(a[0], &fail);
    return fail.code == XE_NOERROR ? value : NAN;
}

// The function of the arguments with these numbers.
template <auto function, int... index>
double of(const double* a)
{
    ErrorRecord fail;
    // The indices expand in order: of<s21bbc, 0, 1, 2> calls s21bbc(a[0], a[1], a[2], &fail).
    const double value = function(a[index]..., &fail);
    return fail.code == XE_NOERROR ? value : NAN;
}

// The member pointer picks the part at compile time, so the real and the imaginary part get rows
// of their own from one wrapper.
template <double Complex::*part>
double complex_polygamma(const double* a)
{
    ErrorRecord fail;
    const Complex value = s14afc({a[0], a[1]}, static_cast<Integer>(a[2]), &fail);
    return fail.code == XE_NOERROR ? value.*part : NAN;
}
template <bool want_p>
double gamma_ratio(const double* a)
{
    ErrorRecord fail;
    // Neither is initialised, so they may be read only after the error code has been checked.
    double p, q;
    s14bac(a[0], a[1], 0.0, &p, &q, &fail);
    return fail.code == XE_NOERROR ? (want_p ? p : q) : NAN;
}
// Asks for a[1] zeros and compares the last. That count must be at least 1, because back() needs
// an element.
double bessel_zero(const double* a)
{
    ErrorRecord fail;
    const Integer n = static_cast<Integer>(a[1]);
    std::vector<double> zeros(n);
    s17alc(a[0], n, static_cast<Integer>(a[2]), 1e-15, zeros.data(), &fail);
    return fail.code == XE_NOERROR ? zeros.back() : NAN;
}

// The first template argument is an index into values, so 0, 1 and 2 are the rows named sn, cn and
// dn.
template <int function, double Complex::*part>
double jacobi(const double* a)
{
    ErrorRecord fail;
    Complex values[3];
    s21cbc({a[0], a[1]}, a[2], &values[0], &values[1], &values[2], &fail);
    return fail.code == XE_NOERROR ? values[function].*part : NAN;
}
template <double Complex::*part>
double second_kind(const double* a)
{
    ErrorRecord fail;
    const Complex value = s21dac({a[0], a[1]}, a[2], a[3], a[4], &fail);
    return fail.code == XE_NOERROR ? value.*part : NAN;
}
double legendre(const double* a)
{
    ErrorRecord fail;
    const Integer degree = static_cast<Integer>(a[3]);
    // There are degree + 1 places, and the last one is compared.
    std::vector<double> values(degree + 1);
    s22aac(static_cast<Integer>(a[0]), a[1], static_cast<Integer>(a[2]), degree, values.data(), &fail);
    return fail.code == XE_NOERROR ? values.back() : NAN;
}

// The largest error allowed, in units in the last place.
const struct {
    std::string_view name;
    double (*evaluate)(const double* arguments);
    double limit;
} functions[] = {
    {"s01bac", of_x<s01bac>, 10},
    {"s07aac", of_x<s07aac>, 10},
    {"s10aac", of_x<s10aac>, 10},
    {"s10abc", of_x<s10abc>, 10},
    {"s10acc", of_x<s10acc>, 10},
    {"s11aac", of_x<s11aac>, 10},
    {"s11abc", of_x<s11abc>, 10},
    {"s11acc", of_x<s11acc>, 10},
    {"s13aac", of_x<s13aac>, 10},
    {"s13acc", of_x<s13acc>, 10},
    {"s13adc", of_x<s13adc>, 10},
    {"s14aac", of_x<s14aac>, 10},
    {"s14abc", of_x<s14abc>, 10},
    {"s14aec", of<s14aec, 0, 1>, 10},
    {"s14afc.re", complex_polygamma<&Complex::re>, 10},
    {"s14afc.im", complex_polygamma<&Complex::im>, 10},
    {"s14bac.p", gamma_ratio<true>, 10},
    {"s14bac.q", gamma_ratio<false>, 10},
    {"s15abc", of_x<s15abc>, 10},
    {"s15acc", of_x<s15acc>, 10},
    {"s15adc", of_x<s15adc>, 10},
    {"s15aec", of_x<s15aec>, 10},
    {"s17acc", of_x<s17acc>, 10},
    {"s17adc", of_x<s17adc>, 10},
    {"s17aec", of_x<s17aec>, 10},
    {"s17afc", of_x<s17afc>, 10},
    {"s17agc", of_x<s17agc>, 20},
    {"s17ahc", of_x<s17ahc>, 20},
    {"s17ajc", of_x<s17ajc>, 20},
    {"s17akc", of_x<s17akc>, 20},
    {"s17alc", bessel_zero, 20},
    {"s18acc", of_x<s18acc>, 10},
    {"s18adc", of_x<s18adc>, 10},
    {"s18ccc", of_x<s18ccc>, 10},
    {"s18cdc", of_x<s18cdc>, 10},
    {"s18aec", of_x<s18aec>, 10},
    {"s18afc", of_x<s18afc>, 10},
    {"s18cec", of_x<s18cec>, 10},
    {"s18cfc", of_x<s18cfc>, 10},
    {"s19aac", of_x<s19aac>, 10},
    {"s19abc", of_x<s19abc>, 10},
    {"s19acc", of_x<s19acc>, 10},
    {"s19adc", of_x<s19adc>, 10},
    {"s20acc", of_x<s20acc>, 10},
    {"s20adc", of_x<s20adc>, 10},
    {"s21bac", of<s21bac, 0, 1>, 10},
    {"s21bbc", of<s21bbc, 0, 1, 2>, 10},
    {"s21bcc", of<s21bcc, 0, 1, 2>, 10},
    {"s21bdc", of<s21bdc, 0, 1, 2, 3>, 10},
    {"s21cbc.sn.real", jacobi<0, &Complex::re>, 20},
    {"s21cbc.sn.imag", jacobi<0, &Complex::im>, 20},
    {"s21cbc.cn.real", jacobi<1, &Complex::re>, 20},
    {"s21cbc.cn.imag", jacobi<1, &Complex::im>, 20},
    {"s21cbc.dn.real", jacobi<2, &Complex::re>, 20},
    {"s21cbc.dn.imag", jacobi<2, &Complex::im>, 20},
    {"s21ccc", of<s21ccc, 0, 1, 2>, 20},
    {"s21dac.real", second_kind<&Complex::re>, 20},
    {"s21dac.imag", second_kind<&Complex::im>, 20},
    {"s22aac", legendre, 20},
};

// ilogb gives the binary exponent and 52 is the number of fraction bits: a size of 1 gives 2^-52,
// a size of 3 gives 2^-51. The bound of -1022 holds the unit at 2^-1074 for subnormal sizes and
// for 0, so it can't vanish as a divisor.
double unit_in_last_place(double size) { return std::ldexp(1.0, std::max(std::ilogb(size), -1022) - 52); }

}  // namespace

TEST(SpecialFunctions, AgreeWithReferencesToTheLastDigits)
{
    for (const auto& function : functions) {
        double worst = 0.0;
        const Reference* where = nullptr;
        for (const Reference& reference : references) {
            if (reference.function != function.name) continue;
            // The double result is widened before the subtraction, so digits of the reference
            // beyond double precision still count.
            const long double error = function.evaluate(reference.arguments) - reference.value;
            const double units = static_cast<double>(std::fabs(error)) / unit_in_last_place(reference.size);
            // The negated comparison is also true when units is NaN, which a plain greater-than
            // would miss. The null check takes the first reference even when its error is 0.
            if (where == nullptr || !(units <= worst)) {
                worst = units;
                where = &reference;
            }
            // Comparing with a NaN in worst is false as well, so without this break the next
            // finite error would replace it and hide the failure.
            if (std::isnan(units)) break;
        }
        // A function without references fails here, before where is dereferenced.
        ASSERT_NE(where, nullptr) << function.name;
        const double* const a = where->arguments;
        EXPECT_LE(worst, function.limit) << function.name << " is off by that many units in the last place at (" << a[0]
                                         << ", " << a[1] << ", " << a[2] << ", " << a[3] << ", " << a[4] << ')';
    }
}
