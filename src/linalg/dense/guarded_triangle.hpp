// Triangular systems in every form, solved in place as long as no quotient is out of range.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Which system is solved, and which triangle of the matrix it reads.
enum class TriangularSystem : Integer {
    upper_transposed = -1,
    lower_transposed = -2,
    diagonal = 0,
    upper = 1,
    lower = 2,
};

// Returns 0, or k + 1 when the quotient of row k, counted from 0, is out of range; then only the rows that come before
// it in the order of the solution are solved. What a zero of the solution multiplies at its beginning is not read.
std::ptrdiff_t solve_guarded(TriangularSystem system, std::ptrdiff_t n, const MatrixView<const double>& r, double* b);

}  // namespace xel
