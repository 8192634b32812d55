// f02wcy, f02way: the orthogonal factors of f01lzc, from the tangents of their rotations.
#include "frame/workspace.hpp"
#include "linalg/dense/bidiagonal_by_rotations.hpp"
#include "xel/internal/f02.h"

namespace {

// Element (j, k), k >= j + 2, of either matrix holds the tangent of the rotation that removed it.
bool form_factor(Integer n, const xel::MatrixView<const double>& tangents, const xel::MatrixView<double>& factor)
{
    const xel::Workspace<double> rotations(n, 2);
    if (!rotations) return false;
    if (factor.first != tangents.first)
        for (std::ptrdiff_t j = 0; j < n; ++j)
            for (std::ptrdiff_t k = j + 2; k < n; ++k) factor(j, k) = tangents(j, k);
    xel::form_right_factor<double>(n, factor, {rotations, rotations + n});
    return true;
}

}  // namespace

void f02way(Integer n, const double r[], Integer tdr, double p[], Integer tdp, Integer* ifail)
{
    *ifail = !form_factor(n, {r, tdr}, {p, tdp});
}

// The rotations of the rows have their tangents in the transposed places, and make the transposed factor.
void f02wcy(Integer n, const double c[], Integer tdc, double q[], Integer tdq, double[], double[], Integer* ifail)
{
    *ifail = !form_factor(n, {c, 1, tdc}, {q, 1, tdq});
}
