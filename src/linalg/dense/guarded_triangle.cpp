/*
 * Reduces each form of triangular system to back substitution with an upper triangle, by
 * transposing the view and reversing the order of rows and columns where needed. Diagonal systems
 * are divided directly.
 */
#include "linalg/dense/guarded_triangle.hpp"

#include <algorithm>

#include "linalg/dense/guarded_arithmetic.hpp"

namespace xel {
namespace {

std::ptrdiff_t divide_guarded(std::ptrdiff_t n, const MatrixView<const double>& r, double* b)
{
    // Only leading zeros are passed over; a later zero above a zero diagonal element still counts
    // as unsafe.
    const std::ptrdiff_t first = std::find_if(b, b + n, [](double x) { return x != 0.0; }) - b;
    for (std::ptrdiff_t k = first; k < n; ++k) {
        if (is_unsafe_quotient(b[k], r(k, k))) return k + 1;
        b[k] /= r(k, k);
    }
    return 0;
}

}  // namespace

std::ptrdiff_t solve_guarded(TriangularSystem system, std::ptrdiff_t n, const MatrixView<const double>& r, double* b)
{
    if (system == TriangularSystem::diagonal) return divide_guarded(n, r, b);

    const bool transposed = system < TriangularSystem::diagonal;
    const MatrixView<const double> triangle = transposed ? r.transposed() : r;
    // A lower triangle is an upper one when its rows and columns are reversed.
    const bool lower = system == TriangularSystem::lower || system == TriangularSystem::upper_transposed;
    if (lower) std::reverse(b, b + n);
    std::ptrdiff_t order = n;
    while (order > 0 && b[order - 1] == 0.0) --order;
    // Zeros at the end of b stay zeros in the solution, so the order shrinks and their diagonal
    // elements aren't tested.
    const std::ptrdiff_t unsolved = solve_guarded(order, lower ? triangle.reversed(n) : triangle, b, b);
    if (lower) std::reverse(b, b + n);
    // Turns the reversed count back: for n = 5, a return of 2 means reversed row 1, which is row
    // 3, so 4 is returned.
    return unsolved > 0 && lower ? n + 1 - unsolved : unsolved;
}

}  // namespace xel
