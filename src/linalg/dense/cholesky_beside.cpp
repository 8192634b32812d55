#include "linalg/dense/cholesky_beside.hpp"

#include <utility>

#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/triangular_systems.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/lines_abreast.hpp"

namespace xel {

template <class T>
Integer factorise_beside(Integer n, const MatrixView<T>& a, double reciprocals[],
                         ScaledDeterminant<double>* determinant)
{
    // While the factor needs its place, the diagonal of the matrix waits among the reciprocals.
    for (Integer i = 0; i < n; ++i) {
        reciprocals[i] = real_part(a(i, i));
        for (Integer j = 0; j < i; ++j) a(i, j) = conjugate(a(j, i));
    }
    const Integer failed = factorise_cholesky(n, a, determinant), complete = failed == 0 ? n : failed - 1;
    for (Integer i = 0; i < n; ++i) {
        const double diagonal = real_part(a(i, i));
        a(i, i) = one<T> * std::exchange(reciprocals[i], i < complete ? 1.0 / diagonal : diagonal);
    }
    return failed;
}

// Solves op(L) X = B or op(U) X = B.
template <class T>
static void solve_with_triangle(const TriangularMatrix<T>& factor, const double reciprocals[], Integer n,
                                Integer columns, const MatrixView<T>& b)
{
    // The factor is only read, so that several threads may solve with it: blocks on its diagonal are copied.
    constexpr Integer size = 32;
    T block[size * size];
    solve_by_blocks(factor, n, columns, b, size, [&](Integer first, Integer count) {
        copy_region(factor.uplo == LowerTriangle ? below_diagonal : above_diagonal, count, count,
                    &factor.at(first, first), factor.at.down, block, size);
        for (Integer i = 0; i < count; ++i) block[i * (size + 1)] = one<T> * (1.0 / reciprocals[first + i]);
        solve_columns<T>({{block, size}, factor.uplo, factor.trans, NotUnitTriangular}, count, columns,
                         b.from(first, 0));
    });
}

template <class T>
void solve_beside(TriangleOption triangle, const MatrixView<const T>& factor, const double reciprocals[], Integer n,
                  Integer columns, const MatrixView<T>& b)
{
    const bool lower = triangle == LowerTriangle;
    for (const TransposeOption trans :
         {lower ? NoTranspose : ConjugateTranspose, lower ? ConjugateTranspose : NoTranspose})
        solve_with_triangle<T>({factor, triangle, trans, NotUnitTriangular}, reciprocals, n, columns, b);
}

template Integer factorise_beside(Integer, const MatrixView<double>&, double[], ScaledDeterminant<double>*);
template Integer factorise_beside(Integer, const MatrixView<Complex>&, double[], ScaledDeterminant<double>*);
template void solve_beside(TriangleOption, const MatrixView<const double>&, const double[], Integer, Integer,
                           const MatrixView<double>&);
template void solve_beside(TriangleOption, const MatrixView<const Complex>&, const double[], Integer, Integer,
                           const MatrixView<Complex>&);

}  // namespace xel
