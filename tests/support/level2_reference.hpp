// The matrix-vector kernels as their definitions state them, on a plain matrix of elements: by rows, as the row-major
// functions promise, and by columns, as the standard column-major ones do. Nothing here looks at storage or speed.
#pragma once

#include <algorithm>
#include <type_traits>
#include <vector>

#include "frame/complex.hpp"

namespace xel::test {

// Computes matrix-vector products, triangular solves and rank updates element by element on a
// dense row-major array. Each kernel takes one Problem and overwrites its result in place: y for
// the general and symmetric products, x for the triangular ones, a for the rank updates. The
// caller fills in sizes, options and arrays beforehand, as nothing here checks them. For real
// numbers the two namespaces follow the same formulas in different loop orders, so they can differ
// in rounding and in which zero factors keep an infinity or NaN out of the result.
template <class T>
struct Problem {
    TransposeOption trans = NoTranspose;
    TriangleOption uplo = UpperTriangle;
    DiagonalOption diag = NotUnitTriangular;
    // stored() goes by below and above and doesn't look at uplo, so the two must agree: an upper
    // triangle needs below = 0, a lower one above = 0. With below = 1 and above = 0, row 2 holds
    // columns 1 and 2.
    Integer m, n, below, above;  // rows, columns, diagonals beside the main one
    T alpha, beta;
    // The vectors have no stride. In general_product x has n elements and y has m, or the other
    // way round when transposed; in rank_one x has m and y has n.
    std::vector<T> a, x, y;

