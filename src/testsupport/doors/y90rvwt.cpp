// y90rvw: fills a sparse general matrix by rotations.
#include <cstdio>

#include "testsupport/sparse_matrices.hpp"
#include "xel/internal/y90.h"

// Runs the filling step for a general matrix on a list the caller has already started, and prints
// a message if it fails.
void y90rvw(Integer n, double dens, Integer* nnz, double a[], Integer irow[], Integer icol[], Integer idima,
            Integer seed[], double work[], Integer iw[])
{
    // dens is a plain value here, so the density reached is not handed back; a caller sees failure
    // just through the printed line.
    if (!xel::testsupport::fill_general({.n = n,
                                         .count = nnz,
                                         .a = a,
                                         .row = irow,
                                         .column = icol,
                                         .capacity = idima,
                                         .integers = iw,
                                         .reals = work},
                                        dens, seed))
        std::puts(" Y90RVZ: IDIMA too small ");
}
