// What all trials share: cases, how they end, and how a solution is judged.
#pragma once

#include <cmath>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "xel/types.h"

namespace xel::trials {

using Vector = std::vector<double>;
using Random = std::mt19937_64;

constexpr double none = 1e20;  // no limit

inline double between(double from, double to, Random& random)
{
    return std::uniform_real_distribution<>(from, to)(random);
}
inline double power_of_ten(int from, int to, Random& random)
{
    return std::pow(10.0, std::uniform_int_distribution<>(from, to)(random));
}

// ---- Cases ----

enum class Ending { right, warned, failed, wrong };

struct Outcome {
    Ending ending = Ending::wrong;
    double error = 0.0;                          // of the result, by what is allowed
    char message[40] = "crashed or didn't end";  // the name of the library's code
};

struct Case {
    std::string name;
    std::function<Outcome()> solve;
};
struct Family {
    std::string name;
    std::vector<Case> cases;
};

// families_with (trials.cpp) calls all of these.
std::vector<Family> curves();
std::vector<Family> programs();
std::vector<Family> convex();
std::vector<Family> functions();
std::vector<Family> densities();
std::vector<Family> profits();
std::vector<Family> changes();
std::vector<Family> boundary_values();
std::vector<Family> systems();

inline long calls = 0;  // of the functions that the library was given: they count themselves

// ---- Results ----

// A result with this error: up to 1 it is right.
Outcome judge(const XelError& fail, double error);
// Where there is no solution, as this code ought to tell.
Outcome judge_refusal(const XelError& fail, Integer code);

// The problem "least F(x), where x and its rows keep within limits" at a point that may be its solution.
struct Point {
    Vector x, slope, rows, jacobian;   // slope: that of F. jacobian: that of the rows, one after the other
    Vector lower, upper, multipliers;  // of x, then of the rows
};
// How far x is beyond its limits, or by how much F would fall, as the multipliers tell, if variables and rows moved as
// far as they are large. The former may be 1e-5 of them, the latter this much.
double error_of(const Point& p, double tolerated_fall);

}  // namespace xel::trials
