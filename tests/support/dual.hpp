// Numbers that carry their derivatives along, so that a test problem needs to be written only once.
#pragma once

#include <array>
#include <cmath>

namespace xel::test {

// A value with its derivatives by up to twelve variables.
struct Dual {
    double value = 0.0;
    // Entry j is the derivative by variable j. The caller chooses the numbering, and numbers that
    // meet in one expression must share it.
    std::array<double, 12> slope{};

    Dual() = default;
    // A plain number converts implicitly and has zero slopes, as a constant should. To make it
    // variable j, set slope[j] to 1 afterwards.
    Dual(double number) : value(number) {}

    // f(a), given f'(a)
    static Dual of(const Dual& a, double f, double df)
    {
        Dual result(f);
        for (std::size_t j = 0; j < a.slope.size(); ++j) result.slope[j] = df * a.slope[j];
        return result;
    }
    // The chain rule for f(a, b), given both partial derivatives. For a * b at 3 and 4, with
    // slopes (1, 0) and (0, 1), the value is 12 and the slopes are 4 * (1, 0) + 3 * (0, 1) = (4,
    // 3).
    static Dual of(const Dual& a, const Dual& b, double f, double df_da, double df_db)
    {
        Dual result(f);
        for (std::size_t j = 0; j < a.slope.size(); ++j) result.slope[j] = df_da * a.slope[j] + df_db * b.slope[j];
        return result;
    }
};
inline Dual operator+(const Dual& a, const Dual& b) { return Dual::of(a, b, a.value + b.value, 1.0, 1.0); }
inline Dual operator-(const Dual& a, const Dual& b) { return Dual::of(a, b, a.value - b.value, 1.0, -1.0); }
inline Dual operator-(const Dual& a) { return Dual::of(a, -a.value, -1.0); }
inline Dual operator*(const Dual& a, const Dual& b) { return Dual::of(a, b, a.value * b.value, b.value, a.value); }
inline Dual operator/(const Dual& a, const Dual& b)
{
    // For 6 / 2 the factors are 1 / 2 = 0.5 and -6 / 4 = -1.5.
    return Dual::of(a, b, a.value / b.value, 1.0 / b.value, -a.value / (b.value * b.value));
}
inline Dual exp(const Dual& a) { return Dual::of(a, std::exp(a.value), std::exp(a.value)); }
inline Dual log(const Dual& a) { return Dual::of(a, std::log(a.value), 1.0 / a.value); }
inline Dual sin(const Dual& a) { return Dual::of(a, std::sin(a.value), std::cos(a.value)); }
inline Dual cos(const Dual& a) { return Dual::of(a, std::cos(a.value), -std::sin(a.value)); }
inline Dual atan(const Dual& a) { return Dual::of(a, std::atan(a.value), 1.0 / (1.0 + a.value * a.value)); }
// At zero the factor is infinite, and infinity times a zero slope is NaN, so even a constant zero
// gets NaN slopes.
inline Dual sqrt(const Dual& a) { return Dual::of(a, std::sqrt(a.value), 0.5 / std::sqrt(a.value)); }
// The exponent is a plain number, so no derivative by it is carried.
inline Dual pow(const Dual& a, double p) { return Dual::of(a, std::pow(a.value, p), p * std::pow(a.value, p - 1.0)); }
inline Dual square(const Dual& x) { return x * x; }
inline Dual cube(const Dual& x) { return x * x * x; }

}  // namespace xel::test
