/*
 * Scales a matrix, brings it to a square problem, reduces that to bidiagonal form and lets
 * bidiagonal_svd() find the singular values. Tall matrices pass through a QR and wide ones through
 * an RQ factorisation first, so that the reduction sees only a triangle of order min(m, n); the
 * factors are multiplied together afterwards. Storage is shared throughout: a wanted factor often
 * takes the place of the matrix it comes from, which fixes the order in which factors are formed.
 * The scaling is undone on the singular values alone.
 */
#include "linalg/dense/singular_values.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>

#include "frame/workspace.hpp"
#include "linalg/dense/bidiagonal_form.hpp"
#include "linalg/dense/products_in_place.hpp"
#include "linalg/dense/rq_factorisation.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/packed_elements.hpp"

namespace xel {
namespace {

// ---- Sizes ----

// The largest part of an element. Magnitudes have the same order as their bits, where a NaN comes last.
template <class T>
double largest_part(std::ptrdiff_t rows, std::ptrdiff_t columns, const T* a, std::ptrdiff_t stride)
{
    // The mask clears the sign bit, so -3.0 counts as 3.0. Compared as integers, a NaN beats each
    // finite value and infinity, whereas a maximum of doubles could lose it; one test of the
    // result therefore covers the whole matrix.
    std::int64_t most = 0;
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        const double* const row = reinterpret_cast<const double*>(a + i * stride);
        for (std::ptrdiff_t j = 0; j < columns * parts<T>; ++j)
            most = std::max(most, std::bit_cast<std::int64_t>(row[j]) & std::numeric_limits<std::int64_t>::max());
    }
    return std::bit_cast<double>(most);
}

// Keeps a matrix away from both ends of the range, where products of its elements would be lost.
class Range {
public:
    // Scales the caller's elements in place, so whatever must keep its values has to be copied
    // before.
    template <class T>
    Range(std::ptrdiff_t rows, std::ptrdiff_t columns, T* a, std::ptrdiff_t stride)
    {
        const double largest = largest_part(rows, columns, a, stride);
        // Callers ask finite() right after construction and stop if it is false.
        finite_ = std::isfinite(largest);
        factor_ = working_scale(largest);
        scale_matrix(whole_matrix, rows, columns, factor_, MatrixView<T>{a, stride});
    }

    bool finite() const { return finite_; }
    // Takes the singular values back.
    void restore(Integer n, double sv[]) const
    {
        // Singular values grow with the matrix while Q and P stay the same: with a factor of 4, a
        // computed 12 stands for 3. The right-hand sides only get multiplied by Q^H and need no
        // correction.
        if (factor_ != 1.0)
            for (Integer i = 0; i < n; ++i) sv[i] /= factor_;
    }

private:
    bool finite_;
    double factor_;
};

// Reports all n values as not found, which also puts n into the caller's failinfo.
BidiagonalOutcome give_up(Integer n, double sv[])
{
    std::fill_n(sv, n, std::numeric_limits<double>::quiet_NaN());
    return {.left = n};
}

// ---- A square matrix ----

constexpr BidiagonalOutcome no_memory{.out_of_memory = true};

// The factors that are wanted; one of them may take the place of a, which is destroyed.
template <class T>
struct SquareProblem {
    Integer n;
    MatrixView<T> a;
    RightHandSides<T> right;
    // q or p_adjoint may have the address of a, but not both, since only one factor can be formed
    // last.
    MatrixView<T> q{}, p_adjoint{};  // without an address when not wanted

