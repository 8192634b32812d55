// Eigenvectors of a real Schur form.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

struct SchurEigenvectors {
    std::ptrdiff_t n;
    MatrixView<const double> t;
    const Boolean* select;   // of a block of order 2 the first row counts; without select all vectors are wanted
    std::ptrdiff_t columns;  // the columns that the vectors take
    bool multiplies;         // v is multiplied by the vectors; then all of them are wanted
};

// Columns of v become the eigenvectors from one side; a complex one takes two, its real part and its imaginary one, and
// belongs to the eigenvalue with a positive imaginary part. The largest sum of the parts of an element is 1. work has
// room for 2 n numbers.
void find_schur_eigenvectors(SideOption side, const SchurEigenvectors& problem, const MatrixView<double>& v,
                             double work[]);

// Finds all right eigenvectors, as find_schur_eigenvectors does, in the place of T: an upper triangular matrix.
// rounded: how many rows, from the first one on, have rounding errors; these don't cost a repeated eigenvalue its
// vectors.
void replace_by_eigenvectors(std::ptrdiff_t n, const MatrixView<double>& t, std::ptrdiff_t rounded, double work[]);

}  // namespace xel
