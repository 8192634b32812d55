// The QZ method (Moler and Stewart, 1973) for A x = lambda B x with general real matrices, in four stages. Their
// orthogonal transformations from the left and from the right replace A and B; V gathers those from the right.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

struct Pencil {
    std::ptrdiff_t n;
    MatrixView<double> a, b;  // of A x = lambda B x
    MatrixView<double> v;     // gathers the transformations from the right
    bool wants_vectors;  // otherwise v is not touched, and of a and b only what the eigenvalues depend on is kept up

    std::ptrdiff_t v_rows() const { return wants_vectors ? n : 0; }
    // Where a stage leaves the size below which an element of B counts as zero: in an element of B that is not used.
    double& negligible_b() const { return b(n - 1, 0); }
    // Whether row i is the second one of a diagonal block of order 2.
    bool ends_block(std::ptrdiff_t i) const { return i > 0 && a(i, i - 1) != 0.0; }
};

// All four stages, with the matrices in a range in which no product is lost. Returns how many rows are still unreduced;
// without eigenvectors then.
Integer solve_pencil(const Pencil& pencil, double tolerance, Complex alpha[], double beta[], Integer sweeps[]);

// 1. A becomes upper Hessenberg and B upper triangular. V begins as the unit matrix.
void reduce_pencil(const Pencil& pencil);

// 2. A becomes quasi-triangular, with diagonal blocks of order 1 and 2. tolerance: that of the tests for negligible
// elements, relative to the norms; the machine precision unless it is positive. sweeps[k] counts those with k as the
// last row of the unreduced part. Returns 0, or the number of rows that are still unreduced after 30 n sweeps.
Integer iterate_qz(const Pencil& pencil, double tolerance, Integer sweeps[]);

// 3. The eigenvalues are alpha / beta. Blocks with real ones become triangular.
void find_eigenvalues(const Pencil& pencil, Complex alpha[], double beta[]);

// 4. The columns of V become the eigenvectors, of unit length; of a conjugate pair the first column is the real part
// and the second the imaginary part, with the element of largest modulus real and positive. B receives the eigenvectors
// of the quasi-triangular pencil.
void find_eigenvectors(const Pencil& pencil, const Complex alpha[], const double beta[]);

}  // namespace xel