    T& at(Integer i, Integer j) { return a[i * n + j]; }
    bool stored(Integer i, Integer j) const { return j >= i - below && j <= i + above; }
    // Conjugates the element but doesn't transpose; the kernels do that by swapping the roles of i
    // and j.
    T op(T z) const
    {
        if constexpr (std::is_same_v<T, Complex>) return trans == ConjugateTranspose ? conjugate(z) : z;
        else return z;
    }
    bool unit() const { return diag == UnitTriangular; }
    bool upper() const { return uplo == UpperTriangle; }
};

inline bool zero(double x) { return x == 0.0; }
inline bool zero(Complex z) { return z.re == 0.0 && z.im == 0.0; }
inline bool one(double x) { return x == 1.0; }
inline bool one(Complex z) { return z.re == 1.0 && z.im == 0.0; }

// A zero beta overwrites y instead of multiplying it, since zero times NaN or infinity would leave
// NaN behind.
template <class T>
void apply_beta(Problem<T>& p)
{
    if (one(p.beta)) return;
    for (T& y : p.y) y = zero(p.beta) ? T{} : y * p.beta;
}

// Visits 0, ..., n-1 upwards or downwards.
template <class Body>
void each(Integer n, bool upwards, Body body)
{
    for (Integer k = 0; k < n; ++k) body(upwards ? k : n - 1 - k);
}

namespace by_rows {

// y = alpha op(A) x + beta y. An empty matrix returns before apply_beta, so y then stays unscaled
// even where it has elements.
template <class T>
void general_product(Problem<T>& p)
{
    if (p.m == 0 || p.n == 0) return;
    apply_beta(p);
    if (zero(p.alpha)) return;
    for (Integer i = 0; i < p.m; ++i) {
        if (p.trans == NoTranspose) {
            T sum{};
            for (Integer j = 0; j < p.n; ++j)
                if (p.stored(i, j)) sum += p.at(i, j) * p.x[j];
            p.y[i] += p.alpha * sum;
        } else if (!zero(p.x[i])) {
            // Row i of A is column i of op(A), so it is added to y as a whole. A zero x[i] skips
            // the row along with an infinity or NaN in it, which the dot product above would pick
            // up.
            const T multiplier = p.alpha * p.x[i];
            for (Integer j = 0; j < p.n; ++j)
                if (p.stored(i, j)) p.y[j] += multiplier * p.op(p.at(i, j));
        }
    }
}

// The packed Hermitian product multiplies by the diagonal as a complex number, which shows when a product overflows.
template <class T, bool packed = false>
void symmetric_product(Problem<T>& p)
{
    if (p.n == 0) return;
    apply_beta(p);
    if (zero(p.alpha)) return;
    for (Integer i = 0; i < p.n; ++i) {
        // One triangle serves for both. A stored element (i, j) beside the diagonal acts as itself
        // on x[j] for y[i], and as its mirror image, conjugated if complex, on x[i] for y[j].
        const T multiplier = p.alpha * p.x[i];
        T sum{};
        for (Integer j = 0; j < p.n; ++j) {
            if (i == j || !p.stored(i, j)) continue;
            if constexpr (std::is_same_v<T, Complex>) p.y[j] += multiplier * conjugate(p.at(i, j));
            else p.y[j] += multiplier * p.at(i, j);
            sum += p.at(i, j) * p.x[j];
        }
        // Complex diagonals count by their real part. The grouping fixes the rounding: the complex
        // cases add up both terms before y joins them, the real case goes from left to right.
        if constexpr (packed) p.y[i] += multiplier * Complex{p.at(i, i).re, 0.0} + p.alpha * sum;
        else if constexpr (std::is_same_v<T, Complex>) p.y[i] += multiplier * p.at(i, i).re + p.alpha * sum;
        else p.y[i] = p.y[i] + multiplier * p.at(i, i) + p.alpha * sum;
    }
}

// x = op(A) x in place. The direction keeps the elements that are still needed old: for A = (1 2;
// 0 3) and x = (1, 1), row 0 gives 1 + 2 * 1 = 3 before row 1 turns x[1] into 3. The other way
// round, row 0 would give 7.
template <class T>
void triangular_product(Problem<T>& p)
{
    each(p.n, p.upper() == (p.trans == NoTranspose), [&](Integer i) {
        if (p.trans == NoTranspose) {
            if (!p.unit()) p.x[i] *= p.at(i, i);
            for (Integer j = 0; j < p.n; ++j)
                if (j != i && p.stored(i, j)) p.x[i] += p.at(i, j) * p.x[j];
        } else if (!zero(p.x[i])) {
            for (Integer j = 0; j < p.n; ++j)
                if (j != i && p.stored(i, j)) p.x[j] += p.op(p.at(i, j)) * p.x[i];
            // The diagonal comes last, because the row was to be spread with the old x[i].
            if (!p.unit()) p.x[i] *= p.op(p.at(i, i));
        }
    });
}

// Solves op(A) x = b, where x holds b at first. It walks against triangular_product, so that an
// unknown is used once it is solved: for A = (1 2; 0 3) and b = (3, 3), x[1] = 3 / 3 = 1, then
// x[0] = (3 - 2 * 1) / 1 = 1.
template <class T, bool divide_first = false>
void triangular_solve(Problem<T>& p)
{
    each(p.n, p.upper() != (p.trans == NoTranspose), [&](Integer i) {
        if (p.trans == NoTranspose) {
            for (Integer j = 0; j < p.n; ++j)
                if (j != i && p.stored(i, j)) p.x[i] -= p.at(i, j) * p.x[j];
            if (!p.unit()) p.x[i] = p.x[i] / p.at(i, i);
        } else if (divide_first || !zero(p.x[i])) {
            // With divide_first a zero x[i] is divided too, so that a zero or NaN on the diagonal
            // shows as NaN.
            if (!p.unit()) p.x[i] = p.x[i] / p.op(p.at(i, i));
            // The quotient can be zero even if x[i] was not, by underflow. This return ends the
            // visit of row i, not the solve.
            if (zero(p.x[i])) return;
            for (Integer j = 0; j < p.n; ++j)
                if (j != i && p.stored(i, j)) p.x[j] -= p.op(p.at(i, j)) * p.x[i];
        }
    });
}

// A += alpha x y^T, or y^H if conjugated. It updates the full m by n matrix and doesn't ask
// stored().
template <class T, bool conjugated = false>
void rank_one(Problem<T>& p)
{
    if (zero(p.alpha)) return;
    for (Integer i = 0; i < p.m; ++i) {
        if (zero(p.x[i])) continue;
        const T multiplier = p.alpha * p.x[i];
        for (Integer j = 0; j < p.n; ++j) {
            if constexpr (conjugated) p.at(i, j) += multiplier * conjugate(p.y[j]);
            else p.at(i, j) += multiplier * p.y[j];
        }
    }
}

inline void symmetric_rank_one(Problem<double>& p)
{
    if (zero(p.alpha)) return;
    for (Integer i = 0; i < p.n; ++i)
        for (Integer j = 0; j < p.n; ++j)
            if (!zero(p.x[i]) && p.stored(i, j)) p.at(i, j) += p.x[j] * (p.alpha * p.x[i]);
}
// The Hermitian update takes the real part of alpha alone, so an alpha of (0, 1) changes nothing,
// not even the diagonal.
inline void symmetric_rank_one(Problem<Complex>& p)
{
    if (p.alpha.re == 0.0) return;
    for (Integer i = 0; i < p.n; ++i) {
        // This happens even where x[i] is zero and the row is otherwise left alone.
        p.at(i, i).im = 0.0;
        for (Integer j = 0; j < p.n; ++j)
            if (!zero(p.x[i]) && p.stored(i, j)) p.at(i, j) += conjugate(p.x[j]) * (p.x[i] * p.alpha.re);
    }
}

// A row is skipped when both x[i] and y[i] are zero; one of them alone still leaves a term to add.
inline void symmetric_rank_two(Problem<double>& p)
{
    if (zero(p.alpha)) return;
    for (Integer i = 0; i < p.n; ++i)
        for (Integer j = 0; j < p.n; ++j)
            if (!(zero(p.x[i]) && zero(p.y[i])) && p.stored(i, j))
                p.at(i, j) = p.at(i, j) + p.x[j] * (p.alpha * p.y[i]) + p.y[j] * (p.alpha * p.x[i]);
}
// A += alpha x y^H + conj(alpha) y x^H. On the diagonal the two terms are conjugates of each
// other, which keeps it real but for rounding.
inline void symmetric_rank_two(Problem<Complex>& p)
{
    if (zero(p.alpha)) return;
    for (Integer i = 0; i < p.n; ++i) {
        p.at(i, i).im = 0.0;
        for (Integer j = 0; j < p.n; ++j)
            if (!(zero(p.x[i]) && zero(p.y[i])) && p.stored(i, j))
                p.at(i, j) += p.alpha * p.x[i] * conjugate(p.y[j]) + conjugate(p.alpha) * p.y[i] * conjugate(p.x[j]);
    }
}

}  // namespace by_rows

// The column of the matrix is the outer loop; the inner one runs upwards except where it says otherwise.
namespace by_columns {

// Takes the matrix as full and doesn't ask stored(), unlike the function by rows. A zero x[j]
// skips its column when not transposed; the dot products skip nothing.
inline void general_product(Problem<double>& p)
{
    if (p.m == 0 || p.n == 0) return;
    apply_beta(p);
    if (p.alpha == 0.0) return;
    for (Integer j = 0; j < p.n; ++j) {
        if (p.trans == NoTranspose) {
            if (p.x[j] == 0.0) continue;
            for (Integer i = 0; i < p.m; ++i) p.y[i] += p.alpha * p.x[j] * p.at(i, j);
        } else {
            double sum = 0.0;
            for (Integer i = 0; i < p.m; ++i) sum += p.at(i, j) * p.x[i];
            p.y[j] += p.alpha * sum;
        }
    }
}

inline void symmetric_product(Problem<double>& p)
{
    if (p.n == 0) return;
    apply_beta(p);
    if (p.alpha == 0.0) return;
    for (Integer j = 0; j < p.n; ++j) {
        const double multiplier = p.alpha * p.x[j];
        double sum = 0.0;
        // The loop below passes over y[j], so adding the diagonal before or after it gives the
        // same result. What matters for rounding is that it goes in ahead of alpha * sum.
        if (!p.upper()) p.y[j] += multiplier * p.at(j, j);
        for (Integer i = 0; i < p.n; ++i) {
            if (i == j || !p.stored(i, j)) continue;
            p.y[i] += multiplier * p.at(i, j);
            sum += p.at(i, j) * p.x[i];
        }
        if (p.upper()) p.y[j] += multiplier * p.at(j, j);
        p.y[j] += p.alpha * sum;
    }
}

// Untransposed, column j is spread while x[j] is still old, and the diagonal comes last.
// Transposed, x[j] becomes a dot product with elements that the walk hasn't reached yet.
inline void triangular_product(Problem<double>& p)
{
    const bool plain = p.trans == NoTranspose;
    each(p.n, p.upper() == plain, [&](Integer j) {
        if (plain) {
            if (p.x[j] == 0.0) return;
            for (Integer i = 0; i < p.n; ++i)
                if (i != j && p.stored(i, j)) p.x[i] += p.x[j] * p.at(i, j);
            if (!p.unit()) p.x[j] *= p.at(j, j);
        } else {
            double sum = p.unit() ? p.x[j] : p.x[j] * p.at(j, j);
            const bool upwards = !p.upper();  // away from the diagonal
            each(p.n, upwards, [&](Integer i) {
                if (i != j && p.stored(i, j)) sum += p.at(i, j) * p.x[i];
            });
            p.x[j] = sum;
        }
    });
}

// Untransposed, x[j] is divided first, as its solved value is what the other rows subtract.
// Transposed, the solved elements are subtracted first and the division comes last.
inline void triangular_solve(Problem<double>& p)
{
    const bool plain = p.trans == NoTranspose;
    each(p.n, p.upper() != plain, [&](Integer j) {
        if (plain) {
            if (p.x[j] == 0.0) return;
            if (!p.unit()) p.x[j] /= p.at(j, j);
            for (Integer i = 0; i < p.n; ++i)
                if (i != j && p.stored(i, j)) p.x[i] -= p.x[j] * p.at(i, j);
        } else {
            double sum = p.x[j];
            const bool upwards = p.upper();  // towards the diagonal
            each(p.n, upwards, [&](Integer i) {
                if (i != j && p.stored(i, j)) sum -= p.at(i, j) * p.x[i];
            });
            p.x[j] = p.unit() ? sum : sum / p.at(j, j);
        }
    });
}

inline void rank_one(Problem<double>& p)
{
    if (p.alpha == 0.0) return;
    for (Integer j = 0; j < p.n; ++j)
        for (Integer i = 0; i < p.m; ++i)
            if (p.y[j] != 0.0) p.at(i, j) += p.x[i] * (p.alpha * p.y[j]);
}

// The zero test looks at the x of the column, the one by rows at the x of the row. With x = (0,
// infinity) they therefore put NaN into different triangles.
inline void symmetric_rank_one(Problem<double>& p)
{
    if (p.alpha == 0.0) return;
    for (Integer j = 0; j < p.n; ++j)
        for (Integer i = 0; i < p.n; ++i)
            if (p.x[j] != 0.0 && p.stored(i, j)) p.at(i, j) += p.x[i] * (p.alpha * p.x[j]);
}

inline void symmetric_rank_two(Problem<double>& p)
{
    if (p.alpha == 0.0) return;
    for (Integer j = 0; j < p.n; ++j)
        for (Integer i = 0; i < p.n; ++i)
            if ((p.x[j] != 0.0 || p.y[j] != 0.0) && p.stored(i, j))
                p.at(i, j) = p.at(i, j) + p.x[i] * (p.alpha * p.y[j]) + p.y[i] * (p.alpha * p.x[j]);
}

}  // namespace by_columns

}  // namespace xel::test
