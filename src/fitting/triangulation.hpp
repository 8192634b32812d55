// Delaunay triangulations of points in the plane, and the triangle that a point lies in.
#pragma once

#include <cstddef>

#include "fitting/orientation.hpp"
#include "xel/types.h"

namespace xel::fitting {

// The triangulation as lists of neighbours, which is how it is kept. Nodes and their neighbours are numbered from 1.
// Each node's neighbours come counterclockwise; the list of one on the border starts with the next node on it, and ends
// with the one before it and a 0. ends[k-1] is the length of the lists up to that of node k.
struct Triangulation {
    std::ptrdiff_t m;
    const double *x, *y;
    const Integer *neighbours, *ends;

    Point at(Integer k) const { return {x[k - 1], y[k - 1]}; }
    const Integer* begin(Integer k) const { return k == 1 ? neighbours : neighbours + ends[k - 2]; }
    const Integer* end(Integer k) const { return neighbours + ends[k - 1]; }
    // The node on the other side of the edge from u to v, where that of a triangle on its left is known; 0 at the
    // border.
    Integer across(Integer u, Integer v) const;
};

// Where a point lies: in a triangle, counterclockwise, its edges included; or beyond the edge from a to b of the
// border, then c is 0. All are 0 where no triangle was found.
struct Place {
    Integer a, b, c;
};
Place locate(const Triangulation& triangulation, Point p, Integer start);

// Whether the angles at u and v, on either side of the edge from p to q, are together more than two right ones: then it
// has to give way to one from u to v.
bool exceed_two_right_angles(Point p, Point q, Point u, Point v);

// How a triangulation ended.
enum class Triangulated { done, no_memory, collinear, not_unique };
struct TriangulationOutcome {
    Triangulated code;
    Integer i = 0, j = 0;  // the first points that are the same, from 0
};

// The lists for m >= 3 points with finite coordinates: neighbours has room for 6 m elements, ends for m.
TriangulationOutcome triangulate(std::ptrdiff_t m, const double* x, const double* y, Integer* neighbours,
                                 Integer* ends);

}  // namespace xel::fitting
