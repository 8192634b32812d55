// The standard collection of sums of squares for solvers without constraints: J. J. More, B. S. Garbow and K. E.
// Hillstrom, Testing unconstrained optimization software, ACM Trans. Math. Softw. 7, 1981, in the order there. Each is
// written once; its derivatives come from dual numbers.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "support/dual.hpp"

namespace xel::test {

// Gathers least-squares test problems for solvers: each has a starting point, the known minimum
// sums and a function from the variables to the residuals. squares_problems() builds the list, and
// at() evaluates one entry at a plain point. It gives each variable a slope of its own, so one
// pass through the formulas yields the residuals and, in their slopes, the rows of the Jacobian.
// The formulas count residuals and sums from 1 and subtract 1 when they index a vector.
struct SquaresProblem {
    std::string name;
    // Its length is the number of variables, so n() and at() follow from it.
    std::vector<double> start;
    // Sums of squares without a factor of 1/2. Where there are several, the larger ones belong to
    // local minima or to limits far out, where a search may also end.
    std::vector<double> minima;  // of the sum, all that are known
    // Takes n() variables; the number of residuals is stored nowhere but in the length of the
    // result.
    std::function<std::vector<Dual>(const std::vector<Dual>& x)> residuals;

    int n() const { return static_cast<int>(start.size()); }
    // Reads n() numbers from x. Element i of the result holds residual i, and its slope[j] the
    // derivative by x[j].
    std::vector<Dual> at(const double x[]) const
    {
        std::vector<Dual> variables(x, x + start.size());
        // The derivative of a variable by itself is 1; from these seeds the chain rule carries the
        // slopes through the residuals.
        for (int j = 0; j < n(); ++j) variables[j].slope[j] = 1;
        return residuals(variables);
    }
};

// Differentiates by the exponent as well as by the base. The base has to be positive because of
// the logarithm.
inline Dual power(const Dual& a, const Dual& b) { return exp(b * log(a)); }
// At 0 the slope is that of a itself, the one from the right.
inline Dual size_of(const Dual& a) { return a.value < 0 ? -a : a; }

// The residual functions outlive this call, so they capture the helpers and constants below by
// copy; capturing by reference is left to inner lambdas that finish within one evaluation.
inline std::vector<SquaresProblem> squares_problems()
{
    using V = std::vector<double>;
    using D = std::vector<Dual>;
    // Residuals 1 to m, with f given the number counted from 1.
    const auto each = [](int m, auto f) {
        D r(m);
        for (int i = 1; i <= m; ++i) r[i - 1] = f(i);
        return r;
    };
    // Counts on a default Dual being zero, which is also the result when first > last, as in
    // sum(11, 10, ...) for the last row of the integral equation.
    const auto sum = [](int first, int last, auto term) {
        Dual s;
        for (int j = first; j <= last; ++j) s = s + term(j);
        return s;
    };
    // A starting point whose coordinate j, counted from 1, is f(j).
    const auto starts = [](int n, auto f) {
        V x(n);
        for (int j = 1; j <= n; ++j) x[j - 1] = f(j);
        return x;
    };
    // Weights are applied before squaring, hence the roots: root10 * r adds 10 r^2 to the sum, and
    // small * r adds 1e-5 r^2.
    const double root5 = std::sqrt(5.0), root10 = std::sqrt(10.0), root90 = std::sqrt(90.0), small = std::sqrt(1e-5);

    std::vector<SquaresProblem> all;
    // At the start the residuals are -4.4 and 2.2, a sum of 24.2; both vanish at (1, 1).
    all.push_back({"Rosenbrock", {-1.2, 1}, {0}, [](const D& x) { return D{10 * (x[1] - square(x[0])), 1 - x[0]}; }});
    all.push_back(
        {"Freudenstein and Roth", {0.5, -2}, {0, 48.98425}, [](const D& x) {
             // Both cubics are in Horner form. They vanish at (5, 4): -13 + 5 + 8 and -29 + 5 +
             // 24.
             return D{-13 + x[0] + ((5 - x[1]) * x[1] - 2) * x[1], -29 + x[0] + ((x[1] + 1) * x[1] - 14) * x[1]};
         }});
    all.push_back({"Powell badly scaled", {0, 1}, {0}, [](const D& x) {
                       return D{1e4 * x[0] * x[1] - 1, exp(-x[0]) + exp(-x[1]) - 1.0001};
                   }});
    // Zero at (1e6, 2e-6), so the variables differ by nearly twelve orders of magnitude there.
    all.push_back({"Brown badly scaled", {1, 1}, {0}, [](const D& x) {
                       return D{x[0] - 1e6, x[1] - 2e-6, x[0] * x[1] - 2};
                   }});
    all.push_back(
        {"Beale", {1, 1}, {0}, [](const D& x) {
             // Zero at (3, 0.5), where the brackets are 0.5, 0.75 and 0.875.
             return D{1.5 - x[0] * (1 - x[1]), 2.25 - x[0] * (1 - square(x[1])), 2.625 - x[0] * (1 - cube(x[1]))};
         }});
    all.push_back({"Jennrich and Sampson", {0.3, 0.4}, {124.36218}, [=](const D& x) {
                       return each(10, [&](int i) { return 2 + 2 * i - (exp(i * x[0]) + exp(i * x[1])); });
                   }});
    all.push_back({"helical valley", {-1, 0, 0}, {0}, [](const D& x) {
                       const double r2 = square(x[0]).value + square(x[1]).value;
                       // The angle of (x[0], x[1]) in turns. atan covers just the right
                       // half-plane, so the left one gets half a turn more: the start (-1, 0) has
                       // angle 0.5 and a first residual of -50.
                       double angle = std::atan(x[1].value / x[0].value) / (2 * M_PI) + (x[0].value < 0 ? 0.5 : 0);
                       // On the axis the quotient above is infinite or NaN and can have the wrong
                       // sign for -0.0, so the quarter turn takes its sign from x[1].
                       if (x[0].value == 0) angle = std::copysign(0.25, x[1].value);
                       // The angle was computed from plain values and has no slopes yet; here it
                       // gets its partial derivatives by x[0] and x[1]. The added half turn is
                       // constant and doesn't affect them.
                       const Dual turn =
                           Dual::of(x[0], x[1], angle, -x[1].value / r2 / (2 * M_PI), x[0].value / r2 / (2 * M_PI));
                       return D{10 * (x[2] - 10 * turn), 10 * (sqrt(square(x[0]) + square(x[1])) - 1), x[2]};
                   }});
    // The second minimum is a limit: as x[1] and x[2] grow without bound the fraction vanishes,
    // and x[0] becomes the mean of y, about 0.841.
    all.push_back(
        {"Bard", {1, 1, 1}, {8.2148773e-3, 17.428694}, [=](const D& x) {
             const V y{0.14, 0.18, 0.22, 0.25, 0.29, 0.32, 0.35, 0.39, 0.37, 0.58, 0.73, 0.96, 1.34, 2.10, 4.39};
             return each(15,
                         [&](int i) { return y[i - 1] - (x[0] + i / ((16 - i) * x[1] + std::min(i, 16 - i) * x[2])); });
         }});
    all.push_back({"Gaussian", {0.4, 1, 0}, {1.1279328e-8}, [=](const D& x) {
                       const V y{0.0009, 0.0044, 0.0175, 0.0540, 0.1295, 0.2420, 0.3521, 0.3989};
                       return each(15, [&](int i) {
                           // The data are symmetric about i = 8, so eight numbers serve 15
                           // residuals: i = 1 and i = 15 both read y[0].
                           return x[0] * exp(-x[1] * square((8 - i) / 2.0 - x[2]) / 2) - y[std::min(i, 16 - i) - 1];
                       });
                   }});
    all.push_back({"Meyer", {0.02, 4000, 250}, {87.945855}, [=](const D& x) {
                       const V y{34780, 28610, 23650, 19630, 16370, 13720, 11540, 9744,
                                 8261,  7030,  6005,  5147,  4427,  3820,  3307,  2872};
                       return each(16, [&](int i) { return x[0] * exp(x[1] / (45 + 5 * i + x[2])) - y[i - 1]; });
                   }});
    all.push_back({"Gulf research", {5, 2.5, 0.15}, {0, 0.038, 0.0380}, [=](const D& x) {
                       return each(10, [&](int i) {
                           // t is at most 0.1, so the logarithm is negative and the base of pow
                           // positive; a negative base with a fractional exponent would give NaN.
                           // At (50, 25, 1.5) the power undoes the 2/3 and the residual is t - t.
                           const double t = i / 100.0, y = 25 + std::pow(-50 * std::log(t), 2 / 3.0);
                           return exp(-power(size_of(y - x[1]), x[2]) / x[0]) - t;
                       });
                   }});
    // Several points reach 0: (1, 10, 1), (10, 1, -1), and those with x[0] = x[1] and x[2] = 0.
    // The minimum doesn't identify x.
    all.push_back({"Box three-dimensional", {0, 10, 20}, {0}, [=](const D& x) {
                       return each(10, [&](int i) {
                           const double t = 0.1 * i;
                           return exp(-t * x[0]) - exp(-t * x[1]) - x[2] * (std::exp(-t) - std::exp(-10 * t));
                       });
                   }});
    // Reads four variables from a pointer, so that the extended problem can apply it to each of
    // its blocks. The last two residuals are squares whose slopes vanish at the solution, which
    // makes the Jacobian singular there.
    const auto singular = [=](const Dual* x) {
        return D{x[0] + 10 * x[1], root5 * (x[2] - x[3]), square(x[1] - 2 * x[2]), root10 * square(x[0] - x[3])};
    };
    all.push_back({"Powell singular", {3, -1, 0, 1}, {0}, [=](const D& x) { return singular(x.data()); }});
    all.push_back({"Wood", {-3, -1, -3, -1}, {0}, [=](const D& x) {
                       return D{10 * (x[1] - square(x[0])),     1 - x[0],
                                root90 * (x[3] - square(x[2])), 1 - x[2],
                                root10 * (x[1] + x[3] - 2),     (x[1] - x[3]) / root10};
                   }});
    all.push_back({"Kowalik and Osborne", {0.25, 0.39, 0.415, 0.39}, {3.0750560e-4, 1.0273396e-3}, [=](const D& x) {
                       const V y{0.1957, 0.1947, 0.1735, 0.16, 0.0844, 0.0627, 0.0456, 0.0342, 0.0323, 0.0235, 0.0246};
                       const V u{4, 2, 1, 0.5, 0.25, 0.167, 0.125, 0.1, 0.0833, 0.0714, 0.0625};
                       return each(11, [&](int i) {
                           const double t = u[i - 1];
                           return y[i - 1] - x[0] * (t * t + t * x[1]) / (t * t + t * x[2] + x[3]);
                       });
                   }});
    all.push_back({"Brown and Dennis", {25, 5, -5, -1}, {85822.202}, [=](const D& x) {
                       return each(20, [&](int i) {
                           const double t = i / 5.0;
                           // Each residual is itself a sum of two squares, so the objective is of
                           // degree four in these terms.
                           return square(x[0] + t * x[1] - std::exp(t)) +
                                  square(x[2] + std::sin(t) * x[3] - std::cos(t));
                       });
                   }});
    all.push_back({"Osborne 1", {0.5, 1.5, -1, 0.01, 0.02}, {5.4648947e-5}, [=](const D& x) {
                       const V y{0.844, 0.908, 0.932, 0.936, 0.925, 0.908, 0.881, 0.850, 0.818, 0.784, 0.751,
                                 0.718, 0.685, 0.658, 0.628, 0.603, 0.580, 0.558, 0.538, 0.522, 0.506, 0.490,
                                 0.478, 0.467, 0.457, 0.448, 0.438, 0.431, 0.424, 0.420, 0.414, 0.411, 0.406};
                       return each(33, [&](int i) {
                           const double t = 10 * (i - 1);
                           return y[i - 1] - (x[0] + x[1] * exp(-t * x[3]) + x[2] * exp(-t * x[4]));
                       });
                   }});
    all.push_back({"Biggs EXP6", {1, 2, 1, 1, 1, 1}, {0, 5.6556499e-3, 0.30636677}, [=](const D& x) {
                       return each(13, [&](int i) {
                           const double t = 0.1 * i, y = std::exp(-t) - 5 * std::exp(-10 * t) + 3 * std::exp(-4 * t);
                           // Zero at (1, 10, 1, 5, 4, 3), where the three terms match those of y.
                           return x[2] * exp(-t * x[0]) - x[3] * exp(-t * x[1]) + x[5] * exp(-t * x[4]) - y;
                       });
                   }});
    all.push_back(
        {"Osborne 2", {1.3, 0.65, 0.65, 0.7, 0.6, 3, 5, 7, 2, 4.5, 5.5}, {4.0137736e-2, 1.789813}, [=](const D& x) {
             const V y{1.366, 1.191, 1.112, 1.013, 0.991, 0.885, 0.831, 0.847, 0.786, 0.725, 0.746, 0.679, 0.608,
                       0.655, 0.616, 0.606, 0.602, 0.626, 0.651, 0.724, 0.649, 0.649, 0.694, 0.644, 0.624, 0.661,
                       0.612, 0.558, 0.533, 0.495, 0.500, 0.423, 0.395, 0.375, 0.372, 0.391, 0.396, 0.405, 0.428,
                       0.429, 0.523, 0.562, 0.607, 0.653, 0.672, 0.708, 0.633, 0.668, 0.645, 0.632, 0.591, 0.559,
                       0.597, 0.625, 0.739, 0.710, 0.729, 0.720, 0.636, 0.581, 0.428, 0.292, 0.162, 0.098, 0.054};
             return each(65, [&](int i) {
                 const double t = (i - 1) / 10.0;
                 // A decaying exponential plus three bell curves: heights in x[1] to x[3],
                 // sharpness in x[5] to x[7], centres in x[8] to x[10].
                 return y[i - 1] - (x[0] * exp(-t * x[4]) + x[1] * exp(-square(t - x[8]) * x[5]) +
                                    x[2] * exp(-square(t - x[9]) * x[6]) + x[3] * exp(-square(t - x[10]) * x[7]));
             });
         }});
    // V(6, 0.0) needs its parentheses: with braces it would be a vector of the two numbers 6 and
    // 0.
    all.push_back({"Watson", V(6, 0.0), {2.2876701e-3}, [=](const D& x) {
                       return each(31, [&](int i) {
                           // With p the polynomial whose coefficients are x, the residuals below
                           // are p' - p^2 - 1 at t = i / 29. These two cases stand for t = 0: p(0)
                           // and p'(0) - p(0)^2 - 1.
                           if (i == 30) return x[0];
                           if (i == 31) return x[1] - square(x[0]) - 1;
                           const double t = i / 29.0;
                           return sum(2, 6, [&](int j) { return (j - 1) * std::pow(t, j - 2) * x[j - 1]; }) -
                                  square(sum(1, 6, [&](int j) { return std::pow(t, j - 1) * x[j - 1]; })) - 1;
                       });
                   }});
    all.push_back(
        {"extended Rosenbrock", starts(10, [](int j) { return j % 2 == 1 ? -1.2 : 1; }), {0}, [=](const D& x) {
             // Variables go in pairs: i = 1 and 2 use x[0] and x[1], i = 3 and 4 use x[2] and
             // x[3].
             return each(10, [&](int i) { return i % 2 == 1 ? 10 * (x[i] - square(x[i - 1])) : 1 - x[i - 2]; });
         }});
    all.push_back({"extended Powell singular", {3, -1, 0, 1, 3, -1, 0, 1}, {0}, [=](const D& x) {
                       D r = singular(x.data()), rest = singular(x.data() + 4);
                       r.insert(r.end(), rest.begin(), rest.end());
                       return r;
                   }});
    all.push_back({"penalty I", {1, 2, 3, 4}, {2.2499775e-5}, [=](const D& x) {
                       return each(5, [&](int i) {
                           // The weak terms pull each variable towards 1 while the last asks for a
                           // sum of squares of 0.25. They can't all vanish, so the minimum is
                           // positive.
                           return i < 5 ? small * (x[i - 1] - 1)
                                        : sum(1, 4, [&](int j) { return square(x[j - 1]); }) - 0.25;
                       });
                   }});
    all.push_back({"penalty II", V(4, 0.5), {9.3762928e-6}, [=](const D& x) {
                       return each(8, [&](int i) {
                           // The first and last residuals have to be dealt with before the general
                           // cases, which would index x[-1] for i = 1 and x[4] for i = 8. Of the
                           // rest, 2 to 4 link neighbours and 5 to 7 take x[1] to x[3] singly.
                           if (i == 1) return x[0] - 0.2;
                           if (i == 8) return sum(1, 4, [&](int j) { return (5 - j) * square(x[j - 1]); }) - 1;
                           if (i > 4) return small * (exp(x[i - 4] / 10) - std::exp(-0.1));
                           return small * (exp(x[i - 1] / 10) + exp(x[i - 2] / 10) - std::exp(i / 10.0) -
                                           std::exp((i - 1) / 10.0));
                       });
                   }});
    all.push_back({"variably dimensioned", starts(10, [](int j) { return 1 - j / 10.0; }), {0}, [=](const D& x) {
                       const Dual s = sum(1, 10, [&](int j) { return j * (x[j - 1] - 1); });
                       // Twelve residuals for ten variables: the weighted sum s enters as itself
                       // and squared. At the start s is -38.5.
                       return each(12, [&](int i) { return i <= 10 ? x[i - 1] - 1 : i == 11 ? s : square(s); });
                   }});
    all.push_back({"trigonometric", V(10, 0.1), {0, 2.7950567e-5, 4.2240e-5, 5.4e-5}, [=](const D& x) {
                       const Dual s = 10 - sum(1, 10, [&](int j) { return cos(x[j - 1]); });
                       return each(10, [&](int i) { return s + i * (1 - cos(x[i - 1])) - sin(x[i - 1]); });
                   }});
    all.push_back({"Brown almost-linear", V(10, 0.5), {0, 1}, [=](const D& x) {
                       const Dual s = sum(1, 10, [&](int j) { return x[j - 1]; });
                       Dual product = 1;
                       for (const Dual& x_j : x) product = product * x_j;
                       // All ones give 0. The minimum of 1 has nine zeros and an 11: the linear
                       // residuals vanish, but the product is 0.
                       return each(10, [&](int i) { return i < 10 ? x[i - 1] + s - 11 : product - 1; });
                   }});
    // Ten inner points of a grid on [0, 1] with step 1/11, shared by the next two problems; the
    // start t (t - 1) is zero at both ends.
    const auto node = [](int j) { return j / 11.0; };
    const V nodes = starts(10, [=](int j) { return node(j) * (node(j) - 1); });
    // Neighbours of variable i; beyond the ends they are the boundary value 0, which keeps the
    // index within x.
    const auto before = [](const D& x, int i) { return i > 1 ? x[i - 2] : Dual(0); };
    const auto after = [](const D& x, int i) { return i < 10 ? x[i] : Dual(0); };
    all.push_back({"discrete boundary value", nodes, {0}, [=](const D& x) {
                       return each(10, [&](int i) {
                           // 242 is 2 * 11^2, so the cube is multiplied by half the squared step.
                           return 2 * x[i - 1] - before(x, i) - after(x, i) + cube(x[i - 1] + node(i) + 1) / 242;
                       });
                   }});
    all.push_back({"discrete integral equation", nodes, {0}, [=](const D& x) {
                       const auto term = [&](int j) { return cube(x[j - 1] + node(j) + 1); };
                       return each(10, [&](int i) {
                           return x[i - 1] +
                                  ((1 - node(i)) * sum(1, i, [&](int j) { return node(j) * term(j); }) +
                                   node(i) * sum(i + 1, 10, [&](int j) { return (1 - node(j)) * term(j); })) /
                                      22;
                       });
                   }});
    all.push_back(
        {"Broyden tridiagonal", V(10, -1.0), {0}, [=](const D& x) {
             return each(10, [&](int i) { return (3 - 2 * x[i - 1]) * x[i - 1] - before(x, i) - 2 * after(x, i) + 1; });
         }});
    all.push_back({"Broyden banded", V(10, -1.0), {0}, [=](const D& x) {
                       return each(10, [&](int i) {
                           const auto term = [&](int j) { return j == i ? Dual(0) : x[j - 1] * (1 + x[j - 1]); };
                           // The band reaches five variables back and one ahead, cut off at the
                           // ends, and term leaves out i itself: for i = 7 it is 2 to 6 and 8.
                           return x[i - 1] * (2 + 5 * square(x[i - 1])) + 1 -
                                  sum(std::max(1, i - 5), std::min(10, i + 1), term);
                       });
                   }});
    all.push_back({"linear, full rank", V(5, 1.0), {5}, [=](const D& x) {
                       const Dual s = sum(1, 5, [&](int j) { return x[j - 1]; });
                       // At x = (-1, ..., -1) s is -5: the first five residuals are -1 and the
                       // others 0, hence the minimum of 5.
                       return each(10, [&](int i) { return (i <= 5 ? x[i - 1] : Dual(0)) - s / 5 - 1; });
                   }});
    // The residuals depend on x through s alone, so a whole plane of points is optimal. The best s
    // is 55 / 385 = 1 / 7, which leaves 10 - 55 / 7 = 90 / 42.
    all.push_back({"linear, rank 1", V(5, 1.0), {10 * 9 / 42.0}, [=](const D& x) {
                       const Dual s = sum(1, 5, [&](int j) { return j * x[j - 1]; });
                       return each(10, [&](int i) { return i * s - 1; });
                   }});
    all.push_back({"linear, rank 1, zeros", V(5, 1.0), {124 / 34.0}, [=](const D& x) {
                       const Dual s = sum(2, 4, [&](int j) { return j * x[j - 1]; });
                       // x[0] and x[4] have no influence, and residuals 1 and 10 stay at -1. The
                       // factors 1 to 8 give 10 - 36^2 / 204 = 124 / 34.
                       return each(10, [&](int i) { return (i == 10 ? 0 : i - 1) * s - 1; });
                   }});
    all.push_back({"Chebyquad", starts(8, [](int j) { return j / 9.0; }), {3.5168737e-3}, [=](const D& x) {
                       D r(8);
                       for (const Dual& x_j : x) {
                           // T_0 and T_1 of the Chebyshev polynomials, with x_j moved from [0, 1]
                           // to [-1, 1].
                           Dual last = 1, t = 2 * x_j - 1;
                           const Dual twice = 2 * t;
                           for (Dual& r_i : r) {
                               // Adds degree i before the recurrence T_(i+1) = 2 t T_i - T_(i-1)
                               // moves on; dividing by 8 makes r_i the mean over the variables.
                               r_i = r_i + t / 8;
                               const Dual next = twice * t - last;
                               last = t;
                               t = next;
                           }
                       }
                       // Subtracts the integral over [0, 1], which is -1 / (i^2 - 1) for even
                       // degrees, such as -1/3 for i = 2, and 0 for odd ones.
                       for (int i = 2; i <= 8; i += 2) r[i - 1] = r[i - 1] + 1.0 / (i * i - 1);
                       return r;
                   }});
    return all;
}

}  // namespace xel::test
