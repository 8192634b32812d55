#include "linalg/sparse/factor_arrays.hpp"

#include <algorithm>

#include "frame/workspace.hpp"

namespace xel::sparse {
namespace {

template <class T>
bool resize_array(T** array, std::ptrdiff_t length)
{
    const std::ptrdiff_t bytes = bytes_of<T>(length);
    void* const moved = bytes < 0 ? nullptr : x04bcc(*array, static_cast<std::size_t>(bytes));
    if (moved != nullptr) *array = static_cast<T*>(moved);
    return moved != nullptr;
}

}  // namespace

bool FactorArrays::resize(std::ptrdiff_t length) const
{
    // Whichever of them fails, all have the smaller length.
    *la = static_cast<Integer>(std::min<std::ptrdiff_t>(*la, length));
    if (!resize_array(row, length) || !resize_array(column, length) || !resize_array(a, length)) return false;
    *la = static_cast<Integer>(length);
    return true;
}

bool FactorArrays::enlarge(std::ptrdiff_t needed) const
{
    if (needed > INT32_MAX) return false;
    // By steps that grow with the arrays, so that they move seldom.
    return resize(std::min<std::ptrdiff_t>(std::max(needed, *la + std::ptrdiff_t{*la} / 2), INT32_MAX)) ||
           resize(needed);
}

void FactorArrays::trim(std::ptrdiff_t entries, Integer length_before) const
{
    if (*la > length_before) resize(std::max<std::ptrdiff_t>(nnz + entries, length_before));
}

}  // namespace xel::sparse
