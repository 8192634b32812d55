#include "stats/regression/rank_of_design.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

using View = MatrixView<double>;

// Brings the columns of a triangle to lengths near 1.
void take_units(Integer n, const View& r, double units[])
{
    for (Integer j = 0; j < n; ++j) {
        units[j] = power_of_two_below(norm(j + 1, column(r, 0, j)));
        scale(j + 1, 1.0 / units[j], column(r, 0, j));
    }
}

// ---- Back to the variables' own units ----
//
// With the units D, R / D = U S P' is known. The first rows of P' / (D S) lead from U' c to a solution of R b = c, but
// not to the shortest one, and the others no longer have the length 1. All that follows is done column by column, so
// that the solution is as accurate in each unit as it was in equal ones.

// In equal units, elements of the directions that the data don't determine are rounding errors up to some size, and 0.
// In a small unit they would be large ones.
void clear_rounding_errors(Integer n, Integer rank, const View& rows, const double sv[])
{
    if (rank == 0) return;
    const double most = std::min(10.0 * precision * (sv[0] / sv[rank - 1]), std::sqrt(precision));
    for (Integer k = rank; k < n; ++k)
        for (Integer j = 0; j < n; ++j)
            if (std::fabs(rows(k, j)) <= most) rows(k, j) = 0.0;
}

// Makes the rows from rank on orthonormal. They are the directions that the data don't determine; the singular values
// there become those that belong to them.
void normalise_free_directions(Integer n, Integer rank, const View& rows, double sv[])
{
    for (Integer k = rank; k < n; ++k) {
        const double length = norm(n, row(rows, k, 0));
        sv[k] /= length;
        divide(n, length, row(rows, k, 0));
        for (int pass = 0; pass < 2; ++pass)
            for (Integer l = rank; l < k; ++l)
                axpy(n, -dot(n, row(rows, l, 0), row(rows, k, 0)), row(rows, l, 0), row(rows, k, 0));
        divide(n, norm(n, row(rows, k, 0)), row(rows, k, 0));
    }
}

// Frees the first rows from those directions, which makes the solution the shortest one.
void remove_free_directions(Integer n, Integer rank, const View& rows)
{
    for (Integer i = 0; i < rank; ++i)
        for (Integer k = rank; k < n; ++k)
            axpy(n, -dot(n, row(rows, k, 0), row(rows, i, 0)), row(rows, k, 0), row(rows, i, 0));
}

// Turns the first rows T = V / S W' into W' / S, and c and the columns of U with them.
Integer separate_directions(Integer n, Integer rank, const View& rows, double c[], const View* u, double sv[])
{
    const std::ptrdiff_t turned = (c != nullptr) + std::ptrdiff_t{n} * (u != nullptr), width = n + turned;
    double *copy_at, *together_at, *inverse, *work;
    const WorkArrays memory(array(copy_at, rank, n), array(together_at, rank, width), array(inverse, rank),
                            array(work, rank));
    if (!memory) return XE_ALLOC_FAIL;
    const View copy_of_rows{copy_at, n}, together{together_at, width};
    copy_matrix<double>(rank, n, rows, copy_of_rows);
    copy_matrix<double>(rank, n, rows, together);
    if (u != nullptr) copy_matrix<double>(rank, n, u->transposed(), together.from(0, n));
    if (c != nullptr) copy(rank, c, column(together, 0, width - 1));
    const BidiagonalOutcome outcome =
        general_svd<double>(rank, n, copy_at, n, {static_cast<Integer>(width), together}, {}, inverse, {}, work);
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;

    // The largest singular value of R is the least one here.
    for (Integer k = 0; k < rank; ++k) {
        const Integer from = rank - 1 - k;
        sv[k] = 1.0 / inverse[from];
        copy(n, row(together, from, 0), row(rows, k, 0));
        if (u != nullptr) copy(n, row(together, from, n), column(*u, 0, k));
        if (c != nullptr) c[k] = together(from, width - 1);
    }
    return XE_NOERROR;
}

}  // namespace

bool is_nearly_singular(Integer n, const MatrixView<double>& r, double tol, double work[], double units[])
{
    take_units(n, r, units);
    const double condition = condition_of_triangle(n, r, norm_of_inverse(n, r, work));
    for (Integer j = 0; j < n; ++j) scale(j + 1, units[j], column(r, 0, j));
    return condition == out_of_range || !(condition * tol <= 1.0);
}

Integer decompose_triangle(Integer n, const MatrixView<double>& r, double tol, double c[], double u[], double sv[],
                           Integer& rank)
{
    double *units, *work;
    const WorkArrays memory(array(units, n), array(work, n));
    if (!memory) return XE_ALLOC_FAIL;
    take_units(n, r, units);

    // The decomposition is for row-major matrices.
    const bool by_columns = r.across != 1;
    if (by_columns) transpose(n, r);
    const RightHandSides<double> right{c != nullptr, {c, 1}};
    const BidiagonalOutcome outcome =
        triangular_svd<double>(n, r.first, by_columns ? r.across : r.down, right, {u != nullptr, u, n}, sv, true, work);
    if (by_columns) {
        transpose(n, r);
        if (u != nullptr) transpose<double>(n, {u, n});
    }
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
    rank = count_significant(n, sv, tol > 0.0 ? tol : precision);

    clear_rounding_errors(n, rank, r, sv);
    for (Integer k = 0; k < rank; ++k) divide(n, sv[k], row(r, k, 0));
    for (Integer j = 0; j < n; ++j) divide(n, units[j], column(r, 0, j));
    normalise_free_directions(n, rank, r, sv);
    remove_free_directions(n, rank, r);
    const View left = by_columns ? View{u, 1, n} : View{u, n};
    return rank == 0 ? XE_NOERROR : separate_directions(n, rank, r, c, u == nullptr ? nullptr : &left, sv);
}

}  // namespace xel::stats
