// LU factorisation with row interchanges, P A = L U: L has the pivots on its diagonal, U ones, which are not stored.
#pragma once

#include <cmath>
#include <cstddef>

#include "frame/complex.hpp"
#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// ---- The choice of a pivot: the candidate that is largest in relation to its row of A, as it was at the start ----

template <class T>
class RowSizes;

template <>
class RowSizes<double> {
public:
    using Row = double;  // the reciprocal norm of the row
    explicit RowSizes(Row* reciprocal_norms) : reciprocal_norms_(reciprocal_norms) {}

    // Finds the norms of the rows. Returns the first row of zeros, from 1 on, or 0.
    Integer measure(Integer m, Integer n, const MatrixView<const double>& a);
    double relative(std::ptrdiff_t i, double x) const { return std::fabs(x) * reciprocal_norms_[i]; }
    void move(std::ptrdiff_t from, std::ptrdiff_t to) { reciprocal_norms_[to] = reciprocal_norms_[from]; }
    // Whether a pivot is more than a rounding error.
    static bool accepts(double relative, double pivot) { return relative >= 8.0 * precision && std::isfinite(pivot); }

private:
    Row* reciprocal_norms_;
};

template <>
class RowSizes<Complex> {
public:
    // A power of two, and the sum of squares of the row multiplied by it.
    struct Row {
        double scale, squares;
    };
    explicit RowSizes(Row* rows) : rows_(rows) {}

    Integer measure(Integer m, Integer n, const MatrixView<const Complex>& a);
    // The square of the ratio between the element and its row.
    double relative(std::ptrdiff_t i, Complex x) const
    {
        const Complex scaled = x * rows_[i].scale;
        return (scaled.re * scaled.re + scaled.im * scaled.im) / rows_[i].squares;
    }
    void move(std::ptrdiff_t from, std::ptrdiff_t to) { rows_[to] = rows_[from]; }
    static bool accepts(double, Complex pivot) { return pivot != Complex{0.0, 0.0} && is_finite(pivot); }

private:
    Row* rows_;
};

// ---- The factorisation ----

// Factorises A. Step k exchanges row k with row pivots[k], both counted from 1; the first of equal candidates is taken.
// Returns 0, or the step that found no pivot: the steps before it are complete, and its own exchange is recorded but
// not made. The measures of rows whose step is over are not used again, so pivots may take their places.
template <class T, class Pivot>
Integer factorise_lu(Integer m, Integer n, const MatrixView<T>& a, RowSizes<T> sizes, Pivot pivots[]);

// Exchanges rows of A, in the given number of columns, as the steps first, ..., end - 1 (from 0 on) have it.
template <class T, class Pivot>
void exchange_rows(Integer first, Integer end, Strided<const Pivot> pivots, Integer columns, const MatrixView<T>& a,
                   SequenceOption order = ForwardSequence);

// Solves op(A) X = B with the factors of a square A. X, with any number of columns, takes the place of B.
template <class T, class Pivot>
void solve_lu(TransposeOption trans, Integer n, Integer columns, const MatrixView<const T>& factors,
              const Pivot pivots[], const MatrixView<T>& b);

}  // namespace xel
