// Equations with a real Schur form: an upper triangular matrix with blocks of order 2 on its diagonal, where an element
// beneath it is not zero.
#pragma once

#include <cstddef>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// The order of the block that begins, or ends, in row k of a Schur form of order n.
inline int block_at(const MatrixView<const double>& t, std::ptrdiff_t n, std::ptrdiff_t k)
{
    return k + 1 < n && t(k + 1, k) != 0.0 ? 2 : 1;
}
inline int block_before(const MatrixView<const double>& t, std::ptrdiff_t end)
{
    return end > 1 && t(end - 1, end - 2) != 0.0 ? 2 : 1;
}
// The transpose of a Schur form, with its rows and columns reversed: so it is a Schur form as well.
inline MatrixView<const double> reversed_transpose(const MatrixView<const double>& t, std::ptrdiff_t n)
{
    return t.reversed(n).transposed();
}

double largest_element(std::ptrdiff_t n, const MatrixView<const double>& t);

struct SchurSolution {
    double scale;
    int perturbed;  // the order of the last block that had to be perturbed, or 0
};

// Solves (unit T - w I) y = scale x and leaves y in x; real, or Complex for complex w. Blocks smaller than least are
// perturbed. scale is 1 unless y would leave the range. bound: no element of unit T is larger.
// rounded: how many rows, from the first one on, have rounding errors; beside a zero divisor these count as zero.
template <class E>
SchurSolution solve_schur_equations(std::ptrdiff_t n, const MatrixView<const double>& t, E w, double least,
                                    double bound, E x[], double unit = 1.0, std::ptrdiff_t rounded = 0);

// Solves A X + sign X B = scale C for matrices of orders up to 2, where A and B are transposed on request.
struct SylvesterEquation {
    int rows, columns;
    MatrixView<const double> a, b, c;
    double sign;
};
struct SylvesterSolution {
    double x[2][2];
    double scale;
    bool perturbed;
};
SylvesterSolution solve_sylvester(const SylvesterEquation& equation);

}  // namespace xel
