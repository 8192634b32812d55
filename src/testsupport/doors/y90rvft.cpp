// y90rvf: a random sparse matrix with prescribed singular values.
#include <cstdio>

#include "testsupport/sparse_matrices.hpp"
#include "xel/internal/y90.h"

// Sets the values in d, starts a sparse list from them, permutes it and fills it by rotations
// towards the wanted density.
void y90rvf(Integer mode, const char* perm, Integer n, double* dens, Integer* nnz, double a[], Integer irow[],
            Integer icol[], Integer idima, double d[], const double range[], double cond, double scale, Integer dist,
            Integer seed[], Integer iw[], double work[])
{
    using namespace xel::testsupport;
    // The 64-bit product keeps 2 * n from overflowing a 32-bit Integer. Leaving here keeps nnz and
    // dens unchanged.
    if (idima < 2 * std::int64_t{n}) {
        std::puts(" Y90RVF: IDIMA too small ");
        return;
    }
    // Mode 1 maps draws onto the range: range 2 to 6, draw 0.25 and scale 1 give 3. Modes other
    // than 1 and 2 use d as given.
    if (mode == 1)
        for (Integer i = 0; i < n; ++i)
            d[i] = scale * (range[0] + (range[1] - range[0]) * next_real(dist == 2 ? 1 : dist, seed));
    else if (mode == 2) prescribe_values<double>({mode, range, cond, scale, dist}, n, d, seed);

    const SparseList list{
        .n = n, .count = nnz, .a = a, .row = irow, .column = icol, .capacity = idima, .integers = iw, .reals = work};
    start_general(list, d, seed);
    permute(list, !xel::same_letter(*perm, 'R'), seed);
    // A failed fill prints a message, yet the density is still computed from the list.
    if (!fill_general(list, *dens, seed)) std::puts(" Y90RVZ: IDIMA too small ");
    *dens = density(list, false);
}
