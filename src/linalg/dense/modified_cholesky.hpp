// L D L' = G + E for a symmetric G, with a diagonal E just large enough to make the sum safely positive-definite.
#pragma once

#include "xel/types.h"

namespace xel {

// l holds what is beneath the diagonal of G, row by row, and becomes that of L; d becomes D. Elements of D are at least
// tolerance times the size of G, or tolerance itself, and tolerance becomes that bound. Returns the row, from 1 on,
// whose element had to be raised most to reach it, the last one of equals, or 0; a NaN counts as raised.
Integer factorise_modified(Integer n, double& tolerance, double l[], double d[]);

// Solve L x = b, L'x = x and L D L' x = b; x may be b.
void solve_lower(Integer n, const double l[], const double b[], double x[]);
void solve_upper(Integer n, const double l[], double x[]);
void solve_modified(Integer n, const double l[], const double d[], const double b[], double x[]);

}  // namespace xel
