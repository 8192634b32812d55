// What the dense solvers for smooth functions measure by: each threshold of theirs names one of these sizes as its
// unit.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/options/precision_powers.hpp"

namespace xel::optim {

// ---- Of numbers ----

// Beside a number that took some operations: what their rounding errors may make up.
inline constexpr double rounding = 10.0 * precision;

// What "relative" means for the options: beside numbers below 1 it is absolute.
inline double size_from_one(double x) { return 1.0 + std::fabs(x); }

// Numbers between these are counted as they are.
inline constexpr double least_ordinary = 0.01, largest_ordinary = 1000.0;

// A function this near to 0 tells no size. A sum may come there by chance, the length of residuals only by rounding
// errors.
inline constexpr double zero_by_chance = 1e-8, zero_by_rounding = 1e-13;
// Near means beside 1, or, where all numbers are small, as in amps, beside the square of the slope: that of a sum of
// squares has the same unit.
inline bool tells_size(double f, double slope, double zero)
{
    return std::fabs(f) > zero * std::min(1.0, slope * slope);
}

// The size of a variable in any unit, to move it by parts of: that of its number. Where that is zero, its function
// tells, of size f there: by how much x would have to move for a change as large as f. If that says nothing either, it
// is 1. The same goes for a number next to zero, over which the function hardly changes, but it hardly ever belongs to
// a size beyond 1. The function also tells of a number that is large only because it lies far from the origin, as
// seconds since 1970. zero: one of the two above.
inline double own_size(double x, double f, double slope, double zero = zero_by_chance)
{
    constexpr double much_less = 0.02, hardly_any = 1e-3;
    constexpr double most_told = 1e10;  // beyond it the slope is next to nothing by chance
    const double size = std::fabs(x), by_slope = std::fabs(f / slope);
    if (size == 0.0) return tells_size(f, slope, zero) && by_slope < most_told ? by_slope : 1.0;
    if (size < least_ordinary && size < hardly_any * by_slope) return std::min(1.0, by_slope);
    return size > largest_ordinary && by_slope > 0.0 && by_slope < much_less * size ? std::max(1.0, by_slope) : size;
}

// ---- Of functions ----

// A step must bring that part of the fall which the slope at its start promises.
inline constexpr double fair_part = 1e-4;

// The length of a gradient that counts as zero where the function is of order 1: precision^0.3333.
inline constexpr double negligible_gradient_length = 4.813672265298314e-06;

// What errors of a value f may make up, and a change that is clearly none. For solvers that aren't told how precise F
// is.
inline double errors_of_value(double f) { return rounding * size_from_one(f); }
inline double visible_change(double f) { return 100.0 * precision * size_from_one(f); }

// What errors and slopes of a function are measured by, besides its value: 1, or less where its numbers are small, as
// the value tells and the effect of a variable that moves by its size. A value that is next to nothing, only by chance,
// doesn't.
inline double unit_of_function(double value, double effect)
{
    constexpr double next_to_nothing = 1e-3;
    const double size = std::fabs(value);
    return size <= next_to_nothing * effect ? 1.0 : std::min(1.0, size + effect);
}

// By how much a function with these slopes would change, to first order, if all variables vanished and no two terms had
// opposite signs. That has no unit of x. Rounding errors of x change the function by precision times as much. Of x,
// only numbers above `least` and up to `most` may count.
inline double sum_of_terms(std::ptrdiff_t n, const double slopes[], const double x[], double least = 0.0,
                           double most = INFINITY)
{
    double sum = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j)
        if (const double size = std::fabs(x[j]); !(size <= least || size > most)) sum += std::fabs(slopes[j] * x[j]);
    return sum;
}

// The value of a function may be near 0 by chance: its size is this part of its terms, at least.
inline constexpr double least_part_of_terms = 0.1;

// That size for own_size(). Only variables of ordinary size have a say: others may lie far from the origin.
inline double size_of_function(std::ptrdiff_t n, double value, const double slopes[], const double x[])
{
    const double terms = sum_of_terms(n, slopes, x, 0.0, largest_ordinary);
    return std::max(std::fabs(value), least_part_of_terms * terms);
}

// Where all variables begin below this, their numbers may be what rounding errors have left of 0. Others are sizes.
inline constexpr double next_to_zero = 1e-6;

