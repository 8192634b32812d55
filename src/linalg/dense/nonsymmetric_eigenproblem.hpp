// All eigenvalues and eigenvectors of a real general matrix: balancing, elimination to Hessenberg form, the QR
// algorithm and back substitution.
#pragma once

#include <cstddef>

#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// The sweeps of the QR algorithm that all eigenvalues of a matrix of order n may take together.
constexpr std::ptrdiff_t most_sweeps(Integer n) { return std::ptrdiff_t{30} * n; }

// All functions return whether all eigenvalues were found; infinities and NaNs prevent it. The eigenvalues that weren't
// found are NaNs. sweeps receives the number that each eigenvalue took; for the second one of a pair that was found
// together it is negative.

// The eigenvalues of an upper Hessenberg matrix, whose elements beneath the subdiagonal are not read. accuracy:
// subdiagonal elements that are this small beside their neighbours count as zeros.
bool find_hessenberg_eigenvalues(std::ptrdiff_t n, double accuracy, const MatrixView<double>& h, const Eigenvalues& w,
                                 Integer sweeps[]);

// The columns of V become the eigenvectors of V H V^-1. Those of a conjugate pair are the real and the imaginary part
// of the first one's vector. The matrix is upper triangular outside of the active range. work: 2 n elements.
bool find_hessenberg_eigensystem(std::ptrdiff_t n, ActiveRange active, double accuracy, const MatrixView<double>& h,
                                 const MatrixView<double>& v, const Eigenvalues& w, Integer sweeps[], double work[]);

// The eigenvalues of a general matrix, which is destroyed. balancing: n elements, which may be those of w.
bool find_general_eigenvalues(std::ptrdiff_t n, const MatrixView<double>& a, const Eigenvalues& w, Integer sweeps[],
                              double balancing[]);
// The eigenvalues and, in the columns of v, the eigenvectors of a row-major matrix that is left alone. The matrices h,
// which is scratch, and v are column-major, since most steps work on columns. work: 3 n elements.
bool find_general_eigensystem(std::ptrdiff_t n, const MatrixView<const double>& a, const MatrixView<double>& h,
                              const MatrixView<double>& v, const Eigenvalues& w, Integer sweeps[], double work[]);

}  // namespace xel
