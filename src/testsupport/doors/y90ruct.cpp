// y90ruc: a random sparse symmetric matrix with prescribed eigenvalues.
#include "testsupport/sparse_matrices.hpp"
#include "xel/y90.h"

// Starts a sparse list with the wanted eigenvalues, permutes it symmetrically and fills it towards
// the density in dens, which then returns the density reached.
void y90ruc(Integer mode, Integer n, double* dens, Integer* nnz, double a[], Integer irow[], Integer icol[],
            Integer idima, double d[], const double range[], double* cond, double scale, Integer dist, Integer seed[],
            Integer iw[], double work[])
{
    using namespace xel::testsupport;
    const SparseList list{
        .n = n, .count = nnz, .a = a, .row = irow, .column = icol, .capacity = idima, .integers = iw, .reals = work};
    // cond is read as a setting and also passed by address; on failure the list is reported as
    // empty.
    if (!start_symmetric(list, {mode, range, *cond, scale, dist}, d, cond, seed)) {
        *nnz = 0;
        *dens = 0.0;
        return;
    }
    permute_symmetrically(list, seed);
    fill_symmetric(list, *dens, seed);
    *dens = density(list, true);
}