    BidiagonalOutcome solve(double sv[], double e[]) const
    {
        // One allocation for two arrays of n scalars: those of the left factor, then those of the
        // right.
        const Workspace<T> scalars(n, 2);
        if (!scalars) return no_memory;
        const BidiagonalFactors<T> factors{n, a, scalars, scalars + n};
        if (!reduce_to_bidiagonal(factors, sv, e)) return no_memory;

        // This reads the reflections of the left factor in a, so it has to come before a factor is
        // formed over them.
        if (right.columns > 0) multiply_by_left_factor(factors, right.columns, right.b);
        // Forming a factor in a destroys the reflections of the other one. If Q is to stand in a,
        // P^H is formed first; otherwise Q comes first, and P^H may overwrite a.
        const bool q_last = q.first == a.first;
        if (q.first != nullptr && !q_last) form_left_factor(factors, q);
        if (p_adjoint.first != nullptr) form_right_factor(factors, p_adjoint);
        if (q.first != nullptr && q_last) form_left_factor(factors, q);

        // The iteration continues on the same right-hand sides and factors, turning those of the
        // bidiagonal reduction into those of the singular values. An unwanted factor takes part
        // with a count of 0.
        return bidiagonal_svd<T>(
            n, sv, e,
            {right.columns, right.b, q.first != nullptr ? n : 0, q, p_adjoint.first != nullptr ? n : 0, p_adjoint});
    }
};

// Row i has i elements to clear, which must be adjacent in memory; row 0 has none.
template <class T>
void clear_beneath_diagonal(Integer n, const MatrixView<T>& a)
{
    for (Integer i = 1; i < n; ++i) std::fill_n(&a(i, 0), i, T{});
}

// Reads only the diagonal and what is above it in the source, whose lower part may hold
// reflections or anything else.
template <class T>
void copy_triangle(Integer n, const MatrixView<T>& from, const MatrixView<T>& to)
{
    for (Integer i = 0; i < n; ++i) std::copy(&from(i, i), &from(i, 0) + n, &to(i, i));
    clear_beneath_diagonal(n, to);
}

// ---- Rectangular matrices ----

template <class T>
BidiagonalOutcome tall_svd(Integer m, Integer n, const MatrixView<T>& a, const RightHandSides<T>& right, bool want_q,
                           double sv[], const WantedFactor<T>& p, double e[])
{
    // With m = 1000 and n = 10 the reduction works on 10 by 10 elements instead of 10000. Memory
    // that only Q needs has size 0 when Q isn't wanted.
    const Workspace<T> scalars(n), inner(want_q ? n : 0, n), copy(want_q ? lines_at_once : 0, n);
    if (!scalars || !inner || !copy) return no_memory;
    factorise_by_reflections<T>(m, n, a, scalars);
    const StoredReflections<T> reflections{m, n, a, scalars};
    // The first n rows of Q^H b become the right-hand sides of the triangle R; the rows beneath
    // them are final.
    if (right.columns > 0 && !multiply_by_reflections<T>(ConjugateTranspose, reflections, right.columns, right.b))
        return no_memory;

    // Without Q the reflections have served their purpose once b is multiplied. Zeros replace
    // them, and the first n rows of a are then R as a whole matrix, where P^H can be formed too.
    if (!want_q) {
        clear_beneath_diagonal(n, a);
        return SquareProblem<T>{n, a, right, {}, p.wanted ? a : MatrixView<T>{}}.solve(sv, e);
    }
    const MatrixView<T> r{inner, n};
    // R has to leave a before the next step, which overwrites it with columns of Q.
    copy_triangle(n, a, r);
    if (!form_reflected_columns<T>(reflections, n, a)) return no_memory;
    const BidiagonalOutcome outcome =
        SquareProblem<T>{n, r, right, r, p.wanted ? MatrixView<T>{p.vectors, p.stride} : MatrixView<T>{}}.solve(sv, e);
    // With A = Q1 R and R = Q2 S P^H, the wanted factor is Q1 Q2. Q2 stands in r, and the product
    // replaces Q1 in a. After a lack of memory r holds no factor to multiply by.
    if (!outcome.out_of_memory) multiply_from_right<T>(m, n, a, r, copy);
    return outcome;
}

// The mirror image of tall_svd(): A = (R 0) P1^H with R in the first m columns. As this
// factorisation works from the right, the right-hand sides aren't touched before the square
// problem.
template <class T>
BidiagonalOutcome wide_svd(Integer m, Integer n, const MatrixView<T>& a, const RightHandSides<T>& right,
                           const MatrixView<T>& q, double sv[], bool want_p, double e[])
{
    const Workspace<T> scalars(m), inner(want_p ? m : 0, m), copy(want_p ? lines_at_once : 0, m);
    if (!scalars || !inner || !copy) return no_memory;
    factorise_rq<T>(m, n, a.first, a.down, scalars);

    if (!want_p) {
        clear_beneath_diagonal(m, a);
        return SquareProblem<T>{m, a, right, q}.solve(sv, e);
    }
    const MatrixView<T> r{inner, m};
    copy_triangle(m, a, r);
    if (!form_rq_rows<T>(m, n, m, a.first, a.down, Strided<const T>{scalars})) return no_memory;
    const BidiagonalOutcome outcome = SquareProblem<T>{m, r, right, q, r}.solve(sv, e);
    // Here P^H is the product of the square problem's factor in r and the m rows formed in a, in
    // this order.
    if (!outcome.out_of_memory) multiply_from_left<T>(m, n, a, r, copy);
    return outcome;
}

}  // namespace

