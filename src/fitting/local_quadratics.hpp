// Surfaces through scattered points as weighted means of quadratics, one about each point (R. Franke and G. Nielson's
// form of D. Shepard's method).
#pragma once

#include <algorithm>
#include <cmath>
#include <span>

#include "fitting/orientation.hpp"
#include "frame/workspace.hpp"
#include "xel/types.h"

namespace xel::fitting {

struct Nodes {
    std::ptrdiff_t m;
    const double *x, *y, *f;
    Point at(std::ptrdiff_t k) const { return {x[k], y[k]}; }
};

// The longest distance between two points, or the first point i that is the same as an earlier one, j.
struct Spread {
    enum { distinct, not_unique, no_memory } code;
    Integer i, j;
    double diameter;
};
Spread spread_of(const Nodes& nodes);

// The points by cells of the plane. They stand in one array of Integers, which can stay in a caller's record.
class Cells {
public:
    static constexpr std::ptrdiff_t length(std::ptrdiff_t m) { return starts + (m + 2) + m; }  // of the array

    // Sorts the points into at most as many cells as points. Columns and rows are no narrower than the radius, unless
    // there is only one.
    static void sort(const Nodes& nodes, double radius, Integer array[]);
    Cells(const Nodes& nodes, const Integer array[]);

    std::ptrdiff_t column(double x) const;
    std::ptrdiff_t row(double y) const;
    // The points in the cells from first to last of a row.
    std::span<const Integer> points(std::ptrdiff_t row, std::ptrdiff_t first, std::ptrdiff_t last) const
    {
        const Integer* const row_starts = starts_ + row * columns_;
        return {order_ + row_starts[first], order_ + row_starts[last + 1]};
    }
    double diagonal() const { return std::hypot(width_, height_); }

private:
    // The array: the points that lie farthest out on each side, how many cells there are, where each one starts in the
    // order, and the points in that order.
    enum Place { leftmost, rightmost, lowest, highest, columns, rows, starts };

    std::ptrdiff_t columns_, rows_;
    double left_, bottom_, width_, height_;  // of all cells; of one
    const Integer *starts_, *order_;
};

// The points near a place.
class Neighbourhood {
public:
    Neighbourhood(const Nodes& nodes, double radius, const Integer cells[])
        : nodes_(nodes), radius_(radius), cells_(nodes, cells), found_(nodes.m)
    {
    }
    explicit operator bool() const { return static_cast<bool>(found_); }

    // Collects the points in the cells around p that may be nearer than the radius, in ascending order.
    std::ptrdiff_t collect(Point p);
    const Integer* found() const { return found_; }
    // The radius, or the extent of all points where that is smaller: the radius may be infinite.
    double reach() const { return std::min(radius_, cells_.diagonal()); }

private:
    Nodes nodes_;
    double radius_;
    Cells cells_;
    Workspace<Integer> found_;
};

// Finds the quadratic about each point, five coefficients each, from the points within the radius. fewest receives the
// smallest number of them. Returns false without memory.
bool fit_quadratics(const Nodes& nodes, double radius, double* coefficients, Integer& fewest);

// value receives the weighted mean of the quadratics whose points are within the radius of a place. Returns false where
// there are none; value is then 0.
bool mean_of_quadratics(const Nodes& nodes, const double* coefficients, double radius, Neighbourhood& near, Point p,
                        double& value);

}  // namespace xel::fitting
