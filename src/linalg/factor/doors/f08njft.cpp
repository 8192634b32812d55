// f08njf: turns eigenvectors of a balanced real matrix into those of the original one.
#include "linalg/factor/balancing.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Undoes on the vectors in v what the balancing did to the matrix; job, ilo, ihi and scale must
// therefore be those of the balancing call.
void f08njf(const char* job, const char* side, Integer n, Integer ilo, Integer ihi, const double scale[], Integer m,
            double v[], Integer ldv, Integer* info)
{
    const xel::BalancingJob balancing = xel::balancing_letter(job);
    const SideOption vectors = xel::side_letter(side);
    const xel::Check options = xel::Check().require(1, balancing.valid).side(2, vectors).sizes(3, n);
    // v has n rows of m elements, so ldv is checked against m and not n.
    const Integer bad = xel::check_range(options, 4, ilo, ihi, n).sizes(7, m).stride(9, ldv, m);
    if (xel::refuses("F08NJF/DGEBAK", bad, info)) return;

    xel::undo_balancing<double>(balancing, vectors, n, {ilo - 1, ihi}, scale, m, {v, ldv});
}
