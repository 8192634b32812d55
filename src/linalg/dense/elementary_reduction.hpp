// The reduction of a matrix to upper Hessenberg form by Gaussian elimination with row interchanges, A V = V H. It takes
// half the work of reflections, and V is free: its elements are the multipliers.
#pragma once

#include <cstddef>

#include "linalg/factor/balancing.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Leaves H and, beneath its subdiagonal, the multipliers. partner[j] is the number, from 1, of the row that changed
// places with row j; only the rows after the first one of the active range have any.
void eliminate_to_hessenberg(std::ptrdiff_t n, ActiveRange active, const MatrixView<double>& a, Integer partner[]);

// Forms V from the multipliers that the reduction left.
void form_elimination_factor(std::ptrdiff_t n, ActiveRange active, const Integer partner[],
                             const MatrixView<const double>& h, const MatrixView<double>& v);

}  // namespace xel
