// The smooth surface through values on a triangulation: gradients at the nodes, and the cubics of Clough and Tocher
// between them.
#pragma once

#include "fitting/triangulation.hpp"

namespace xel::fitting {

// Estimates the gradients at the m nodes by a few sweeps towards those with which the surface bends least along the
// edges (R. J. Renka and A. K. Cline, 1984). gradients has the m derivatives with respect to x, then those with respect
// to y.
void estimate_gradients(const Triangulation& triangulation, const double* f, double* gradients);
// Improves given gradients by such sweeps, until no element changes by more than the tolerance. Returns their number.
std::ptrdiff_t improve_gradients(const Triangulation& triangulation, const double* f, double tolerance,
                                 std::ptrdiff_t most_sweeps, double* gradients);

struct SurfaceValue {
    double value;
    bool is_inside;  // of the triangulation
    bool is_found;   // false: the triangulation is no such thing
    bool has_slope;  // not outside, nor in a triangle without an area
};
// start is the node to begin the search at, and then one near p. slope receives the derivatives, if there is one: 0
// where they aren't known.
SurfaceValue surface_value(const Triangulation& triangulation, const double* f, const double* gradients, Point p,
                           Integer& start, Point* slope = nullptr);
// The value and slope of the cubics of a given triangle, also where its cubics go on beyond it.
SurfaceValue value_of_triangle(const Triangulation& triangulation, const double* f, const double* gradients,
                               const Place& triangle, Point p, Point* slope);

}  // namespace xel::fitting
