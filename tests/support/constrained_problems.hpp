// Published test problems of constrained optimisation: W. Hock and K. Schittkowski, Test examples for nonlinear
// programming codes, 1981, under their numbers. Each is written once; its derivatives come from dual numbers.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "support/dual.hpp"

namespace xel::test {

// A problem is plain data plus one callable. The length of start fixes the number of variables,
// and the length of constraints the number of constraints, so neither is stored twice. A solver
// test reads bounds and kinds through the small methods and gets values and slopes from at().
struct ConstrainedProblem {
    std::string name;
    // The start need not be feasible: problem 2 starts at x[1] = 1 under a lower bound of 1.5, and
    // problem 21 at x[0] = -1 under a lower bound of 2.
    std::vector<double> start;
    std::vector<double> lower, upper;  // of the variables; one number is for all of them
    // The constraints: > c(x) >= 0, = c(x) = 0; g and e are the same for linear ones, which come first.
    std::string constraints;
    // Some minima are exact expressions and others rounded decimals, so a comparison needs a
    // tolerance that allows for the digits given.
    double minimum;
    std::vector<double> others;  // values at local minima where solvers may end as well
    // Returns the objective and writes c[0] to c[count() - 1], in the order of the characters in
    // constraints. The two must be kept in step by hand, as nothing here checks them.
    std::function<Dual(const Dual x[], Dual c[])> functions;

    int n() const { return static_cast<int>(start.size()); }
    int count() const { return static_cast<int>(constraints.size()); }
    // The position of the first nonlinear sign is the number of linear constraints before it:
    // "eg>" gives 2. Without such a sign find_first_of returns npos, and min turns that into the
    // full count, so "gg" gives 2 and an empty string 0. A linear constraint placed after a
    // nonlinear one would not be counted.
    int linear() const { return static_cast<int>(std::min(constraints.find_first_of(">="), constraints.size())); }
    // A list of one number serves every variable; a longer one needs an entry for each, since j
    // indexes it directly.
    double lower_of(int j) const { return lower[lower.size() == 1 ? 0 : j]; }
    double upper_of(int j) const { return upper[upper.size() == 1 ? 0 : j]; }

