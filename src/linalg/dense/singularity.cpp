#include "linalg/dense/singularity.hpp"

#include <algorithm>

#include "frame/machine.hpp"
#include "frame/simd.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/long_sum.hpp"
#include "linalg/factor/determinant.hpp"
#include "linalg/factor/triangular_systems.hpp"

namespace xel {
namespace {

template <class T>
struct Factors {
    Integer n;
    MatrixView<const T> at;

    const T* row(Integer i) const { return &at(i, 0); }

    // The mean of the moduli in row i of L.
    double mean_in_row(Integer i) const
    {
        const T* const l = row(i);
        const double share = 1.0 / (i + 1);
        return long_sum(i + 1, [=](std::ptrdiff_t k) { return share * largest_part(l[k]); });
    }
    void solve(TransposeOption trans, T x[]) const
    {
        const TriangularMatrix<T> l{at, LowerTriangle, trans, NotUnitTriangular};
        const TriangularMatrix<T> u{at, UpperTriangle, trans, UnitTriangular};
        solve_columns(trans == NoTranspose ? l : u, n, 1, {x, 1});
        solve_columns(trans == NoTranspose ? u : l, n, 1, {x, 1});
    }
    // The variance of y' E x, where E are the errors of L U in units of the machine precision: each of the n products
    // in an element is rounded, and so is each sum.
    double variance(const T y[], const T x[], double columns_of_l[]) const
    {
        std::fill_n(columns_of_l, n, 0.0);
        double sum = 0.0;
        for (Integer i = n - 1; i >= 0; --i) {
            const T *const l = row(i), *const u = l + i + 1, *const x_u = x + i + 1;
            for (Integer k = 0; k <= i; ++k) columns_of_l[k] += squared_size(l[k] * y[i]);
            sum += columns_of_l[i] * (squared_size(x[i]) + long_sum(n - i - 1, [=](std::ptrdiff_t j) {
                                          return squared_size(u[j] * x_u[j]);
                                      }));
        }
        return n * sum;
    }
};

}  // namespace

// If A is nearly singular, the solution x of A x = b is nearly in its null space, and the solution y of A' y = x in
// that of A'. Then y' A x = x' x is no more than what errors in A can amount to there.
template <class T>
Integer judge_factors(Integer n, const MatrixView<const T>& factors)
{
    if (n == 0) return XE_NOERROR;
    const Workspace<T> vectors(n, 2);
    const Workspace<double> columns_of_l(n);
    if (!vectors || !columns_of_l) return XE_ALLOC_FAIL;
    T *const x = vectors, *const y = x + n;

    const Factors<T> a{n, factors};
    double largest_row = 0.0;
    for (Integer i = 0; i < n; ++i) {
        const double size = a.mean_in_row(i);
        largest_row = std::max(largest_row, size);
        x[i] = one<T> * (irregular_number(i) * size);
    }
    a.solve(NoTranspose, x);
    double largest_x = 0.0;
    for (Integer i = 0; i < n; ++i) largest_x = std::max(largest_x, largest_part(x[i]));

    // The inverse of a tiny matrix could take y out of range.
    const double unit = largest_row < 1.0 ? 0x1p-80 : 1.0;
    double length = 0.0;
    for (Integer i = 0; i < n; ++i) {
        x[i] = x[i] * (1.0 / largest_x);
        y[i] = x[i] * unit;
        length += unit * squared_size(x[i]);
    }
    a.solve(ConjugateTranspose, y);

    // Singular matrices hardly come to one standard deviation, those of condition 1e13 to more than a hundred. NaNs
    // fail as well.
    double variance = 0.0;
    with_wide_vectors(n >= 16, [&] { variance = a.variance(y, x, columns_of_l); });
    return length > 4.0 * precision * std::sqrt(variance) ? XE_NOERROR : XE_SINGULAR;
}

template Integer judge_factors(Integer, const MatrixView<const double>&);
template Integer judge_factors(Integer, const MatrixView<const Complex>&);

}  // namespace xel
