// The special functions against values computed in high precision (tools/special_references.py).
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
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

using xel::test::ErrorRecord;

namespace {

struct Reference {
    std::string_view function;
    double arguments[4];
    long double value;
    double size;  // what an error is measured by: the value, or the amplitude around a zero
};
constexpr Reference references[] = {
#include "references.inc"
};

template <double function(double)>
double of_x(const double* a)
{
    return function(a[0]);
}
template <double function(double, XelError*)>
double of_x(const double* a)
{
    ErrorRecord fail;
    const double value = function(a[0], &fail);
    return fail.code == XE_NOERROR ? value : NAN;
}

double polygamma(const double* a)
{
    ErrorRecord fail;
    const double value = s14aec(a[0], static_cast<Integer>(a[1]), &fail);
    return fail.code == XE_NOERROR ? value : NAN;
}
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
    double p, q;
    s14bac(a[0], a[1], 0.0, &p, &q, &fail);
    return fail.code == XE_NOERROR ? (want_p ? p : q) : NAN;
}
double bessel_zero(const double* a)
{
    ErrorRecord fail;
    const Integer n = static_cast<Integer>(a[1]);
    std::vector<double> zeros(n);
    s17alc(a[0], n, static_cast<Integer>(a[2]), 1e-15, zeros.data(), &fail);
    return fail.code == XE_NOERROR ? zeros.back() : NAN;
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
    {"s14aec", polygamma, 10},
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
};

double unit_in_last_place(double size) { return std::ldexp(1.0, std::max(std::ilogb(size), -1022) - 52); }

}  // namespace

TEST(SpecialFunctions, AgreeWithReferencesToTheLastDigits)
{
    for (const auto& function : functions) {
        double worst = 0.0;
        const Reference* where = nullptr;
        for (const Reference& reference : references) {
            if (reference.function != function.name) continue;
            const long double error = function.evaluate(reference.arguments) - reference.value;
            const double units = static_cast<double>(std::fabs(error)) / unit_in_last_place(reference.size);
            if (where == nullptr || !(units <= worst)) {
                worst = units;
                where = &reference;
            }
            if (std::isnan(units)) break;
        }
        ASSERT_NE(where, nullptr) << function.name;
        const double* const a = where->arguments;
        std::printf("%-9s %6.2f units at (%.17g, %g, %g)\n", function.name.data(), worst, a[0], a[1], a[2]);
        EXPECT_LE(worst, function.limit) << function.name;
    }
}
