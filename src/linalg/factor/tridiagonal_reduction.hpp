// The reduction T = Q' A Q of a symmetric matrix to tridiagonal form by reflectors, written for a lower triangle. An
// upper one is the lower one of the matrix with its rows and columns reversed, and so are d, e and tau.
#pragma once

#include <cstddef>
#include <optional>

#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/stored_lines.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel {

// A lower triangle in any storage.
struct LowerHalf {
    Triangle<double> lines;  // the rows or the columns of the triangle, whichever are contiguous
    std::ptrdiff_t down;     // from an element to the one beneath it

    LowerHalf(const Triangle<double>& lines, std::ptrdiff_t down) : lines(lines), down(down) {}
    LowerHalf(std::ptrdiff_t n, const MatrixView<double>& a);

    std::ptrdiff_t order() const { return lines.n; }
    double& diagonal(std::ptrdiff_t i) const { return *lines.diagonal(i); }
    // The elements beneath the diagonal in column i.
    Strided<double> column(std::ptrdiff_t i) const { return {lines.diagonal(i) + down, down}; }
    LowerHalf from(std::ptrdiff_t i) const;
};

// The triangle uplo of a matrix that is packed column by column.
inline LowerHalf packed_half(TriangleOption uplo, Integer n, double* ap)
{
    // The columns of this triangle are the rows of the other one.
    const Triangle<double> columns = packed_triangle(other_triangle(uplo), n, ap);
    return uplo == LowerTriangle ? LowerHalf(columns, 1) : LowerHalf(columns.reversed(), -1);
}

// What the reduction leaves: the diagonal and the off-diagonal of T, and the scalars of the n - 1 reflectors, whose
// vectors take the places beneath those of e. Q is H(1) H(2) ... H(n-1).
struct Tridiagonal {
    Strided<double> d, e, tau;

    Tridiagonal from(std::ptrdiff_t i) const { return {d + i, e + i, tau + i}; }
    Tridiagonal reversed(std::ptrdiff_t n) const { return {d.reversed(n), e.reversed(n - 1), tau.reversed(n - 1)}; }
};

// Reduces a triangle in any storage, one reflector after the other.
void reduce_to_tridiagonal(const LowerHalf& a, const Tridiagonal& t);

// Reduces the lower triangle of a full matrix. Half of the work is done by matrix products when work, which may be
// null, has room for some columns of n elements: 32 serve best.
void reduce_to_tridiagonal(std::ptrdiff_t n, const MatrixView<double>& a, const Tridiagonal& t, double* work,
                           std::ptrdiff_t room);

// Reduces either triangle, with d, e and tau in their usual order.
inline void reduce_to_tridiagonal(TriangleOption uplo, Integer n, const MatrixView<double>& a, const Tridiagonal& t,
                                  double* work, std::ptrdiff_t room)
{
    if (n == 0) return;
    if (uplo == LowerTriangle) reduce_to_tridiagonal(n, a, t, work, room);
    else reduce_to_tridiagonal(n, a.reversed(n, n), t.reversed(n), work, room);
}

// Reduces the first count columns of the lower triangle a and leaves them with ones in the places of e, that is with
// the complete vectors V. What lies to their right is still to be reduced by V W' + W V'. A contiguous scratch, with
// room for n elements and the direction of a, makes it faster.
void reduce_tridiagonal_panel(std::ptrdiff_t n, std::ptrdiff_t count, const MatrixView<double>& a, Strided<double> e,
                              Strided<double> tau, const MatrixView<double>& w,
                              std::optional<Strided<double>> scratch = {});

// Puts Q in the place of the reflectors' vectors in the triangle uplo, with tau in its usual order.
void form_tridiagonal_factor(TriangleOption uplo, Integer n, const MatrixView<double>& a, Strided<const double> tau);

// C := op(Q) C, or C op(Q) for the RightSide, where C has m rows and n columns. The vectors are read only, but for a
// moment each.
void multiply_by_tridiagonal_factor(SideOption side, TransposeOption trans, const LowerHalf& a,
                                    Strided<const double> tau, std::ptrdiff_t m, std::ptrdiff_t n,
                                    const MatrixView<double>& c);

}  // namespace xel
