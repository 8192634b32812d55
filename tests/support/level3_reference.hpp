// The matrix-matrix kernels as their definitions state them, element by element: the standard column-major ones for
// real matrices, of which the row-major functions compute the transposed problem, and those by rows for complex
// matrices.
#pragma once

#include <tuple>

#include "frame/complex.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel::test {

// The arguments of all these kernels; the arrays as they are stored. For the rank updates transa is the only option.
template <class T>
struct MatrixProblem {
    SideOption side;
    TriangleOption uplo;
    // by_rows::general_product reads transb as well; for the triangular kernels transa says how A
    // is applied.
    TransposeOption transa, transb;
    DiagonalOption diag;
    // The products write an m by n matrix, with k as the inner size of the general one. A
    // symmetric or triangular A has order m on the left and n on the right. The rank updates write
    // an n by n matrix and sum over k.
    Integer m, n, k;
    T alpha, beta;
    MatrixView<T> a, b, c;

    bool left() const { return side == LeftSide; }
    bool upper() const { return uplo == UpperTriangle; }
    bool unit() const { return diag == UnitTriangular; }
    bool plain() const { return transa == NoTranspose; }
};

inline bool is_zero(double x) { return x == 0.0; }
inline bool is_zero(Complex z) { return z.re == 0.0 && z.im == 0.0; }
inline bool is_one(double x) { return x == 1.0; }
inline bool is_one(Complex z) { return z.re == 1.0 && z.im == 0.0; }

// A real number has no conjugate to take; the unused option lets op() serve both element types.
inline double turned(TransposeOption, double x) { return x; }
inline Complex turned(TransposeOption trans, Complex z) { return trans == ConjugateTranspose ? conjugate(z) : z; }
// Element (i, j) of op(A), so i and j count in the transposed matrix when trans asks for one.
template <class T>
T op(TransposeOption trans, const MatrixView<T>& a, Integer i, Integer j)
{
    return trans == NoTranspose ? a(i, j) : turned(trans, a(j, i));
}

// first, ..., last, in either direction.
template <class Body>
void walk(Integer first, Integer last, Integer step, Body body)
{
    // Both ends are included: 2, 0, -1 visits 2, 1, 0. An empty range such as 0, -1, 1 visits
    // nothing. Walking down to 0 needs a signed Integer, because k passes below 0 to stop.
    for (Integer k = first; step > 0 ? k <= last : k >= last; k += step) body(k);
}

