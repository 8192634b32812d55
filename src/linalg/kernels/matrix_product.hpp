// Products with a general, a symmetric and a Hermitian matrix. Column-major callers pass the transposed problem.
#pragma once

#include "linalg/kernels/product_sums.hpp"

namespace xel {

// C := alpha op(A) op(B) + beta C, where C has m rows and n columns, and the sums have k terms.
//
// With an untransposed B whole rows are added up: c_i += (alpha a_il) b_l for each l, but for those with a_il = 0.
// Otherwise c_ij := alpha (a_i b_j) + beta c_ij.
template <class T>
void general_matrix_product(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, T alpha,
                            const MatrixView<const T>& a, const MatrixView<const T>& b, T beta, const MatrixView<T>& c);

// C := alpha A B + beta C, or alpha B A + beta C for the RightSide. A triangle of A is read; for a Hermitian matrix
// only the real parts of its diagonal.
template <class T>
struct SymmetricMatrix {
    MatrixView<const T> at;
    TriangleOption uplo;
    bool hermitian = false;
};
template <class T>
void symmetric_matrix_product(SideOption side, Integer m, Integer n, T alpha, const SymmetricMatrix<T>& a,
                              const MatrixView<const T>& b, T beta, const MatrixView<T>& c);

}  // namespace xel
