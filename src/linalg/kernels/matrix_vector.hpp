// Products, solves and rank updates of level 2, for double and Complex, on matrices seen as stored lines. They are
// written for rows; a column-major matrix comes as the transpose of its lines (stored_lines.hpp).
//
// An element that multiplies a whole line is tested for zero first: its line is then skipped, whatever it holds. Sums
// skip nothing. A symmetric product or update of Complex matrices is a Hermitian one.
#pragma once

#include "linalg/kernels/stored_lines.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel {

// y := alpha op(A) x + beta y
template <class T>
void general_product(TransposeOption trans, const Rectangle<const T>& a, T alpha, Strided<const T> x, T beta,
                     Strided<T> y);

// y := alpha A x + beta y
template <class T>
void symmetric_product(const Triangle<const T>& a, T alpha, Strided<const T> x, T beta, Strided<T> y);

// x := op(A) x
template <class T>
void triangular_product(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a, Strided<T> x);

// When a transposed solve meets a zero on the right-hand side: before the division, which is then left out, or after
// it.
enum class ZeroTest { first, after_division };

// Solves op(A) z = x and leaves z in x.
template <class T>
void triangular_solve(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a, Strided<T> x,
                      ZeroTest zero_test = ZeroTest::first);

// Triangular product and solution for a matrix whose lines are its columns; trans means the matrix itself. Their sums
// run in the order in which the lines are visited, that is downwards for some, where those above always run upwards.
template <class T>
void triangular_product_by_columns(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a,
                                   Strided<T> x);
template <class T>
void triangular_solve_by_columns(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a, Strided<T> x);

// A := alpha x y' + A, where trans says whether y' is conjugated.
template <class T>
void rank_one_update(const Rectangle<T>& a, T alpha, Strided<const T> x, Strided<const T> y,
                     TransposeOption trans = Transpose);

// A := alpha x x' + A
template <class T>
void symmetric_rank_one_update(const Triangle<T>& a, double alpha, Strided<const T> x);

// A := alpha x y' + conj(alpha) y x' + A
template <class T>
void symmetric_rank_two_update(const Triangle<T>& a, T alpha, Strided<const T> x, Strided<const T> y);

}  // namespace xel