namespace by_columns {

using Problem = MatrixProblem<double>;

// C = alpha A B + beta C with A on the left, alpha B A + beta C with it on the right. One triangle
// of A is read and stands for both.
inline void symmetric_product(Problem& p)
{
    // The tie holds references, so these names are the views of p themselves and not copies.
    const auto& [a, b, c] = std::tie(p.a, p.b, p.c);
    const double alpha = p.alpha, beta = p.beta;
    if (p.m == 0 || p.n == 0 || (alpha == 0.0 && beta == 1.0)) return;
    for (Integer j = 0; j < p.n; ++j) {
        // With alpha zero neither A nor B is read, so a NaN in them can't reach C.
        if (alpha == 0.0) {
            for (Integer i = 0; i < p.m; ++i) c(i, j) = beta == 0.0 ? 0.0 : beta * c(i, j);
        } else if (p.left()) {
            // Row i gets its beta when the walk arrives there, and adds to rows k that were passed
            // before. In the other direction beta would also scale what had been added to them.
            walk(p.upper() ? 0 : p.m - 1, p.upper() ? p.m - 1 : 0, p.upper() ? 1 : -1, [&](Integer i) {
                const double temp1 = alpha * b(i, j);
                double temp2 = 0.0;
                // a(k, i) is used twice: as itself it takes row i of B to row k of C, and as its
                // mirror image it takes row k of B to row i.
                for (Integer k = p.upper() ? 0 : i + 1; k < (p.upper() ? i : p.m); ++k) {
                    c(k, j) += temp1 * a(k, i);
                    temp2 += b(k, j) * a(k, i);
                }
                c(i, j) =
                    beta == 0.0 ? temp1 * a(i, i) + alpha * temp2 : beta * c(i, j) + temp1 * a(i, i) + alpha * temp2;
            });
        } else {
            // The diagonal term goes first and brings beta along, so that the loop over the other
            // columns can simply add.
            for (Integer i = 0; i < p.m; ++i)
                c(i, j) = beta == 0.0 ? alpha * a(j, j) * b(i, j) : beta * c(i, j) + alpha * a(j, j) * b(i, j);
            for (Integer k = 0; k < p.n; ++k) {
                if (k == j) continue;
                // Picks whichever of (k, j) and (j, k) lies in the stored triangle. In an upper
                // one, k = 1 with j = 3 and k = 3 with j = 1 both read a(1, 3).
                const double temp = alpha * ((k < j) == p.upper() ? a(k, j) : a(j, k));
                for (Integer i = 0; i < p.m; ++i) c(i, j) += temp * b(i, k);
            }
        }
    }
}

// B = alpha op(A) B or alpha B op(A), in place. In the four cases below the walk is chosen so that
// a row or column of B is still old when others need it.
inline void triangular_product(Problem& p)
{
    const auto& [a, b] = std::tie(p.a, p.b);
    const double alpha = p.alpha;
    const Integer m = p.m, n = p.n;
    if (m == 0 || n == 0) return;
    // The rows or columns of A beside its diagonal element k.
    const Integer order = p.left() ? m : n;
    const auto beside = [&](Integer k, auto body) {
        for (Integer i = p.upper() ? 0 : k + 1; i < (p.upper() ? k : order); ++i) body(i);
    };
    const auto each = [&](bool upwards, auto body) {
        walk(upwards ? 0 : order - 1, upwards ? order - 1 : 0, upwards ? 1 : -1, body);
    };
    if (alpha == 0.0) {
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i) b(i, j) = 0.0;
    } else if (p.left() && p.plain()) {
        // Row k of B is spread over the rows already passed, which for an upper A are those above
        // it. Row k itself gets additions from later steps alone, so temp is made of its old
        // value.
        for (Integer j = 0; j < n; ++j)
            each(p.upper(), [&](Integer k) {
                if (b(k, j) == 0.0) return;
                const double temp = alpha * b(k, j);
                beside(k, [&](Integer i) { b(i, j) += temp * a(i, k); });
                b(k, j) = p.unit() ? temp : temp * a(k, k);
            });
    } else if (p.left()) {
        // Row i collects from rows that the walk has yet to reach. For an upper A these lie above
        // it, so it goes downwards in index, from the last row to row 0.
        for (Integer j = 0; j < n; ++j)
            each(!p.upper(), [&](Integer i) {
                double temp = p.unit() ? b(i, j) : b(i, j) * a(i, i);
                beside(i, [&](Integer k) { temp += a(k, i) * b(k, j); });
                b(i, j) = alpha * temp;
            });
    } else if (p.plain()) {
        // Column j is scaled by its own diagonal first and then collects the columns k, which are
        // still old. Scaling afterwards would multiply those additions as well.
        each(!p.upper(), [&](Integer j) {
            const double own = p.unit() ? alpha : alpha * a(j, j);
            for (Integer i = 0; i < m; ++i) b(i, j) = own * b(i, j);
            beside(j, [&](Integer k) {
                if (a(k, j) == 0.0) return;
                const double temp = alpha * a(k, j);
                for (Integer i = 0; i < m; ++i) b(i, j) += temp * b(i, k);
            });
        });
    } else {
        // Here column k is spread over the columns already passed, and must itself be scaled last,
        // since the spreading needs its old values.
        each(p.upper(), [&](Integer k) {
            beside(k, [&](Integer j) {
                if (a(j, k) == 0.0) return;
                const double temp = alpha * a(j, k);
                for (Integer i = 0; i < m; ++i) b(i, j) += temp * b(i, k);
            });
            const double own = p.unit() ? alpha : alpha * a(k, k);
            for (Integer i = 0; i < m; ++i) b(i, k) = own * b(i, k);
        });
    }
}

