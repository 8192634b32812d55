// Boundary-value problems of the literature whose solutions are known, as equations y'' = f(x, y, y').
#pragma once

#include <cmath>
#include <numbers>

namespace xel::test {

struct SecondOrderProblem {
    const char* name;
    double a, b;
    double (*second)(double x, double y, double slope);
    // The conditions are built from this too, as y = solution(a) and y = solution(b) unless the
    // problem is periodic, so it must be finite and right at the ends.
    double (*solution)(double x);
    double (*guess)(double x) = nullptr;  // a first approximation, where 0 isn't good enough
    bool periodic = false;                // else the values at the ends are given
};

inline double cosine(double x) { return std::cos(std::numbers::pi * x); }
inline double sine(double x) { return std::sin(std::numbers::pi * x); }
// Solves e y'' = -x y': its slope is proportional to exp(-x^2 / (2 e)), whose derivative is -x / e
// times itself.
inline double layer(double x, double e) { return std::erf(x / std::sqrt(2.0 * e)); }

inline constexpr double pi = std::numbers::pi, pi2 = pi * pi;

// theta = sqrt(2 * 3.5) cosh(theta / 4), the smaller root: the fold is at 3.5138
inline double fold_angle()
{
    double theta = 4.0;
    for (int i = 0; i < 50; ++i) {
        const double c = std::sqrt(7.0);
        // Newton's method on a concave function. From 4, below the smaller root, the steps rise
        // towards it without passing it: 4, 4.37, 4.52 and so on. A start above 4.81, where the
        // derivative is 0, would lead to the larger root.
        theta -= (theta - c * std::cosh(theta / 4.0)) / (1.0 - c * std::sinh(theta / 4.0) / 4.0);
    }
    return theta;
}

// The tests rely on two places here: they take entry 0 as the problem with a layer at the start,
// and look up "near a fold" by its name.
inline const SecondOrderProblem second_order_problems[] = {
    {"layer at the start", 0, 1, [](double, double y, double) { return y / 1e-3; },
     [](double x) {
         // This is sinh((1 - x) / r) / sinh(1 / r), written with exponentials that stay at or
         // below 1.
         const double r = std::sqrt(1e-3);
         return (std::exp(-x / r) - std::exp((x - 2) / r)) / (1 - std::exp(-2 / r));
     }},
    {"layer at the end", 0, 1, [](double, double, double p) { return p / 0.02; },
     [](double x) { return (1 - std::exp((x - 1) / 0.02)) / (1 - std::exp(-50.0)); }},
    {"steep coefficients", -1, 1,
     [](double x, double y, double p) {
         // With y = cosine(x) and p = -pi sine(x) all terms cancel but -0.1 pi2 cosine(x), and a
         // tenth of that divisor gives the second derivative of the cosine.
         return (y - (2 + cosine(x)) * p - (1 + 0.1 * pi2) * cosine(x) - (2 + cosine(x)) * pi * sine(x)) / 0.1;
     },
     cosine},
    {"layer over a slope", -1, 1, [](double, double y, double p) { return (1.05 * y - p) / 0.05; },
     [](double x) { return std::exp(x - 1) + std::exp(-21 * (1 + x)); }},
    {"turning point without a layer", -1, 1,
     [](double x, double y, double p) { return (x * p + y - (1 + 0.01 * pi2) * cosine(x) + pi * x * sine(x)) / 0.01; },
     cosine},
    {"shock at a turning point", -1, 1,
     [](double x, double, double p) { return (-x * p - 1e-3 * pi2 * cosine(x) - pi * x * sine(x)) / 1e-3; },
     [](double x) { return cosine(x) + layer(x, 1e-3) / layer(1, 1e-3); }},
    {"corner at a turning point", -1, 1,
     [](double x, double y, double p) { return (-x * p + y - (1 + 1e-3 * pi2) * cosine(x) - pi * x * sine(x)) / 1e-3; },
     [](double x) {
         const auto part = [](double t) { return t * layer(t, 1e-3) + std::sqrt(2e-3 / pi) * std::exp(-t * t / 2e-3); };
         return cosine(x) + x + part(x) / part(1);
     }},
    {"spike inside", -1, 1, [](double x, double y, double p) { return -(4 * x * p + 2 * y) / (0.01 + x * x); },
     [](double x) { return 1 / (0.01 + x * x); }},
    {"shock alone", -1, 1, [](double x, double, double p) { return -x * p / 1e-3; },
     [](double x) { return 1 + layer(x, 1e-3) / layer(1, 1e-3); }},
    {"fast modes, smooth solution", -1, 1,
     [](double x, double y, double) { return (y - (1e-4 * pi2 + 1) * cosine(x)) / 1e-4; }, cosine},
    {"hard by shooting", 0, 1,
     [](double x, double y, double) { return 400 * (y + cosine(x) * cosine(x)) + 2 * pi2 * cosine(2 * x); },
     [](double x) {
         // The modes exp(20 x) and exp(-20 x) make it hard: an error in the first slope grows by
         // about e^20 = 4.9e8 on the way to the other end.
         return (std::exp(20 * (x - 1)) + std::exp(-20 * x)) / (1 + std::exp(-20.0)) - cosine(x) * cosine(x);
     }},
    {"nonlinear corner", 0, 1, [](double, double, double p) { return (1 - p * p) / 0.05; },
     [](double x) { return 1 + 0.05 * std::log(std::cosh((x - 0.745) / 0.05)); },
     [](double x) { return 1 + std::fabs(x - 0.745); }},
    {"nonlinear layer", 0, 1, [](double x, double y, double) { return (y + y * y - std::exp(-2 * x / 0.1)) / 0.01; },
     [](double x) { return std::exp(-x / 0.1); }},
    {"near a fold", 0, 1, [](double, double y, double) { return -3.5 * std::exp(y); },
     [](double x) {
         // Computed at the first call and kept. At x = 0 and 1 both cosh have the argument theta /
         // 4 in size, so y is 0 there.
         static const double theta = fold_angle();
         return -2 * std::log(std::cosh((x - 0.5) * theta / 2) / std::cosh(theta / 4));
     }},
    {"one of two solutions", 0, 1, [](double, double y, double) { return 1.5 * y * y; },
     [](double x) { return 4 / ((1 + x) * (1 + x)); }, [](double x) { return 4 - 3 * x; }},
    {"periodic", 0, 1, [](double x, double y, double) { return 2500 * (y - cosine(2 * x)) - 4 * pi2 * cosine(2 * x); },
     [](double x) { return cosine(2 * x); }, nullptr, true},
};

}  // namespace xel::test
