// The factors of A + u v' from those of A = Q R.
#pragma once

#include "xel/types.h"

namespace xel {

// Makes S + u v' triangular again by rotations from the right, where S is an m by n lower trapezoid packed by columns;
// for m = n that is R'. The rotations are left in v and w, for apply_rotations(). Returns whether a diagonal element is
// zero.
bool update_triangle(Integer m, Integer n, double s[], const double u[], double v[], double w[]);
// Applies the rotations that update_triangle left in v and w to m rows of n elements.
void apply_rotations(Integer m, Integer n, double a[], Integer stride, const double v[], const double w[]);

}  // namespace xel