// Solves op(A) X = alpha B or X op(A) = alpha B, with X replacing B. The walks run against those
// of triangular_product, so that solved rows or columns are the ones subtracted.
inline void triangular_solve(Problem& p)
{
    const auto& [a, b] = std::tie(p.a, p.b);
    const double alpha = p.alpha;
    const Integer m = p.m, n = p.n;
    if (m == 0 || n == 0) return;
    const Integer order = p.left() ? m : n;
    const auto beside = [&](Integer k, auto body) {
        for (Integer i = p.upper() ? 0 : k + 1; i < (p.upper() ? k : order); ++i) body(i);
    };
    const auto each = [&](bool upwards, auto body) {
        walk(upwards ? 0 : order - 1, upwards ? order - 1 : 0, upwards ? 1 : -1, body);
    };
    const auto scale = [&](Integer j) {
        if (alpha == 1.0) return;
        for (Integer i = 0; i < m; ++i) b(i, j) = alpha * b(i, j);
    };
    if (alpha == 0.0) {
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i) b(i, j) = 0.0;
    } else if (p.left() && p.plain()) {
        // For A = (2 1; 0 4) and a column (4, 8) with alpha 1, row 1 gives 8 / 4 = 2, row 0
        // becomes 4 - 2 * 1 = 2, and then 2 / 2 = 1. A zero element skips its division too,
        // whatever the diagonal holds.
        for (Integer j = 0; j < n; ++j) {
            scale(j);
            each(!p.upper(), [&](Integer k) {
                if (b(k, j) == 0.0) return;
                if (!p.unit()) b(k, j) /= a(k, k);
                beside(k, [&](Integer i) { b(i, j) -= b(k, j) * a(i, k); });
            });
        }
    } else if (p.left()) {
        // Row i starts from alpha times its old value and subtracts the rows solved before it, so
        // alpha is applied once to each right-hand side.
        for (Integer j = 0; j < n; ++j)
            each(p.upper(), [&](Integer i) {
                double temp = alpha * b(i, j);
                beside(i, [&](Integer k) { temp -= a(k, i) * b(k, j); });
                b(i, j) = p.unit() ? temp : temp / a(i, i);
            });
    } else if (p.plain()) {
        each(p.upper(), [&](Integer j) {
            scale(j);
            beside(j, [&](Integer k) {
                if (a(k, j) == 0.0) return;
                for (Integer i = 0; i < m; ++i) b(i, j) -= a(k, j) * b(i, k);
            });
            if (p.unit()) return;
            // On the right the column is multiplied by a reciprocal, while the cases on the left
            // divide. The two can differ in the last bit, so they aren't interchangeable in an
            // exact comparison.
            const double temp = 1.0 / a(j, j);
            for (Integer i = 0; i < m; ++i) b(i, j) = temp * b(i, j);
        });
    } else {
        each(!p.upper(), [&](Integer k) {
            if (!p.unit()) {
                const double temp = 1.0 / a(k, k);
                for (Integer i = 0; i < m; ++i) b(i, k) = temp * b(i, k);
            }
            beside(k, [&](Integer j) {
                if (a(j, k) == 0.0) return;
                for (Integer i = 0; i < m; ++i) b(i, j) -= a(j, k) * b(i, k);
            });
            // alpha comes last, after the unscaled solution has been subtracted from the other
            // columns. Those get their own alpha later, so scaling column k earlier would count it
            // twice there.
            scale(k);
        });
    }
}

