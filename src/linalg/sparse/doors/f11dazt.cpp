// f11daz, f11jax, f11dax: link entries with the same key, and find the row of an entry.
#include <algorithm>

#include "linalg/sparse/coordinates.hpp"
#include "xel/internal/f11.h"

void f11daz(Integer m, const Integer key[], Integer kmin, Integer kmax, Integer head[], Integer next[], Integer tail[])
{
    xel::sparse::link_equal_keys(m, key, kmin, kmax, head, next, tail);
}

void f11jax(Integer nnz, Integer n, Integer ichain[], Integer ifirst[], Integer ilast[])
{
    xel::sparse::link_equal_keys(nnz, ichain, 1, n, ifirst, ichain, ilast);
}

void f11dax(Integer n, const Integer rs[], Integer p, Integer* row)
{
    *row = static_cast<Integer>(std::upper_bound(rs, rs + n + 1, p) - rs);
}
