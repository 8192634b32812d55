// y90ruz: fills a sparse symmetric matrix by rotations.
#include "testsupport/sparse_matrices.hpp"
#include "xel/internal/y90.h"

// Runs the filling step alone on a list the caller has already started; dens comes by value, so
// the density reached is not returned.
void y90ruz(Integer n, double dens, Integer* nnz, double a[], Integer irow[], Integer icol[], Integer idima,
            Integer seed[], double work[], Integer iw[])
{
    xel::testsupport::fill_symmetric(
        {.n = n, .count = nnz, .a = a, .row = irow, .column = icol, .capacity = idima, .integers = iw, .reals = work},
        dens, seed);
}
