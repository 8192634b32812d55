#include "linalg/sparse/factor_arrays.hpp"

#include <algorithm>

#include "frame/workspace.hpp"

namespace xel::sparse {

bool FactorArrays::resize(std::ptrdiff_t length) const
{
    // Whichever of them fails, all have the smaller length.
    *la = static_cast<Integer>(std::min<std::ptrdiff_t>(*la, length));
    if (!xel::resize(*row, length) || !xel::resize(*column, length) || !xel::resize(*a, length)) return false;
    *la = static_cast<Integer>(length);
    return true;
}

bool FactorArrays::enlarge(std::ptrdiff_t needed) const
{
    if (needed > INT32_MAX) return false;
    // The arrays grow by a part of their length, so that they move seldom.
    return resize(std::min<std::ptrdiff_t>(std::max(needed, *la + std::ptrdiff_t{*la} / 2), INT32_MAX)) ||
           resize(needed);
}

void FactorArrays::trim(std::ptrdiff_t entries, Integer length_before) const
{
    if (*la > length_before) resize(std::max<std::ptrdiff_t>(nnz + entries, length_before));
}

}  // namespace xel::sparse