    // The objective and the constraints with all their derivatives.
    Dual at(const double x[], std::vector<Dual>& c) const
    {
        std::vector<Dual> variables(start.size());
        for (int j = 0; j < n(); ++j) {
            variables[j] = x[j];
            // The slope of a variable with respect to itself is 1. With this seed the arithmetic
            // on dual numbers carries the partial derivative by x[j] in slope[j] of every result.
            variables[j].slope[j] = 1.0;
        }
        // The extra element gives c storage even when there are no constraints. It is not a
        // constraint, so callers must go by count() and not by c.size().
        c.resize(constraints.size() + 1);
        return functions(variables.data(), c.data());
    }
};

// Rosenbrock's function, zero at (1, 1) and nowhere lower. Several problems share it and differ
// only in the bounds and constraints that cut this point off or leave it in.
inline Dual valley(const Dual x[]) { return 100 * square(x[1] - x[0] * x[0]) + square(1 - x[0]); }

inline std::vector<ConstrainedProblem> constrained_problems()
{
    // Stands for a missing bound, so a solver that reads the bounds has to treat 1e20 as infinite.
    constexpr double none = 1e20;
    const double root2 = std::sqrt(2.0);
    std::vector<ConstrainedProblem> all;
    // others comes last here, unlike in the struct, so that most problems can leave it out. The
    // push_back below must list the fields in the struct's order. The lambdas have auto parameters
    // and are fixed to Dual pointers only when they are stored as std::function.
    const auto add = [&](const char* name, std::vector<double> start, std::vector<double> lower,
                         std::vector<double> upper, const char* constraints, double minimum, auto functions,
                         std::vector<double> others = {}) {
        all.push_back({name, start, lower, upper, constraints, minimum, others, functions});
    };
    using V = std::vector<double>;

    // The minimum of valley at (1, 1) respects the bound x[1] >= -1.5, so the answer is 0.
    add("1", V{-2, 1}, V{-none, -1.5}, V{none}, "", 0.0, [](auto x, auto) { return valley(x); });
    add(
        "2", V{-2, 1}, V{-none, 1.5}, V{none}, "", 0.0504261879, [](auto x, auto) { return valley(x); }, V{4.94122932});
    add("3", V{10, 1}, V{-none, 0}, V{none}, "", 0.0, [](auto x, auto) { return x[1] + 1e-5 * square(x[1] - x[0]); });
    // Both variables end on their lower bounds: at (1, 0) the objective is 2^3 / 3 = 8/3.
    add("4", V{1.125, 0.125}, V{1, 0}, V{none}, "", 8.0 / 3, [](auto x, auto) { return cube(x[0] + 1) / 3 + x[1]; });
    // The minimum is at x[0] = 1/2 - pi/3 and x[1] = -1/2 - pi/3, where the sine is that of -2 pi
    // / 3, or -sqrt(3)/2, and the other terms add up to -pi/3.
    add("5", V{0, 0}, V{-1.5, -3}, V{4, 3}, "", -std::sqrt(3.0) / 2 - std::acos(-1.0) / 3,
        [](auto x, auto) { return sin(x[0] + x[1]) + square(x[0] - x[1]) - 1.5 * x[0] + 2.5 * x[1] + 1; });
    add("6", V{-1.2, 1}, V{-none}, V{none}, "=", 0.0, [](auto x, auto c) {
        c[0] = 10 * (x[1] - x[0] * x[0]);
        return square(1 - x[0]);
    });
    // At (0, sqrt(3)) the constraint is 1 + 3 - 4 = 0 and the logarithm vanishes, which leaves
    // -sqrt(3).
    add("7", V{2, 2}, V{-none}, V{none}, "=", -std::sqrt(3.0), [](auto x, auto c) {
        c[0] = square(1 + x[0] * x[0]) + x[1] * x[1] - 4;
        return log(1 + x[0] * x[0]) - x[1];
    });
    add("8", V{2, 1}, V{-none}, V{none}, "==", -1.0, [](auto x, auto c) {
        c[0] = x[0] * x[0] + x[1] * x[1] - 25;
        c[1] = x[0] * x[1] - 9;
        // A constant objective, so that solving means only finding a point that meets both
        // equations. The term 0 * x[0] keeps the result a dual number, with zero slopes.
        return 0 * x[0] - 1;
    });
    // On the line x = (3t, 4t) the objective is sin(pi t / 2) / 2. It reaches -0.5 at t = -1, the
    // point (-3, -4), and again every 4 in t, so tests can rely on the value but not on the point.
    add("9", V{0, 0}, V{-none}, V{none}, "e", -0.5, [](auto x, auto c) {
        const double pi = std::acos(-1.0);
        c[0] = 4 * x[0] - 3 * x[1];
        return sin(pi / 12 * x[0]) * cos(pi / 16 * x[1]);
    });
    add("10", V{-10, 10}, V{-none}, V{none}, ">", -1.0, [](auto x, auto c) {
        c[0] = -3 * x[0] * x[0] + 2 * x[0] * x[1] - x[1] * x[1] + 1;
        return x[0] - x[1];
    });
    add("11", V{4.9, 0.1}, V{-none}, V{none}, ">", -8.498464223, [](auto x, auto c) {
        c[0] = x[1] - x[0] * x[0];
        return square(x[0] - 5) + x[1] * x[1] - 25;
    });
    // The minimum is at (2, 3), on the constraint: 25 - 16 - 9 = 0, and 2 + 9 - 6 - 14 - 21 = -30.
    add("12", V{0, 0}, V{-none}, V{none}, ">", -30.0, [](auto x, auto c) {
        c[0] = 25 - 4 * x[0] * x[0] - x[1] * x[1];
        return 0.5 * x[0] * x[0] + x[1] * x[1] - x[0] * x[1] - 7 * x[0] - 7 * x[1];
    });
    add("14", V{2, 2}, V{-none}, V{none}, "e>", 9 - 2.875 * std::sqrt(7.0), [](auto x, auto c) {
        c[0] = x[0] - 2 * x[1] + 1;
        c[1] = 1 - 0.25 * x[0] * x[0] - x[1] * x[1];
        return square(x[0] - 2) + square(x[1] - 1);
    });
    // At (0.5, 2) the bound and the first constraint both hold with equality, and valley gives 100
    // * 1.75^2 + 0.25 = 306.5. The other value belongs to a minimum where both variables are
    // negative.
    add(
        "15", V{-2, 1}, V{-none}, V{0.5, none}, ">>", 306.5,
        [](auto x, auto c) {
            c[0] = x[0] * x[1] - 1;
            c[1] = x[0] + x[1] * x[1];
            return valley(x);
        },
        V{360.379767});
    add(
        "16", V{-2, 1}, V{-0.5, -none}, V{0.5, 1}, ">>", 0.25,
        [](auto x, auto c) {
            c[0] = x[0] + x[1] * x[1];
            c[1] = x[0] * x[0] + x[1];
            return valley(x);
        },
        V{3.9820946, 23.14466});
    add("17", V{-2, 1}, V{-0.5, -none}, V{0.5, 1}, ">>", 1.0, [](auto x, auto c) {
        c[0] = x[1] * x[1] - x[0];
        c[1] = x[0] * x[0] - x[1];
        return valley(x);
    });
    // At (sqrt(250), sqrt(2.5)) the product is exactly 25 and the objective 2.5 + 2.5 = 5.
    add("18", V{2, 2}, V{2, 0}, V{50}, ">>", 5.0, [](auto x, auto c) {
        c[0] = x[0] * x[1] - 25;
        c[1] = x[0] * x[0] + x[1] * x[1] - 25;
        return 0.01 * x[0] * x[0] + x[1] * x[1];
    });
    add("19", V{20.1, 5.84}, V{13, 0}, V{100}, ">>", -6961.81387558, [](auto x, auto c) {
        c[0] = square(x[0] - 5) + square(x[1] - 5) - 100;
        c[1] = 82.81 - square(x[1] - 5) - square(x[0] - 6);
        return cube(x[0] - 10) + cube(x[1] - 20);
    });
    // The minimum is at (1/2, sqrt(3)/2), on the unit circle of the third constraint and on the
    // upper bound of x[0].
    add(
        "20", V{-2, 1}, V{-0.5, -none}, V{0.5, none}, ">>>", 81.5 - 25 * std::sqrt(3.0),
        [](auto x, auto c) {
            c[0] = x[0] + x[1] * x[1];
            c[1] = x[0] * x[0] + x[1];
            c[2] = x[0] * x[0] + x[1] * x[1] - 1;
            return valley(x);
        },
        V{40.1987298});
    // The start lies below the lower bound 2 of x[0]. The minimum is at (2, 0), where the
    // objective is 0.04 - 100 = -99.96.
    add("21", V{-1, -1}, V{2, -50}, V{50}, "g", -99.96, [](auto x, auto c) {
        c[0] = 10 * x[0] - x[1] - 10;
        return 0.01 * x[0] * x[0] + x[1] * x[1] - 100;
    });
    add("22", V{2, 2}, V{-none}, V{none}, "g>", 1.0, [](auto x, auto c) {
        c[0] = 2 - x[0] - x[1];
        c[1] = x[1] - x[0] * x[0];
        return square(x[0] - 2) + square(x[1] - 1);
    });
    add("23", V{3, 1}, V{-50}, V{50}, "g>>>>", 2.0, [](auto x, auto c) {
        c[0] = x[0] + x[1] - 1;
        c[1] = x[0] * x[0] + x[1] * x[1] - 1;
        c[2] = 9 * x[0] * x[0] + x[1] * x[1] - 9;
        c[3] = x[0] * x[0] - x[1];
        c[4] = x[1] * x[1] - x[0];
        return x[0] * x[0] + x[1] * x[1];
    });
    // At (3, sqrt(3)) the first factor is -9 and the cube is 3 sqrt(3), so the quotient is -27
    // sqrt(3) / (27 sqrt(3)) = -1.
    add("24", V{1, 0.5}, V{0}, V{none}, "ggg", -1.0, [](auto x, auto c) {
        const double root3 = std::sqrt(3.0);
        c[0] = x[0] / root3 - x[1];
        c[1] = x[0] + root3 * x[1];
        c[2] = 6 - x[0] - root3 * x[1];
        return (square(x[0] - 3) - 9) * cube(x[1]) / (27 * root3);
    });
    add("26", V{-2.6, 2, 2}, V{-none}, V{none}, "=", 0.0, [](auto x, auto c) {
        c[0] = (1 + x[1] * x[1]) * x[0] + square(x[2] * x[2]) - 3;
        return square(x[0] - x[1]) + square(square(x[1] - x[2]));
    });
    // At (-1, 1, 0) the constraint is -1 + 0 + 1 = 0 and only 0.01 * 4 = 0.04 is left of the
    // objective.
    add("27", V{2, 2, 2}, V{-none}, V{none}, "=", 0.04, [](auto x, auto c) {
        c[0] = x[0] + x[2] * x[2] + 1;
        return 0.01 * square(x[0] - 1) + square(x[1] - x[0] * x[0]);
    });
    add("28", V{-4, 1, 1}, V{-none}, V{none}, "e", 0.0, [](auto x, auto c) {
        c[0] = x[0] + 2 * x[1] + 3 * x[2] - 1;
        return square(x[0] + x[1]) + square(x[1] + x[2]);
    });
    // At (4, 2 sqrt(2), 2) each of the three squared terms takes 16 of the 48.
    add("29", V{1, 1, 1}, V{-none}, V{none}, ">", -16 * root2, [](auto x, auto c) {
        c[0] = 48 - x[0] * x[0] - 2 * x[1] * x[1] - 4 * x[2] * x[2];
        return -x[0] * x[1] * x[2];
    });
    add("30", V{1, 1, 1}, V{1, -10, -10}, V{10}, ">", 1.0, [](auto x, auto c) {
        c[0] = x[0] * x[0] + x[1] * x[1] - 1;
        return x[0] * x[0] + x[1] * x[1] + x[2] * x[2];
    });
    add("31", V{1, 1, 1}, V{-10, 1, -10}, V{10, 10, 1}, ">", 6.0, [](auto x, auto c) {
        c[0] = x[0] * x[1] - 1;
        return 9 * x[0] * x[0] + x[1] * x[1] + 9 * x[2] * x[2];
    });
    add("32", V{0.1, 0.7, 0.2}, V{0}, V{none}, "e>", 1.0, [](auto x, auto c) {
        c[0] = 1 - x[0] - x[1] - x[2];
        c[1] = 6 * x[1] + 4 * x[2] - cube(x[0]) - 3;
        return square(x[0] + 3 * x[1] + x[2]) + 4 * square(x[0] - x[1]);
    });
    // The minimum is at (0, sqrt(2), sqrt(2)), where the product is -6. At (0, 0, 2) the objective
    // is -6 + 2 = -4; the slopes by x[1] vanish there, so a solver may stop at that point.
    add(
        "33", V{0, 0, 3}, V{0}, V{none, none, 5}, ">>", root2 - 6,
        [](auto x, auto c) {
            c[0] = x[2] * x[2] - x[1] * x[1] - x[0] * x[0];
            c[1] = x[0] * x[0] + x[1] * x[1] + x[2] * x[2] - 4;
            return (x[0] - 1) * (x[0] - 2) * (x[0] - 3) + x[2];
        },
        V{-4.0});
    // Raising x[0] pushes x[1] and then x[2] up through the exponentials until x[2] meets its
    // bound 10. So x[1] = log(10) and x[0] = log(log(10)).
    add("34", V{0, 1.05, 2.9}, V{0}, V{100, 100, 10}, ">>", -std::log(std::log(10.0)), [](auto x, auto c) {
        c[0] = x[1] - exp(x[0]);
        c[1] = x[2] - exp(x[1]);
        return -x[0];
    });
    add("35", V{0.5, 0.5, 0.5}, V{0}, V{none}, "g", 1.0 / 9, [](auto x, auto c) {
        c[0] = 3 - x[0] - x[1] - 2 * x[2];
        return 9 - 8 * x[0] - 6 * x[1] - 4 * x[2] + 2 * x[0] * x[0] + 2 * x[1] * x[1] + x[2] * x[2] + 2 * x[0] * x[1] +
               2 * x[0] * x[2];
    });
    add("36", V{10, 10, 10}, V{0}, V{20, 11, 42}, "g", -3300.0, [](auto x, auto c) {
        c[0] = 72 - x[0] - 2 * x[1] - 2 * x[2];
        return -x[0] * x[1] * x[2];
    });
    // The two constraints are one range, 0 <= x[0] + 2 x[1] + 2 x[2] <= 72, written as two since
    // each entry of c has only one side. The upper end is reached at (24, 12, 12), with the
    // product 3456.
    add("37", V{10, 10, 10}, V{0}, V{42}, "gg", -3456.0, [](auto x, auto c) {
        c[0] = 72 - x[0] - 2 * x[1] - 2 * x[2];
        c[1] = x[0] + 2 * x[1] + 2 * x[2];
        return -x[0] * x[1] * x[2];
    });
    add("38", V{-3, -1, -3, -1}, V{-10}, V{10}, "", 0.0, [](auto x, auto) {
        return valley(x) + 90 * square(x[3] - x[2] * x[2]) + square(1 - x[2]) +
               10.1 * (square(x[1] - 1) + square(x[3] - 1)) + 19.8 * (x[1] - 1) * (x[3] - 1);
    });
    add("39", V{2, 2, 2, 2}, V{-none}, V{none}, "==", -1.0, [](auto x, auto c) {
        c[0] = x[1] - cube(x[0]) - x[2] * x[2];
        c[1] = x[0] * x[0] - x[1] - x[3] * x[3];
        return -x[0];
    });
    add("40", V{0.8, 0.8, 0.8, 0.8}, V{-none}, V{none}, "===", -0.25, [](auto x, auto c) {
        c[0] = cube(x[0]) + x[1] * x[1] - 1;
        c[1] = x[0] * x[0] * x[3] - x[2];
        c[2] = x[3] * x[3] - x[1];
        return -x[0] * x[1] * x[2] * x[3];
    });
    // At (2/3, 1/3, 1/3, 2) the objective is 2 - 2/27 = 52/27. The value 2 occurs wherever the
    // product is zero, such as at the origin, where all its slopes vanish too.
    add("41", V{2, 2, 2, 2}, V{0}, V{1, 1, 1, 2}, "e", 52.0 / 27,
        [](auto x, auto c) {
            c[0] = x[0] + 2 * x[1] + 2 * x[2] - x[3];
            return 2 - x[0] * x[1] * x[2];
        },
        {2.0});
    add("42", V{1, 1, 1, 1}, V{-none}, V{none}, "e=", 28 - 10 * root2, [](auto x, auto c) {
        c[0] = x[0] - 2;
        c[1] = x[2] * x[2] + x[3] * x[3] - 2;
        return square(x[0] - 1) + square(x[1] - 2) + square(x[2] - 3) + square(x[3] - 4);
    });
    // At (0, 1, 2, -1) the first and third constraints are zero, the second is 1 and the objective
    // is -44.
    add("43", V{0, 0, 0, 0}, V{-none}, V{none}, ">>>", -44.0, [](auto x, auto c) {
        // The squares are taken once for all four expressions. The letter c is skipped, as it
        // already names the constraints.
        const auto a = x[0] * x[0], b = x[1] * x[1], d = x[2] * x[2], e = x[3] * x[3];
        c[0] = 8 - a - b - d - e - x[0] + x[1] - x[2] + x[3];
        c[1] = 10 - a - 2 * b - d - 2 * e + x[0] + x[3];
        c[2] = 5 - 2 * a - b - d - 2 * x[0] + x[1] + x[3];
        return a + b + 2 * d + e - 5 * x[0] - 5 * x[1] - 21 * x[2] + 7 * x[3];
    });
    add("46", V{root2 / 2, 1.75, 0.5, 2, 2}, V{-none}, V{none}, "==", 0.0, [](auto x, auto c) {
        c[0] = x[0] * x[0] * x[3] + sin(x[3] - x[4]) - 1;
        c[1] = x[1] + square(x[2] * x[2] * x[3]) - 2;
        return square(x[0] - x[1]) + square(x[2] - 1) + square(square(x[3] - 1)) + cube(square(x[4] - 1));
    });
    // The cube of x[1] - x[2] can be negative, so the sum is not bounded by 0: the value in others
    // lies below the listed minimum, which belongs to the point with all ones. A test must not
    // take minimum for the lowest value here.
    add(
        "47", V{2, root2, -1, 2 - root2, 0.5}, V{-none}, V{none}, "===", 0.0,
        [](auto x, auto c) {
            c[0] = x[0] + x[1] * x[1] + cube(x[2]) - 3;
            c[1] = x[1] - x[2] * x[2] + x[3] - 1;
            c[2] = x[0] * x[4] - 1;
            return square(x[0] - x[1]) + cube(x[1] - x[2]) + square(square(x[2] - x[3])) + square(square(x[3] - x[4]));
        },
        V{-0.0267141827});
    add("48", V{3, 5, -3, 2, -2}, V{-none}, V{none}, "ee", 0.0, [](auto x, auto c) {
        c[0] = x[0] + x[1] + x[2] + x[3] + x[4] - 5;
        c[1] = x[2] - 2 * (x[3] + x[4]) + 3;
        return square(x[0] - 1) + square(x[1] - x[2]) + square(x[3] - x[4]);
    });
    // root2 is captured by value because the stored function is called after
    // constrained_problems() has returned.
    add("60", V{2, 2, 2}, V{-10}, V{10}, "=", 0.0325682003, [=](auto x, auto c) {
        c[0] = x[0] * (1 + x[1] * x[1]) + square(x[2] * x[2]) - 4 - 3 * root2;
        return square(x[0] - 1) + square(x[0] - x[1]) + square(square(x[1] - x[2]));
    });
    add("61", V{0, 0, 0}, V{-none}, V{none}, "==", -143.646142, [](auto x, auto c) {
        c[0] = 3 * x[0] - 2 * x[1] * x[1] - 7;
        c[1] = 4 * x[0] - x[2] * x[2] - 11;
        return 4 * x[0] * x[0] + 2 * x[1] * x[1] + 2 * x[2] * x[2] - 33 * x[0] + 16 * x[1] - 24 * x[2];
    });
    add("63", V{2, 2, 2}, V{0}, V{none}, "e=", 961.715172, [](auto x, auto c) {
        c[0] = 8 * x[0] + 14 * x[1] + 7 * x[2] - 56;
        c[1] = x[0] * x[0] + x[1] * x[1] + x[2] * x[2] - 25;
        return 1000 - x[0] * x[0] - 2 * x[1] * x[1] - x[2] * x[2] - x[0] * x[1] - x[0] * x[2];
    });
    // The lower bound 1e-5 keeps the divisors away from zero, as long as a solver evaluates only
    // within the bounds.
    add("64", V{1, 1, 1}, V{1e-5}, V{none}, ">", 6299.842428, [](auto x, auto c) {
        c[0] = 1 - 4 / x[0] - 32 / x[1] - 120 / x[2];
        return 5 * x[0] + 50000 / x[0] + 20 * x[1] + 72000 / x[1] + 10 * x[2] + 144000 / x[2];
    });
    add("65", V{-5, 5, 0}, V{-4.5, -4.5, -5}, V{4.5, 4.5, 5}, ">", 0.9535288567, [](auto x, auto c) {
        c[0] = 48 - x[0] * x[0] - x[1] * x[1] - x[2] * x[2];
        return square(x[0] - x[1]) + square(x[0] + x[1] - 10) / 9 + square(x[2] - 5);
    });
    // Has the constraints, bounds and start of problem 34 under another objective, so a change to
    // one of them probably belongs in both.
    add("66", V{0, 1.05, 2.9}, V{0}, V{100, 100, 10}, ">>", 0.5181632741, [](auto x, auto c) {
        c[0] = x[1] - exp(x[0]);
        c[1] = x[2] - exp(x[1]);
        return 0.2 * x[2] - 0.8 * x[0];
    });
    // The start meets the product constraint exactly, 25 - 25 = 0, but misses the equation: 1 + 25
    // + 25 + 1 - 40 = 12.
    add("71", V{1, 5, 5, 1}, V{1}, V{5}, ">=", 17.0140173, [](auto x, auto c) {
        c[0] = x[0] * x[1] * x[2] * x[3] - 25;
        c[1] = x[0] * x[0] + x[1] * x[1] + x[2] * x[2] + x[3] * x[3] - 40;
        return x[0] * x[3] * (x[0] + x[1] + x[2]) + x[2];
    });
    add("72", V{1, 1, 1, 1}, V{0.001}, V{4e5, 3e5, 2e5, 1e5}, ">>", 727.67936, [](auto x, auto c) {
        c[0] = 0.0401 - 4 / x[0] - 2.25 / x[1] - 1 / x[2] - 0.25 / x[3];
        c[1] = 0.010085 - 0.16 / x[0] - 0.36 / x[1] - 0.64 * (1 / x[2] + 1 / x[3]);
        return 1 + x[0] + x[1] + x[2] + x[3];
    });
    // The linear equation and inequality come before the nonlinear constraint, so linear() gives
    // 2.
    add("73", V{1, 1, 1, 1}, V{0}, V{none}, "eg>", 29.8943782, [](auto x, auto c) {
        c[0] = x[0] + x[1] + x[2] + x[3] - 1;
        c[1] = 2.3 * x[0] + 5.6 * x[1] + 11.1 * x[2] + 1.3 * x[3] - 5;
        c[2] = 12 * x[0] + 11.9 * x[1] + 41.8 * x[2] + 52.1 * x[3] - 21 -
               1.645 * sqrt(0.28 * x[0] * x[0] + 0.19 * x[1] * x[1] + 20.5 * x[2] * x[2] + 0.62 * x[3] * x[3]);
        return 24.55 * x[0] + 26.75 * x[1] + 39 * x[2] + 40.5 * x[3];
    });
    add("76", V{0.5, 0.5, 0.5, 0.5}, V{0}, V{none}, "ggg", -4.681818181, [](auto x, auto c) {
        c[0] = 5 - x[0] - 2 * x[1] - x[2] - x[3];
        c[1] = 4 - 3 * x[0] - x[1] - 2 * x[2] + x[3];
        c[2] = x[1] + 4 * x[2] - 1.5;
        return x[0] * x[0] + 0.5 * x[1] * x[1] + x[2] * x[2] + 0.5 * x[3] * x[3] - x[0] * x[2] + x[2] * x[3] - x[0] -
               3 * x[1] + x[2] - x[3];
    });
    add("77", V{2, 2, 2, 2, 2}, V{-none}, V{none}, "==", 0.24150513, [=](auto x, auto c) {
        c[0] = x[0] * x[0] * x[3] + sin(x[3] - x[4]) - 2 * root2;
        c[1] = x[1] + square(x[2] * x[2] * x[3]) - 8 - root2;
        return square(x[0] - 1) + square(x[0] - x[1]) + square(x[2] - 1) + square(square(x[3] - 1)) +
               cube(square(x[4] - 1));
    });
    // Shared by problems 78, 80 and 81: it writes the three constraints and returns the product,
    // so calling it for the objective also fills c.
    const auto product = [](auto x, auto c) {
        c[0] = x[0] * x[0] + x[1] * x[1] + x[2] * x[2] + x[3] * x[3] + x[4] * x[4] - 10;
        c[1] = x[1] * x[2] - 5 * x[3] * x[4];
        c[2] = cube(x[0]) + cube(x[1]) + 1;
        return x[0] * x[1] * x[2] * x[3] * x[4];
    };
    add("78", V{-2, 1.5, 2, -1, -1}, V{-none}, V{none}, "===", -2.91970041, product);
    add("79", V{2, 2, 2, 2, 2}, V{-none}, V{none}, "===", 0.0787768209, [=](auto x, auto c) {
        c[0] = x[0] + x[1] * x[1] + cube(x[2]) - 2 - 3 * root2;
        c[1] = x[1] - x[2] * x[2] + x[3] + 2 - 2 * root2;
        c[2] = x[0] * x[4] - 2;
        return square(x[0] - 1) + square(x[0] - x[1]) + square(x[1] - x[2]) + square(square(x[2] - x[3])) +
               square(square(x[3] - x[4]));
    });
    // The exponential is increasing, so the minimum is that of problem 78 passed through exp:
    // exp(-2.9197) = 0.05395. The call to product must stay even if the objective changes, as it
    // sets the constraints.
    add("80", V{-2, 2, 2, -1, -1}, V{-2.3, -2.3, -3.2, -3.2, -3.2}, V{2.3, 2.3, 3.2, 3.2, 3.2}, "===", 0.0539498478,
        [=](auto x, auto c) { return exp(product(x, c)); });
    // The subtracted square is that of c[2], which is zero at every feasible point. The minimum is
    // therefore that of problem 80, and only the slopes away from the constraint differ.
    add("81", V{-2, 2, 2, -1, -1}, V{-2.3, -2.3, -3.2, -3.2, -3.2}, V{2.3, 2.3, 3.2, 3.2, 3.2}, "===", 0.0539498478,
        [=](auto x, auto c) { return exp(product(x, c)) - 0.5 * square(cube(x[0]) + cube(x[1]) + 1); });
    add("100", V{1, 2, 0, 4, 0, 1, 1}, V{-none}, V{none}, ">>>>", 680.6300573, [](auto x, auto c) {
        c[0] = 127 - 2 * x[0] * x[0] - 3 * square(x[1] * x[1]) - x[2] - 4 * x[3] * x[3] - 5 * x[4];
        c[1] = 282 - 7 * x[0] - 3 * x[1] - 10 * x[2] * x[2] - x[3] + x[4];
        c[2] = 196 - 23 * x[0] - x[1] * x[1] - 6 * x[5] * x[5] + 8 * x[6];
        c[3] = -4 * x[0] * x[0] - x[1] * x[1] + 3 * x[0] * x[1] - 2 * x[2] * x[2] - 5 * x[5] + 11 * x[6];
        return square(x[0] - 10) + 5 * square(x[1] - 12) + square(x[2] * x[2]) + 3 * square(x[3] - 11) +
               10 * cube(x[4] * x[4]) + 7 * x[5] * x[5] + square(x[6] * x[6]) - 4 * x[5] * x[6] - 10 * x[5] - 8 * x[6];
    });
    // The lower bound 0.1 keeps the bases of pow positive; a fractional power of a negative number
    // has no real value.
    add("104", V{6, 3, 0.4, 0.2, 6, 6, 1, 0.5}, V{0.1}, V{10}, ">>>>>>", 3.9511634396, [](auto x, auto c) {
        const auto f =
            0.4 * pow(x[0], 0.67) * pow(x[6], -0.67) + 0.4 * pow(x[1], 0.67) * pow(x[7], -0.67) + 10 - x[0] - x[1];
        c[0] = 1 - 0.0588 * x[4] * x[6] - 0.1 * x[0];
        c[1] = 1 - 0.0588 * x[5] * x[7] - 0.1 * x[0] - 0.1 * x[1];
        c[2] = 1 - 4 * x[2] / x[4] - 2 * pow(x[2], -0.71) / x[4] - 0.0588 * pow(x[2], -1.3) * x[6];
        c[3] = 1 - 4 * x[3] / x[5] - 2 * pow(x[3], -0.71) / x[5] - 0.0588 * pow(x[3], -1.3) * x[7];
        // The last two constraints hold the objective itself between 0.1 and 4.2. The minimum,
        // 3.95, lies inside, so neither is active there.
        c[4] = f - 0.1;
        c[5] = 4.2 - f;
        return f;
    });
    add("106", V{5000, 5000, 5000, 200, 350, 150, 225, 425}, V{100, 1000, 1000, 10, 10, 10, 10, 10},
        V{10000, 10000, 10000, 1000, 1000, 1000, 1000, 1000}, "ggg>>>", 7049.24802, [](auto x, auto c) {
            c[0] = 1 - 0.0025 * (x[3] + x[5]);
            c[1] = 1 - 0.0025 * (x[4] + x[6] - x[3]);
            c[2] = 1 - 0.01 * (x[7] - x[4]);
            c[3] = x[0] * x[5] - 833.33252 * x[3] - 100 * x[0] + 83333.333;
            c[4] = x[1] * x[6] - 1250 * x[4] - x[1] * x[3] + 1250 * x[3];
            c[5] = x[2] * x[7] - 1250000 - x[2] * x[4] + 2500 * x[4];
            return x[0] + x[1] + x[2];
        });
    // V(10, 0.1) needs its parentheses: it makes ten values of 0.1, whereas braces would make the
    // two values 10 and 0.1.
    add("112", V(10, 0.1), V{1e-6}, V{none}, "eee", -47.76109086, [](auto x, auto c) {
        constexpr double energy[] = {-6.089,  -17.164, -34.054, -5.914,  -24.721,
                                     -14.986, -24.1,   -10.708, -26.662, -22.179};
        // Both sums rely on a default Dual being zero. The full sum must be ready before the
        // second loop, since every logarithm divides by it; the lower bound 1e-6 keeps the
        // arguments positive.
        Dual sum, f;
        for (int j = 0; j < 10; ++j) sum = sum + x[j];
        for (int j = 0; j < 10; ++j) f = f + x[j] * (energy[j] + log(x[j] / sum));
        c[0] = x[0] + 2 * x[1] + 2 * x[2] + x[5] + x[9] - 2;
        c[1] = x[3] + 2 * x[4] + x[5] + x[6] - 1;
        c[2] = x[2] + x[6] + x[7] + 2 * x[8] + x[9] - 1;
        return f;
    });
    // The three linear constraints are c[0] to c[2]; the other five each contain a square, so they
    // must follow.
    add("113", V{2, 3, 5, 5, 1, 2, 7, 3, 6, 10}, V{-none}, V{none}, "ggg>>>>>", 24.3062091, [](auto x, auto c) {
        c[0] = 105 - 4 * x[0] - 5 * x[1] + 3 * x[6] - 9 * x[7];
        c[1] = -10 * x[0] + 8 * x[1] + 17 * x[6] - 2 * x[7];
        c[2] = 8 * x[0] - 2 * x[1] - 5 * x[8] + 2 * x[9] + 12;
        c[3] = -3 * square(x[0] - 2) - 4 * square(x[1] - 3) - 2 * x[2] * x[2] + 7 * x[3] + 120;
        c[4] = -5 * x[0] * x[0] - 8 * x[1] - square(x[2] - 6) + 2 * x[3] + 40;
        c[5] = -0.5 * square(x[0] - 8) - 2 * square(x[1] - 4) - 3 * x[4] * x[4] + x[5] + 30;
        c[6] = -x[0] * x[0] - 2 * square(x[1] - 2) + 2 * x[0] * x[1] - 14 * x[4] + 6 * x[5];
        c[7] = 3 * x[0] - 6 * x[1] - 12 * square(x[8] - 8) + 7 * x[9];
        return x[0] * x[0] + x[1] * x[1] + x[0] * x[1] - 14 * x[0] - 16 * x[1] + square(x[2] - 10) +
               4 * square(x[3] - 5) + square(x[4] - 3) + 2 * square(x[5] - 1) + 5 * x[6] * x[6] +
               7 * square(x[7] - 11) + 2 * square(x[8] - 10) + square(x[9] - 7) + 45;
    });
    return all;
}

}  // namespace xel::test
