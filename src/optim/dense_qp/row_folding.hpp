// Least squares with many more equations than unknowns, as one with few.
#pragma once

#include "linalg/kernels/matrix_view.hpp"

namespace xel::optim {

// Takes (H b), m by n + 1 with m > n, to an upper triangle by reflections from the left: the first n rows of h receive
// the factor of H, with zeros beneath its diagonal; b receives what goes with it, then the length of the rest, then
// zeros. Blocks of rows are folded into the triangle one after the other, so each is read once. False: no memory, and
// nothing was done.
[[nodiscard]] bool fold_rows(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<double>& h, double b[]);

}  // namespace xel::optim