// C = alpha A A^T + beta C, or alpha (A B^T + B A^T) + beta C if two; transposed, the sums run
// over the rows of A and B instead. One triangle of C is written.
template <bool two>
void rank_update(Problem& p)
{
    const auto& [a, b, c] = std::tie(p.a, p.b, p.c);
    const double alpha = p.alpha, beta = p.beta;
    if (p.n == 0 || ((alpha == 0.0 || p.k == 0) && beta == 1.0)) return;
    for (Integer j = 0; j < p.n; ++j) {
        // The stored rows of column j, end excluded. For n = 4 and j = 2 they are 0 to 2 in an
        // upper triangle and 2 to 3 in a lower one.
        const Integer first = p.upper() ? 0 : j, end = p.upper() ? j + 1 : p.n;
        // The transposed case leaves beta to its final assignment, unless alpha is zero and that
        // is not reached.
        if (alpha == 0.0 || p.plain())
            for (Integer i = first; i < end; ++i) c(i, j) = beta == 0.0 ? 0.0 : beta * c(i, j);
        if (alpha == 0.0) continue;
        if (p.plain()) {
            for (Integer l = 0; l < p.k; ++l) {
                // For two matrices a term drops out when both factors are zero; one of them alone
                // still contributes.
                if (a(j, l) == 0.0 && (!two || b(j, l) == 0.0)) continue;
                for (Integer i = first; i < end; ++i)
                    if constexpr (two) c(i, j) = c(i, j) + a(i, l) * (alpha * b(j, l)) + b(i, l) * (alpha * a(j, l));
                    else c(i, j) += alpha * a(j, l) * a(i, l);
            }
            continue;
        }
        for (Integer i = first; i < end; ++i) {
            double temp1 = 0.0, temp2 = 0.0;
            for (Integer l = 0; l < p.k; ++l) {
                temp1 += a(l, i) * (two ? b(l, j) : a(l, j));
                if (two) temp2 += b(l, i) * a(l, j);
            }
            // A zero beta keeps the old C out of the sum, so C may hold NaN or nothing of use
            // beforehand. Otherwise the two-matrix sum starts from beta * c and adds from left to
            // right, which settles its rounding.
            if constexpr (two)
                c(i, j) = beta == 0.0 ? alpha * temp1 + alpha * temp2 : beta * c(i, j) + alpha * temp1 + alpha * temp2;
            else c(i, j) = beta == 0.0 ? alpha * temp1 : alpha * temp1 + beta * c(i, j);
        }
    }
}

}  // namespace by_columns

