// The knots of a smoothing fit along one variable. It puts them on abscissae of the data, where the residuals are
// large.
#pragma once

#include <array>
#include <cstddef>

#include "xel/types.h"

namespace xel::fitting {

// How a smoothing fit ended.
enum class Smoothing {
    done,
    no_memory,
    too_many_knots,         // more than there is room for are needed
    too_many_coefficients,  // as many as there are data
    no_further_knot,        // wherever one would help, there is one already
    no_parameter            // no smoothing parameter meets the condition
};

// Knots that the data's abscissae could take at most: with them the spline interpolates.
constexpr std::ptrdiff_t interpolating_knots(std::ptrdiff_t m) { return m + 4; }

struct KnotLine {
    std::ptrdiff_t m;
    const double* x;  // the data's abscissae, strictly increasing
    double* t;        // the knots
    std::ptrdiff_t n;

    // Work arrays.
    Integer* pieces;               // the piece that each abscissa belongs to
    std::array<double, 4>* basis;  // and the values of its B-splines
    double* squares;               // the sum of squared residuals in each knot interval
    Integer* inner;                // the abscissae inside each interval

    std::ptrdiff_t intervals() const { return n - 7; }
    std::ptrdiff_t coefficients() const { return n - 4; }

    void set_end_knots();
    void interpolate();  // knots for an interpolating spline
    void count_inner();
    // Whether a fit can go on from the knots in t: there is room for them, and they are those of these data.
    bool are_usable(std::ptrdiff_t most) const;
    // Evaluates all B-splines at the abscissae, with the present knots.
    void evaluate_basis() const;

    void clear_squares() const;
    // Adds what the abscissa i contributes. One that is a knot counts half on each side.
    void add_squares(std::ptrdiff_t i, double square) const
    {
        if (i == 0 || pieces[i] == pieces[i - 1]) {
            squares[pieces[i]] += square;
            return;
        }
        squares[pieces[i - 1]] += 0.5 * square;
        squares[pieces[i]] += 0.5 * square;
    }
    // Adds up to count knots, so that there are at most `most` in all. Returns whether there is any new one.
    bool add_knots(std::ptrdiff_t count, std::ptrdiff_t most);
};

// How many knots are next, after the last ones have lowered the sum of squares by reduction, with excess left to go.
std::ptrdiff_t knots_to_add(std::ptrdiff_t last_added, double excess, double reduction, double tolerance);

// Puts a knot into the one of the intervals with the largest squares that has points inside, on the middle one of
// these, but never, for cubics, on the second abscissa or the last but one, and shares the interval's squares and
// points out to its parts. Returns false where no interval qualifies; else there is one knot and one interval more.
bool insert_knot(const double* x, int degree, double* t, std::ptrdiff_t n, double* squares, Integer* inner,
                 std::ptrdiff_t intervals);

// The jumps at the interior knot q of the highest derivative that splines of a degree have, for the B-splines with a
// knot there, scaled so that they don't depend on the unit of x.
template <int degree = 3>
std::array<double, degree + 2> derivative_jumps(const double* t, std::ptrdiff_t n, std::ptrdiff_t q)
{
    constexpr int side = degree + 1;
    const double mean_length = (t[n - side] - t[degree]) / static_cast<double>(n - 2 * degree - 1);
    double distance[2 * side];  // to the knots on either side
    for (int i = 0; i < side; ++i) {
        distance[i] = (t[q] - t[q - side + i]) / mean_length;
        distance[side + i] = (t[q] - t[q + 1 + i]) / mean_length;
    }
    std::array<double, degree + 2> jumps;
    for (int j = 0; j < degree + 2; ++j) {
        double product = distance[j];
        for (int i = 1; i < side; ++i) product *= distance[j + i];
        jumps[j] = (t[q + j] - t[q - side + j]) / mean_length / product;
    }
    return jumps;
}

}  // namespace xel::fitting
