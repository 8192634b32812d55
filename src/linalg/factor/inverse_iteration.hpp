// Eigenvectors of a symmetric tridiagonal matrix by inverse iteration.
#pragma once

#include "linalg/factor/tridiagonal_lu.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Eigenvalues, block by block and in ascending order in each; blocks count from 1.
struct EigenvaluesOfBlocks {
    Integer count;
    const double* value;
    const Integer *block, *end_of_block;
};

// Column j of z becomes the eigenvector of eigenvalue j, of unit length and with a positive first largest element. The
// iterations begin with random numbers of the calling thread's generator. Returns how many vectors did not converge,
// and puts their numbers, from 1 on, into failures. iterate has room for n numbers; so have the arrays of lu.
Integer iterate_inversely(Integer n, const double d[], const double e[], const EigenvaluesOfBlocks& eigenvalues,
                          const MatrixView<double>& z, double iterate[], const TridiagonalLu& lu, Integer failures[]);

}  // namespace xel
