// The 25 systems of T. E. Hull, W. H. Enright, B. M. Fellen and A. E. Sedgwick, Comparing numerical methods for
// ordinary differential equations, 1972: single equations (A), small systems (B), moderate ones (C), orbits (D) and
// equations of higher order (E), all from 0 to 20.
#pragma once

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "xel/d02.h"

namespace xel::test {

using Reals = std::vector<double>;

// One initial value problem with its solution at 20. The tests integrate slopes from start and
// compare with end component by component, so both must have the same length. The slopes capture
// nothing, so whatever varies between two problems of one family has to enter through start or the
// number of equations.
struct Problem {
    const char* name;
    Xel_ODE_System slopes;
    Reals start;
    Reals end;  // the solution at 20
    Integer size() const { return static_cast<Integer>(start.size()); }
};

inline Problem orbit(const char* name, double eccentricity)
{
    const double e = eccentricity, b = std::sqrt(1.0 - e * e);
    double anomaly = 20.0;  // Kepler's equation
    // Newton's method for anomaly - e sin(anomaly) = 20. The derivative is at least 1 - e, so the
    // division holds for an ellipse. The count of steps is fixed, with no test of convergence.
    for (int i = 0; i < 50; ++i) anomaly -= (anomaly - e * std::sin(anomaly) - 20.0) / (1.0 - e * std::cos(anomaly));
    // r is the distance from the centre. Differentiating Kepler's equation gives the anomaly a
    // rate of 1 / r, hence the division by r in both velocities of the solution.
    const double c = std::cos(anomaly), s = std::sin(anomaly), r = 1.0 - e * c;
    return {name,
            [](Integer, double, const double y[], double d[], Xel_Comm*) {
                const double r3 = std::pow(y[0] * y[0] + y[1] * y[1], 1.5);
                d[0] = y[2];
                d[1] = y[3];
                d[2] = -y[0] / r3;
                d[3] = -y[1] / r3;
            },
            {1.0 - e, 0.0, 0.0, std::sqrt((1.0 + e) / (1.0 - e))},
            {c - e, b * s, -s / r, b * c / r}};
}

// Heat along a rod: the derivative is the second difference.
inline Problem rod(const char* name, int n)
{
    Reals start(n), end(n);
    start[0] = 1.0;
    for (int i = 1; i <= n; ++i)
        for (int j = 1; j <= n; ++j) {
            // The start is expanded in the sine eigenvectors of the second difference. Mode j has
            // the weight 2 / (n + 1) * sin(angle) and dies out at the rate decay. For n = 10 and j
            // = 1 the rate is about 0.081, which leaves exp(-1.62), about 0.2, at 20.
            const double angle = j * std::numbers::pi / (n + 1), decay = 2.0 - 2.0 * std::cos(angle);
            end[i - 1] += 2.0 / (n + 1) * std::sin(angle) * std::sin(i * angle) * std::exp(-20.0 * decay);
        }
    return {name,
            [](Integer m, double, const double y[], double d[], Xel_Comm*) {
                // Neighbours beyond either end count as zero. The size comes from m, which lets
                // one function serve rods of any length.
                for (int i = 0; i < m; ++i) d[i] = (i > 0 ? y[i - 1] : 0.0) - 2.0 * y[i] + (i + 1 < m ? y[i + 1] : 0.0);
            },
            start, end};
}

// The five outer planets, with the rest of the system at the sun.
inline void outer_planets(Integer, double, const double y[], double d[], Xel_Comm*)
{
    constexpr double k2 = 2.95912208286, sun = 1.00000597682;
    constexpr double mass[] = {0.000954786104043, 0.000285583733151, 0.0000437273164546, 0.0000517759138449,
                               0.00000277777777778};
    const auto cubed_distance = [](const double* p, const double* q) {
        return std::pow(std::pow(p[0] - q[0], 2) + std::pow(p[1] - q[1], 2) + std::pow(p[2] - q[2], 2), 1.5);
    };
    constexpr double origin[3] = {};
    // The first 15 values are positions, three for each planet, and the next 15 their velocities
    // in the same order: the second coordinate of planet 2 is y[7], and its velocity y[22].
    for (int i = 0; i < 15; ++i) d[i] = y[15 + i];
    for (int j = 0; j < 5; ++j) {
        const double* const p = y + 3 * j;
        // This assigns, and the loop over the other planets adds to it, so it has to come first.
        // The planet's own mass joins the sun's because the origin moves with the sun, which the
        // planet attracts too.
        for (int i = 0; i < 3; ++i) d[15 + 3 * j + i] = -k2 * (sun + mass[j]) * p[i] / cubed_distance(p, origin);
        for (int k = 0; k < 5; ++k) {
            const double* const q = y + 3 * k;
            // A planet is at distance zero from itself, and the quotient would be 0 / 0.
            if (k == j) continue;
            const double apart = cubed_distance(p, q), from_sun = cubed_distance(q, origin);
            // The pull of planet k on planet j, less its pull on the sun, as the coordinates are
            // relative to the sun.
            for (int i = 0; i < 3; ++i) d[15 + 3 * j + i] += k2 * mass[k] * ((q[i] - p[i]) / apart - q[i] / from_sun);
        }
    }
}

// Solutions in closed form, or by an extrapolation method in 40 digits (A5, B1, B3, B5, C5, E2, E3).
inline std::vector<Problem> nonstiff_problems()
{
    const double x = 20.0, decay = std::exp(-x);
    Reals chain(10), tree(10);
    double poisson = decay, rest = 1.0;
    // The values of C1 are the Poisson terms exp(-x) x^i / i!, each made from the one before:
    // exp(-20), then 20 and 200 times that. The values of C2 are exp(-x) (1 - exp(-x))^i. In both
    // systems the last component only collects, so it has a formula of its own; in C1 it is what
    // remains of the total 1.
    for (int i = 0; i < 9; ++i) {
        chain[i] = poisson;
        rest -= poisson;
        poisson *= x / (i + 1);
        tree[i] = decay * std::pow(1.0 - decay, i);
    }
    chain[9] = rest;
    tree[9] = std::pow(1.0 - decay, 9);
    Reals first_of_ten(10);
    first_of_ten[0] = 1.0;
    // E1 is Bessel's equation of order 1/2 in z = t + 1, solved by sqrt(2 / (pi z)) sin(z). The
    // range of z is therefore 1 to 21, clear of the singular point 0.
    const double z = x + 1.0, wave = std::sqrt(2.0 / (std::numbers::pi * z));
    // For E4: 0.0128 is 0.032 * 0.4, and 0.08 is 0.032 / 0.4, the square of the speed at which the
    // slope vanishes.
    const double fall = std::sqrt(0.0128), speed = std::sqrt(0.08);

    return {
        {"A1", [](Integer, double, const double y[], double d[], Xel_Comm*) { d[0] = -y[0]; }, {1.0}, {decay}},
        {"A2",
         [](Integer, double, const double y[], double d[], Xel_Comm*) { d[0] = -0.5 * y[0] * y[0] * y[0]; },
         {1.0},
         {1.0 / std::sqrt(x + 1.0)}},
        {"A3",
         [](Integer, double t, const double y[], double d[], Xel_Comm*) { d[0] = y[0] * std::cos(t); },
         {1.0},
         {std::exp(std::sin(x))}},
        {"A4",
         [](Integer, double, const double y[], double d[], Xel_Comm*) { d[0] = y[0] / 4 * (1 - y[0] / 20); },
         {1.0},
         {20.0 / (1.0 + 19.0 * std::exp(-x / 4.0))}},
        {"A5",
         [](Integer, double t, const double y[], double d[], Xel_Comm*) { d[0] = (y[0] - t) / (y[0] + t); },
         {4.0},
         {-0.78878266889640142}},
        {"B1",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = 2.0 * (y[0] - y[0] * y[1]);
             d[1] = -(y[1] - y[0] * y[1]);
         },
         {1.0, 3.0},
         {0.67618760085766066, 0.18608160996400298}},
        {"B2",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // The sum stays 3. The start is (1, 1, 1) + 0.5 (1, 0, -1) + 0.5 (1, -2, 1), whose
             // last two parts decay like exp(-t) and exp(-3t). At 20 the latter is below 1e-26, so
             // the solution leaves it out.
             d[0] = -y[0] + y[1];
             d[1] = y[0] - 2.0 * y[1] + y[2];
             d[2] = y[1] - y[2];
         },
         {2.0, 0.0, 1.0},
         {1.0 + 0.5 * decay, 1.0, 1.0 - 0.5 * decay}},
        {"B3",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = -y[0];
             d[1] = y[0] - y[1] * y[1];
             d[2] = y[1] * y[1];
         },
         {1.0, 0.0, 0.0},
         {decay, 0.052572280220485125, 0.94742771771836125}},
        {"B4",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // The solution winds round a torus with r = 2 + cos(t), which is never below 1, so
             // the divisions by r hold along it.
             const double r = std::hypot(y[0], y[1]);
             d[0] = -y[1] - y[0] * y[2] / r;
             d[1] = y[0] - y[1] * y[2] / r;
             d[2] = y[0] / r;
         },
         {3.0, 0.0, 0.0},
         {(2.0 + std::cos(x)) * std::cos(x), (2.0 + std::cos(x)) * std::sin(x), std::sin(x)}},
        {"B5",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // Two sums are constant and can check the end values: y[0]^2 + y[1]^2 = 1 and 0.51
             // y[0]^2 + y[2]^2 = 1.
             d[0] = y[1] * y[2];
             d[1] = -y[0] * y[2];
             d[2] = -0.51 * y[0] * y[1];
         },
         {0.0, 1.0, 1.0},
         {-0.9396570798729204, -0.34211777540007491, 0.7414126596199953}},
        {"C1",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = -y[0];
             for (int i = 1; i < 9; ++i) d[i] = y[i - 1] - y[i];
             d[9] = y[8];
         },
         first_of_ten, chain},
        {"C2",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = -y[0];
             for (int i = 1; i < 9; ++i) d[i] = i * y[i - 1] - (i + 1) * y[i];
             d[9] = 9.0 * y[8];
         },
         first_of_ten, tree},
        rod("C3", 10),
        rod("C4", 51),
        {"C5",
         outer_planets,
         {3.42947415189,   3.35386959711,  1.35494901715,  6.64145542550,  5.97156957878,  2.18231499728,
          11.2630437207,   14.6952576794,  6.27960525067,  -30.1552268759, 1.65699966404,  1.43785752721,
          -21.1238353380,  28.4465098142,  15.3882659679,  -.557160570446, .505696783289,  .230578543901,
          -.415570776342,  .365682722812,  .169143213293,  -.325325669158, .189706021964,  .0877265322780,
          -.0240476254170, -.287659532608, -.117219543175, -.176860753121, -.216393453025, -.0148647893090},
         {-4.7927302243236349,   -2.4205507254490221,  -0.92125093060151187, -4.2173104040352134,
          7.35620294749897,      3.2237859854212118,   4.0355594432622706,   17.19865528670555,
          7.4789107942337028,    -29.987593263248442,  -4.1073109375509296,  -0.92770083217544083,
          -24.421253025184828,   23.814590457465544,   14.920963069513588,   0.34992089630639973,
          -0.57484876879128027,  -0.25516940208791444, -0.52370409789033255, -0.24930004635796617,
          -0.080453416420444657, -0.38752892373341095, 0.056486032887678921, 0.03023606472143343,
          0.041338565467124462,  -0.28623930298413793, -0.1183032405136207,  -0.15119864573592056,
          -0.24600688943187656,  -0.031896874113238771}},
        orbit("D1", 0.1),
        orbit("D2", 0.3),
        orbit("D3", 0.5),
        orbit("D4", 0.7),
        orbit("D5", 0.9),
        {"E1",
         [](Integer, double t, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             d[1] = -(y[1] / (t + 1.0) + (1.0 - 0.25 / ((t + 1.0) * (t + 1.0))) * y[0]);
         },
         {std::sqrt(2.0 / std::numbers::pi) * std::sin(1.0),
          std::sqrt(2.0 / std::numbers::pi) * (std::cos(1.0) - 0.5 * std::sin(1.0))},
         {wave * std::sin(z), wave * (std::cos(z) - 0.5 * std::sin(z) / z)}},
        {"E2",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             d[1] = (1.0 - y[0] * y[0]) * y[1] - y[0];
         },
         {2.0, 0.0},
         {2.0081497621749486, -0.042508875273202147}},
        {"E3",
         [](Integer, double t, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             d[1] = y[0] * y[0] * y[0] / 6.0 - y[0] + 2.0 * std::sin(2.78535 * t);
         },
         {0.0, 0.0},
         {-0.10041788586472407, 0.24114001320959556}},
        {"E4",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             d[1] = 0.032 - 0.4 * y[1] * y[1];
         },
         {30.0, 0.0},
         {30.0 + std::log(std::cosh(fall * x)) / 0.4, speed * std::tanh(fall * x)}},
        {"E5",
         [](Integer, double t, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             // The singular point 25 lies beyond the range. Separating variables gives asinh(y[1])
             // = log(25 / (25 - t)), at 20 log(5), so y[1] ends at (5 - 1 / 5) / 2 = 2.4.
             d[1] = std::sqrt(1.0 + y[1] * y[1]) / (25.0 - t);
         },
         {0.0, 0.0},
         {0.5 * (25.0 * std::log(5.0) - 12.0), 2.4}},
    };
}

}  // namespace xel::test