namespace by_rows {

// C = alpha op(A) op(B) + beta C, row by row. transb chooses the method: with B as stored, whole
// rows of it are added to row i of C; with B transposed, the elements are dot products.
template <class T>
void general_product(MatrixProblem<T>& p)
{
    const auto& [a, b, c] = std::tie(p.a, p.b, p.c);
    const T alpha = p.alpha, beta = p.beta;
    if (p.m == 0 || p.n == 0 || ((is_zero(alpha) || p.k == 0) && is_one(beta))) return;
    for (Integer i = 0; i < p.m; ++i) {
        // The row additions need beta applied beforehand. The dot products apply it themselves, so
        // for them this runs only when alpha is zero.
        if (is_zero(alpha) || p.transb == NoTranspose)
            for (Integer j = 0; j < p.n; ++j)
                if (!is_one(beta)) c(i, j) = is_zero(beta) ? T{} : beta * c(i, j);
        if (is_zero(alpha)) continue;
        if (p.transb == NoTranspose) {
            for (Integer l = 0; l < p.k; ++l) {
                const T element = op(p.transa, a, i, l);
                // A zero in op(A) skips row l of B, along with an infinity or NaN there; the dot
                // products below would take it in.
                if (is_zero(element)) continue;
                for (Integer j = 0; j < p.n; ++j) c(i, j) += alpha * element * b(l, j);
            }
            continue;
        }
        for (Integer j = 0; j < p.n; ++j) {
            T sum{};
            for (Integer l = 0; l < p.k; ++l) sum += op(p.transa, a, i, l) * op(p.transb, b, l, j);
            c(i, j) = is_zero(beta) ? alpha * sum : alpha * sum + beta * c(i, j);
        }
    }
}

// The complex kernels.
using Problem = MatrixProblem<Complex>;

// Like the real one by columns, with A Hermitian if the parameter says so and otherwise complex
// symmetric, without conjugates.
template <bool hermitian>
void symmetric_product(Problem& p)
{
    const auto& [a, b, c] = std::tie(p.a, p.b, p.c);
    const Complex alpha = p.alpha, beta = p.beta;
    // g turns a stored element into its mirror image; d multiplies by a diagonal element, of which
    // a Hermitian matrix counts just the real part.
    const auto g = [](Complex x) { return hermitian ? conjugate(x) : x; };
    const auto d = [](Complex s, Complex x) { return hermitian ? s * x.re : s * x; };
    if (p.m == 0 || p.n == 0 || (is_zero(alpha) && is_one(beta))) return;
    for (Integer i = 0; i < p.m; ++i) {
        if (is_zero(alpha)) {
            for (Integer j = 0; j < p.n; ++j) c(i, j) = is_zero(beta) ? Complex{} : beta * c(i, j);
        } else if (p.left()) {
            const Complex t = d(alpha, a(i, i));
            for (Integer j = 0; j < p.n; ++j) c(i, j) = is_zero(beta) ? t * b(i, j) : t * b(i, j) + beta * c(i, j);
            const auto add = [&](Integer l, Complex s) {
                for (Integer j = 0; j < p.n; ++j) c(i, j) += s * b(l, j);
            };
            // Row i of A in two parts: first the elements that the other triangle would hold, read
            // from column i and mirrored, then the stored ones from row i itself.
            for (Integer l = p.upper() ? 0 : i + 1; l < (p.upper() ? i : p.m); ++l) add(l, alpha * g(a(l, i)));
            for (Integer l = p.upper() ? i + 1 : 0; l < (p.upper() ? p.m : i); ++l) add(l, alpha * a(i, l));
        } else {
            // c(i, l) is added to after column l had its beta, because the walk starts at the end
            // that the stored part of row j points to. Reversed, beta would scale those additions.
            walk(p.upper() ? p.n - 1 : 0, p.upper() ? 0 : p.n - 1, p.upper() ? -1 : 1, [&](Integer j) {
                const Complex s1 = alpha * b(i, j);
                Complex s2{};
                for (Integer l = p.upper() ? j + 1 : 0; l < (p.upper() ? p.n : j); ++l) {
                    c(i, l) += s1 * a(j, l);
                    s2 += b(i, l) * g(a(j, l));
                }
                const Complex v = d(s1, a(j, j)) + s2 * alpha;
                c(i, j) = is_zero(beta) ? v : v + beta * c(i, j);
            });
        }
    }
}

inline void triangular_product(Problem& p)
{
    const auto& [a, b] = std::tie(p.a, p.b);
    const Complex alpha = p.alpha;
    const Integer m = p.m, n = p.n;
    if (m == 0 || n == 0) return;
    if (is_zero(alpha)) {
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j < n; ++j) b(i, j) = {};
    } else if (p.left()) {
        // Transposing swaps the triangles, so op(A) is upper if A is upper and plain, or lower and
        // transposed. Row i of B then needs the rows below it, which an upward walk still finds
        // old.
        const bool op_upper = p.upper() == p.plain();
        walk(op_upper ? 0 : m - 1, op_upper ? m - 1 : 0, op_upper ? 1 : -1, [&](Integer i) {
            // The diagonal and alpha are joined into one factor, and a factor of exactly one
            // leaves the row untouched. The rows l are then added with their own alpha.
            const Complex t = p.unit() ? alpha : alpha * op(p.transa, a, i, i);
            for (Integer j = 0; j < n; ++j)
                if (!is_one(t)) b(i, j) = b(i, j) * t;
            for (Integer l = op_upper ? i + 1 : 0; l < (op_upper ? m : i); ++l) {
                const Complex element = op(p.transa, a, i, l);
                if (is_zero(element)) continue;
                for (Integer j = 0; j < n; ++j) b(i, j) += element * alpha * b(l, j);
            }
        });
    } else {
        // Plain, b(i, j) is spread along row j of A to columns already passed; transposed, it
        // collects from columns not reached yet. The two need opposite directions for the same
        // triangle.
        const bool upwards = p.upper() != p.plain();
        for (Integer i = 0; i < m; ++i)
            walk(upwards ? 0 : n - 1, upwards ? n - 1 : 0, upwards ? 1 : -1, [&](Integer j) {
                // The part of row j of A beside the diagonal, end excluded: for n = 4 and j = 1,
                // columns 2 to 3 if upper and column 0 if lower.
                const Integer first = p.upper() ? j + 1 : 0, end = p.upper() ? n : j;
                if (p.plain()) {
                    if (is_zero(b(i, j))) return;
                    const Complex s = b(i, j) * alpha;
                    b(i, j) = p.unit() ? s : s * a(j, j);
                    for (Integer l = first; l < end; ++l) b(i, l) += s * a(j, l);
                } else {
                    Complex s = b(i, j);
                    if (!p.unit()) s = s * turned(p.transa, a(j, j));
                    for (Integer l = first; l < end; ++l) s += b(i, l) * turned(p.transa, a(j, l));
                    b(i, j) = s * alpha;
                }
            });
    }
}

