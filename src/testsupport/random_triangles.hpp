// Random triangular matrices.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "testsupport/random_matrices.hpp"

namespace xel::testsupport {

// Draws each row of a lower triangle, or each column of an upper one: its diagonal element first.
void draw_triangle(bool lower, const Elements& elements, Integer m, Integer n, const MatrixView<double>& a,
                   Integer seed[]);

// What the elements of a complex triangle are rounded to.
struct ComplexTriangleKind {
    bool integers_on_diagonal, real_diagonal, zero_diagonal, integers_beside;

    static ComplexTriangleKind of_type(Integer type)
    {
        return {type == 2 || type == 4, type == 3 || type == 4, type >= 5, type == 2 || type >= 4};
    }
};
// Draws the diagonal first, then column after column.
void draw_triangle(bool lower, const ComplexTriangleKind& kind, Integer m, Integer n, const MatrixView<Complex>& a,
                   const Complex diagonal_range[], const Complex other_range[], Integer distribution, Integer seed[]);

}  // namespace xel::testsupport
