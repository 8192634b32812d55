// On which side of a line a point lies, right for all points.
#pragma once

#include <cmath>

namespace xel::fitting {

struct Point {
    double x, y;
    bool operator==(const Point&) const = default;
};

// The sign of the area of (a, b, c) where rounding could have changed it.
[[gnu::cold]] int exact_orientation(Point a, Point b, Point c);

// 1: c lies to the left of the line from a to b, -1: to its right, 0: on it. Where a coordinate is no finite number, 0.
inline int orientation(Point a, Point b, Point c)
{
    const double left = (a.x - c.x) * (b.y - c.y), right = (a.y - c.y) * (b.x - c.x);
    const double area = left - right, certain = 4e-16 * (std::fabs(left) + std::fabs(right)) + 1e-290;
    if (area > certain && area < HUGE_VAL) return 1;
    if (-area > certain && -area < HUGE_VAL) return -1;
    return exact_orientation(a, b, c);
}

}  // namespace xel::fitting