// What a function tells own_size() besides its slopes: its own size, or 0 for none, and up to where numbers count as 0.
struct ToldSizes {
    double f = 0.0, zero = 0.0;

    double number(double x) const { return std::fabs(x) <= zero ? 0.0 : x; }
};

// A tiny number may be a size, as Boltzmann's constant is, or what rounding errors have left of 0, as 0.1 + 0.2 - 0.3
// is. This tells them apart:
//
// 1. Only some numbers may be left of 0: all, if each is below `part`, or else those far below the largest.
// 2. If the others give the function a size, that tells the sizes of all variables.
// 3. If not, the tangent at x tells the function's value at 0. Where variables are truly tiny, the function bends on
//    that short way, and the value isn't 0 beside its terms: then the function has a size as well.
// 4. If it is 0, the numbers count as 0. So do tiny ones of a linear function, such as costs, which never bends.
inline ToldSizes sizes_told_by(std::ptrdiff_t n, double value, const double slopes[], const double x[], double part)
{
    const double largest = largest_size(n, x), zero = largest < part ? part : zero_by_rounding * largest;
    const double steepest = largest_size(n, slopes);
    // What rounding errors leave of a value like 500 log(1 + x).
    const double error = zero_by_rounding * std::min(largest_ordinary, steepest * steepest);
    const bool vanishes_at_0 = std::fabs(value - dot(n, slopes, x)) <= part * sum_of_terms(n, slopes, x) + error;
    const bool others_tell_size = tells_size(sum_of_terms(n, slopes, x, zero), steepest, zero_by_rounding);
    if (vanishes_at_0 && !others_tell_size) return {0.0, zero};
    return {size_of_function(n, value, slopes, x), 0.0};
}

// Lowers the sizes of variables below 1, taken for 1, where a function with these slopes shows that they matter. Others
// may just happen to be near 0.
inline void recognise_small(std::ptrdiff_t n, double value, const double slopes[], const double x[], double sizes[])
{
    constexpr double matters = 1e-3;
    const double terms = std::fabs(value) + sum_of_terms(n, slopes, x);
    for (std::ptrdiff_t j = 0; j < n; ++j)
        if (std::fabs(slopes[j] * x[j]) > matters * terms) sizes[j] = std::min(sizes[j], std::fabs(x[j]));
}

// ---- Of steps ----

// The first trial of a search from x along p: this one, unless it would throw a variable far beyond its size. There the
// function may be flat, as a decay is for any rate that is large enough, and a search that has found a lower value in
// such a place doesn't come back. A step that was cut to twice the size of x isn't meant, nor one of many variables: no
// single one makes their function flat, but it would hold back all others. Nor does it throw one or two variables across
// 0, where a radius or a price is none; more of them are rather the parameters of a model, and some begin with the wrong
// sign.
inline double trial_within_reach(std::ptrdiff_t n, const double x[], const double p[], double trial)
{
    constexpr std::ptrdiff_t few = 2, many = 100;
    constexpr double leap = 2.01;
    constexpr double within_reach = 0.54;    // half would put what begins at 1 on 0, where widths are singular
    constexpr double beyond_0 = 1.001;       // a minimum at 0 is reached at once, but for rounding errors
    constexpr double towards_0 = 2.0 / 3.0;  // with 0.9, implied volatilities end next to 0
    if (n > many) return trial;
    double fastest = 0.0, to_0 = INFINITY;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        fastest = std::max(fastest, std::fabs(p[j]) / size_from_one(x[j]));
        if (n <= few && p[j] * x[j] < 0.0 && std::fabs(x[j]) >= least_ordinary)
            to_0 = std::min(to_0, std::fabs(x[j] / p[j]));
    }
    const bool leads_too_far = trial * fastest > leap || trial > beyond_0 * to_0;
    return leads_too_far ? std::min(within_reach / fastest, towards_0 * to_0) : trial;
}

// ---- Of differences ----

// Forward differences are best over about the root of the function's error, central ones over its third root.
inline double central_interval(double forward) { return std::pow(forward, 0.6666); }

// ---- Of second derivatives ----

// By how much second derivatives that are learnt from the changes of a gradient may differ: a step that they tell loses
// as many digits, and is to keep two.
inline double widest_range(std::ptrdiff_t variables)
{
    return 0.01 / (precision * std::sqrt(static_cast<double>(variables)));
}

}  // namespace xel::optim