template <class T>
BidiagonalOutcome triangular_svd(Integer n, T* a, std::ptrdiff_t stride, const RightHandSides<T>& right,
                                 const WantedFactor<T>& q, double sv[], bool want_p, double e[])
{
    // The reduction needs a whole matrix: a factor lends its place.
    const Workspace<T> own(want_p || q.wanted ? 0 : n, n);
    if (!own) return no_memory;
    const MatrixView<T> r{a, stride}, q_place{q.wanted ? q.vectors : nullptr, q.stride};
    // If both factors are wanted, the reduction runs in a: Q is formed in q from there, and then
    // P^H over the reflections.
    const MatrixView<T> place = want_p ? r : q.wanted ? q_place : MatrixView<T>{own, n};
    if (want_p) clear_beneath_diagonal(n, r);
    else copy_triangle(n, r, place);

    // This must follow the clearing or copying: otherwise leftovers beneath the diagonal would
    // count towards the largest element, and an a that is to be kept would be scaled.
    const Range range(n, n, place.first, place.down);
    if (!range.finite()) return give_up(n, sv);
    const BidiagonalOutcome outcome =
        SquareProblem<T>{n, place, right, q_place, want_p ? r : MatrixView<T>{}}.solve(sv, e);
    range.restore(n, sv);
    return outcome;
}

template <class T>
BidiagonalOutcome general_svd(Integer m, Integer n, T* first, std::ptrdiff_t stride, const RightHandSides<T>& right,
                              const WantedFactor<T>& q, double sv[], const WantedFactor<T>& p, double e[])
{
    const Integer count = std::min(m, n);
    // Unlike a triangle, the general matrix is scaled where it stands, as it is destroyed in any
    // case.
    const Range range(m, n, first, stride);
    if (!range.finite()) return give_up(count, sv);

    const MatrixView<T> a{first, stride}, none{};
    const auto solve = [&] {
        if (m > n) return tall_svd(m, n, a, right, q.wanted, sv, p, e);
        if (m < n)
            return wide_svd(m, n, a, right, q.wanted ? MatrixView<T>{q.vectors, q.stride} : none, sv, p.wanted, e);
        // A square matrix needs no factorisation beforehand. Q has the first claim to a; P^H goes
        // to its own array then, and to a if Q isn't wanted.
        const MatrixView<T> p_place = q.wanted ? MatrixView<T>{p.vectors, p.stride} : a;
        return SquareProblem<T>{n, a, right, q.wanted ? a : none, p.wanted ? p_place : none}.solve(sv, e);
    };
    const BidiagonalOutcome outcome = solve();
    range.restore(count, sv);
    return outcome;
}

template BidiagonalOutcome triangular_svd(Integer, double*, std::ptrdiff_t, const RightHandSides<double>&,
                                          const WantedFactor<double>&, double[], bool, double[]);
template BidiagonalOutcome triangular_svd(Integer, Complex*, std::ptrdiff_t, const RightHandSides<Complex>&,
                                          const WantedFactor<Complex>&, double[], bool, double[]);
template BidiagonalOutcome general_svd(Integer, Integer, double*, std::ptrdiff_t, const RightHandSides<double>&,
                                       const WantedFactor<double>&, double[], const WantedFactor<double>&, double[]);
template BidiagonalOutcome general_svd(Integer, Integer, Complex*, std::ptrdiff_t, const RightHandSides<Complex>&,
                                       const WantedFactor<Complex>&, double[], const WantedFactor<Complex>&, double[]);

}  // namespace xel
