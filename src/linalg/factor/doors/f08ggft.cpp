// f08ggf: multiplies a matrix by the orthogonal factor of f08gef.
#include "linalg/factor/info.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "xel/internal/f08.h"

// Applies the reflectors left in ap and tau to a row-major c in place, so uplo must be the one
// f08gef was given.
void f08ggf(SideOption side, TriangleOption uplo, TransposeOption trans, Integer m, Integer n, double ap[],
            const double tau[], double c[], Integer ldc, double[], Integer* info)
{
    const Integer bad = xel::Check()
                            .side(1, side)
                            .triangle(2, uplo)
                            .require(3, trans == NoTranspose || trans == Transpose)
                            .sizes(4, m, n)
                            .stride(9, ldc, std::max(m, n));
    if (xel::refuses("F08GGF/DOPMTR", bad, info) || m == 0 || n == 0) return;

    // Q is square and its order follows the side: for a 5 by 3 matrix c it is 5 from the left and
    // 3 from the right.
    const Integer order = side == LeftSide ? m : n;
    const xel::Strided<const double> scalars = tau;
    const xel::MatrixView<double> view{c, ldc};
    const bool lower = uplo == LowerTriangle;
    // An upper half is worked on in reversed order, so its order - 1 scalars and c are reversed
    // with it; reversing just one would pair reflectors with the wrong rows or scalars.
    xel::multiply_by_tridiagonal_factor(side, trans, xel::packed_half(uplo, order, ap),
                                        lower ? scalars : scalars.reversed(order - 1), m, n,
                                        lower ? view : view.reversed(m, n));
}
