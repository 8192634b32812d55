// A. C. Genz's test integrals over the unit cube, one for each kind of difficulty: the true error keeps to the
// estimate.
#include <gtest/gtest.h>

#include <cmath>

#include "support/error_record.hpp"
#include "xel/d01.h"
#include "xel/frame.h"
#include "xel/g05.h"

using xel::test::ErrorRecord;

namespace {

constexpr Integer n = 3;
constexpr double lower[n] = {}, upper[n] = {1, 1, 1};
constexpr double hardness[n] = {1.5, 2.5, 3.5}, place[n] = {0.3, 0.55, 0.8};

double sum(const double x[]) { return hardness[0] * x[0] + hardness[1] * x[1] + hardness[2] * x[2]; }

// The product of factor(x, hardness, place) over the axes, or of integrals that depend on hardness and place alone.
template <class Factor>
double product(const double x[], Factor factor)
{
    return factor(x[0], hardness[0], place[0]) * factor(x[1], hardness[1], place[1]) *
           factor(x[2], hardness[2], place[2]);
}
template <class Factor>
double product(Factor factor)
{
    return product(lower, [=](double, double h, double c) { return factor(h, c); });
}

// The alternating sum over the corners of the cube that integrating (1 + sum(x))^-4 gives.
double corner_peak_integral()
{
    double total = 0;
    for (int corner = 0; corner < 8; ++corner) {
        const double x[] = {corner & 1 ? 1.0 : 0.0, corner & 2 ? 1.0 : 0.0, corner & 4 ? 1.0 : 0.0};
        total += (x[0] + x[1] + x[2] == 1 || x[0] + x[1] + x[2] == 3 ? -1 : 1) / (1 + sum(x));
    }
    return total / (6 * hardness[0] * hardness[1] * hardness[2]);
}

// optimism: how many times its estimate the error of cubature may be. The estimate is the difference of two rules, no
// bound.
// clang-format off
const struct {
    const char* what;
    double exact;
    Xel_PointIntegrand f;
    double optimism = 1;
} integrals[] = {
    {"oscillation",
     std::cos(0.6 + sum(upper) / 2) * product([](double h, double) { return std::sin(h / 2) / (h / 2); }),
     [](Integer, const double x[]) { return std::cos(0.6 + sum(x)); }},
    {"peaks on the axes",
     product([](double h, double c) { return h * (std::atan(h * (1 - c)) + std::atan(h * c)); }),
     [](Integer, const double x[]) {
         return product(x, [](double t, double h, double c) { return 1 / (1 / (h * h) + (t - c) * (t - c)); }); }},
    {"peak in a corner", corner_peak_integral(), [](Integer, const double x[]) { return std::pow(1 + sum(x), -4); }, 4},
    {"bell",
     product([](double h, double c) {
         return std::sqrt(std::atan(1.0)) / h * (std::erf(h * (1 - c)) + std::erf(h * c)); }),
     [](Integer, const double x[]) {
         return product(x, [](double t, double h, double c) { return std::exp(-h * h * (t - c) * (t - c)); }); }},
    {"edges",
     product([](double h, double c) { return (2 - std::exp(-h * c) - std::exp(-h * (1 - c))) / h; }),
     [](Integer, const double x[]) {
         return product(x, [](double t, double h, double c) { return std::exp(-h * std::abs(t - c)); }); }, 4},
    {"jumps",
     product([](double h, double c) { return std::expm1(h * c) / h; }),
     [](Integer, const double x[]) {
         return x[0] < place[0] && x[1] < place[1] && x[2] < place[2] ? std::exp(sum(x)) : 0.0; }},
};
// clang-format on

}  // namespace

TEST(BoxIntegrals, ByCubature)
{
    for (const auto& integral : integrals) {
        SCOPED_TRACE(integral.what);
        ErrorRecord fail;
        Integer minpts = 0;
        double finval, acc;
        d01fcc(n, integral.f, lower, upper, &minpts, 2000000, 1e-3, &finval, &acc, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LE(acc, 1e-3);
        EXPECT_LE(std::abs(finval - integral.exact), integral.optimism * acc * std::abs(finval));
    }
}

TEST(BoxIntegrals, ByMonteCarlo)
{
    g05cbc(12);
    for (const auto& integral : integrals) {
        SCOPED_TRACE(integral.what);
        ErrorRecord fail;
        Integer mincls = 2000;
        double finest, acc;
        Xel_MC_Work work = nullptr;
        d01gbc(n, integral.f, Xel_ManyIterations, Xel_Cold, lower, upper, &mincls, 1000000, 5e-3, &finest, &acc, &work,
               &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LE(acc, 5e-3);
        // acc is two standard errors.
        EXPECT_LE(std::abs(finest - integral.exact), 1.5 * acc * std::abs(finest));
        void* block = work;
        x04bdc(&block);
    }
}