inline void triangular_solve(Problem& p)
{
    const auto& [a, b] = std::tie(p.a, p.b);
    const Complex alpha = p.alpha, one{1.0, 0.0};
    const Integer m = p.m, n = p.n;
    if (m == 0 || n == 0) return;
    if (is_zero(alpha)) {
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j < n; ++j) b(i, j) = {};
    } else if (p.left()) {
        const bool op_upper = p.upper() == p.plain();
        // The opposite direction to triangular_product: the rows l to be subtracted must hold
        // their solution by then. Row i gets its alpha just before, as the solution already
        // includes it.
        walk(op_upper ? m - 1 : 0, op_upper ? 0 : m - 1, op_upper ? -1 : 1, [&](Integer i) {
            for (Integer j = 0; j < n; ++j)
                if (!is_one(alpha)) b(i, j) = b(i, j) * alpha;
            for (Integer l = op_upper ? i + 1 : 0; l < (op_upper ? m : i); ++l) {
                const Complex element = op(p.transa, a, i, l);
                if (is_zero(element)) continue;
                for (Integer j = 0; j < n; ++j) b(i, j) -= element * b(l, j);
            }
            if (p.unit()) return;
            // One reciprocal serves the whole row, whereas the plain case on the right divides
            // each element. The rounding depends on this choice.
            const Complex r = one / op(p.transa, a, i, i);
            for (Integer j = 0; j < n; ++j) b(i, j) = b(i, j) * r;
        });
    } else {
        const bool upwards = p.upper() == p.plain();
        for (Integer i = 0; i < m; ++i) {
            // Plain, a solved element is subtracted from later ones, so the whole row needs its
            // alpha beforehand. Transposed, an element takes its alpha when the walk reaches it.
            for (Integer j = 0; j < n; ++j)
                if (p.plain() && !is_one(alpha)) b(i, j) = b(i, j) * alpha;
            walk(upwards ? 0 : n - 1, upwards ? n - 1 : 0, upwards ? 1 : -1, [&](Integer j) {
                const Integer first = p.upper() ? j + 1 : 0, end = p.upper() ? n : j;
                if (p.plain()) {
                    // A zero element is left as it is without a division, so a zero on the
                    // diagonal makes no NaN here.
                    if (is_zero(b(i, j))) return;
                    if (!p.unit()) b(i, j) = b(i, j) / a(j, j);
                    for (Integer l = first; l < end; ++l) b(i, l) -= b(i, j) * a(j, l);
                } else {
                    Complex s = b(i, j) * alpha;
                    for (Integer l = first; l < end; ++l) s -= b(i, l) * turned(p.transa, a(j, l));
                    b(i, j) = p.unit() ? s : s * (one / turned(p.transa, a(j, j)));
                }
            });
        }
    }
}

