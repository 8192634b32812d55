// Linear equations between neighbouring points of a mesh, closed by conditions that join its two ends.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"

namespace xel::ode {

// Equations for the vectors y(0), ..., y(m-1) of n elements each:
//
//     left(k) y(k) + right(k) y(k+1) = r(k),   k = 0, ..., m-2          the intervals
//     at_start y(0) + at_end y(m-1) = r(m-1)                            the conditions
//
// One point after the other is eliminated by reflections from the two blocks of rows in which it occurs; they leave a
// relation between the ends alone. Orthogonality keeps solutions that grow and solutions that decay apart, whichever
// ends the conditions are for, where pivots chosen among rows may not. Time and memory are linear in m.
class BlockEquations {
public:
    // For each point matrix has 6 n^2 elements, and scalars 2 n.
    BlockEquations(std::ptrdiff_t n, double matrix[], double scalars[]) : n_(n), matrix_(matrix), scalars_(scalars) {}

    // A new matrix of zeros for m >= 3 points, to be filled through the views.
    void clear(std::ptrdiff_t m);
    MatrixView<double> left(std::ptrdiff_t k) const { return k == 0 ? block(1).from(0, n_) : block(k).from(n_, 0); }
    MatrixView<double> right(std::ptrdiff_t k) const { return k == 0 ? block(1) : block(k).from(n_, 2 * n_); }
    MatrixView<double> at_start() const { return block(m_ - 1).from(n_, n_); }
    MatrixView<double> at_end() const { return block(m_ - 1).from(n_, 0); }

    // Factorises the matrix. False when it is singular to working precision.
    bool factorise();
    // Solves the equations: y takes the place of r.
    void solve(double r[]) const;
    // Solves those with the transposed matrix: u has a vector for each point, and becomes one for each row of blocks.
    void solve_transposed(double u[]) const;

private:
    // The 2n rows in which y(k) stands when its turn comes. Columns: y(k), y(0), y(k+1).
    MatrixView<double> block(std::ptrdiff_t k) const { return {matrix_ + (k - 1) * 6 * n_ * n_, 3 * n_}; }
    // The last block holds nothing but the two ends, and is reduced altogether.
    std::ptrdiff_t reduced_columns(std::ptrdiff_t k) const { return k == m_ - 1 ? 2 * n_ : n_; }

    std::ptrdiff_t n_, m_ = 0;  // elements of a vector, and points
    double *matrix_, *scalars_;
};

}  // namespace xel::ode
