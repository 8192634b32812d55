// The linear algebra of Powell's hybrid method: the Jacobian by differences, its factorisation J = Q R, the step, and
// the update of both factors. Square matrices are row-major; R is packed by rows.
#pragma once

#include <cstddef>

#include "roots/callers_system.hpp"

namespace xel {

struct PackedTriangle {
    Integer n;
    double* first;

    double& operator()(std::ptrdiff_t i, std::ptrdiff_t j) const { return first[i * n - i * (i - 1) / 2 + (j - i)]; }
    void multiply(double x[]) const;             // x := R x
    void multiply_transposed(double x[]) const;  // x := R' x
    void solve(double x[]) const;                // R z = x, with z in x
};

// How a Jacobian is approximated: the diagonals that may hold nonzeros below and above the main one, and the relative
// error of the function's values.
struct Differences {
    Integer below, above;
    double function_error;

    // The evaluations that it takes: columns without a common row are displaced together.
    Integer evaluations(Integer n) const;
};

// jacobian := that at x, given f there. When the caller's function stops it, x stays as displaced.
void difference_jacobian(CallersSystem system, const Differences& differences, Integer n, double x[], const double f[],
                         double jacobian[], Integer stride, Integer* flag, double displaced_f[], double kept_x[]);

// Householder's factorisation. The upper triangle of a becomes that of R but for the diagonal, which is returned apart;
// the lower one, diagonal included, the vectors v of the reflections I - v v' / v_0.
void factorise(Integer n, double a[], Integer stride, double diagonal[], double column_norms[]);
// Replaces these vectors by Q itself.
void form_orthogonal_factor(Integer n, double a[], Integer stride, double scratch[]);

// The minimiser of |R p - qtf| where its scaled length is at most radius, otherwise the point of that length on the
// path that leads there by way of the steepest descent.
void dogleg(const PackedTriangle& r, const double scale[], const double qtf[], double radius, double p[],
            double gradient[], double scratch[]);

// Makes S + u v' triangular again by rotations from the right, where S is an m by n lower trapezoid packed by columns;
// for m = n that is R'. The rotations are left in v and w, for apply_rotations(). Returns whether a diagonal element is
// zero.
bool update_triangle(Integer m, Integer n, double s[], const double u[], double v[], double w[]);
// Applies these rotations to m rows of n elements.
void apply_rotations(Integer m, Integer n, double a[], Integer stride, const double v[], const double w[]);

}  // namespace xel