// C = alpha A op(A) + beta C, or with two matrices alpha A op(B) + alpha2 B op(A) + beta C, where
// op conjugates if hermitian. When not plain, the first factor is the transposed one. One triangle
// of C is written.
template <bool hermitian, bool two>
void rank_update(Problem& p)
{
    const auto& [a, b, c] = std::tie(p.a, p.b, p.c);
    // The second term of a Hermitian update needs the conjugate of alpha, or the sum of both would
    // not be Hermitian.
    const Complex alpha = p.alpha, beta = p.beta, alpha2 = hermitian ? conjugate(alpha) : alpha;
    const auto h = [](Complex x) { return hermitian ? conjugate(x) : x; };
    // With a single matrix the Hermitian update takes just the real part of alpha, as scaled()
    // does with beta; an imaginary part would make the diagonal complex.
    const auto times_alpha = [&](Complex x) { return hermitian ? x * alpha.re : alpha * x; };
    // This return leaves C wholly alone, including an imaginary part on a Hermitian diagonal,
    // which the code further down would clear.
    if (p.n == 0 || ((is_zero(alpha) || p.k == 0) && is_one(beta))) return;
    for (Integer i = 0; i < p.n; ++i) {
        const Integer first = p.upper() ? i : 0, end = p.upper() ? p.n : i + 1;
        const auto scaled = [&](Integer j) {
            if (!hermitian) return beta * c(i, j);
            return i == j ? Complex{beta.re * c(i, i).re, 0.0} : c(i, j) * beta.re;
        };
        // A beta of one still passes the Hermitian diagonal through scaled(), which drops its
        // imaginary part. A plain update with a nonzero alpha skips this block and applies beta at
        // the end.
        if (is_zero(alpha) || !p.plain()) {
            for (Integer j = first; j < end; ++j)
                if (is_zero(beta)) c(i, j) = {};
                else if (!is_one(beta) || (hermitian && i == j)) c(i, j) = scaled(j);
        }
        if (is_zero(alpha)) continue;
        if (!p.plain()) {
            // Row l of A, and of B, is added to row i of C as a whole; it is skipped when its
            // factors in column i are zero.
            for (Integer l = 0; l < p.k; ++l) {
                if (is_zero(a(l, i)) && (!two || is_zero(b(l, i)))) continue;
                for (Integer j = first; j < end; ++j)
                    if (two) c(i, j) += alpha * h(a(l, i)) * b(l, j) + alpha2 * h(b(l, i)) * a(l, j);
                    else c(i, j) += times_alpha(h(a(l, i))) * a(l, j);
            }
            continue;
        }
        for (Integer j = first; j < end; ++j) {
            Complex s1{}, s2{};
            for (Integer l = 0; l < p.k; ++l) {
                s1 += a(i, l) * h(two ? b(j, l) : a(j, l));
                if (two) s2 += b(i, l) * h(a(j, l));
            }
            // Without two, s2 stays zero and w goes unused.
            const Complex u = two ? alpha * s1 : times_alpha(s1), w = alpha2 * s2;
            // The triangle decides the grouping of the three terms. For numbers of very different
            // size, (u + w) + c and u + (w + c) round differently, so the brackets belong to the
            // expected result.
            if (two) c(i, j) = is_zero(beta) ? u + w : p.upper() ? (u + w) + scaled(j) : u + (w + scaled(j));
            else c(i, j) = is_zero(beta) ? u : u + scaled(j);
        }
    }
}

}  // namespace by_rows

}  // namespace xel::test
