#include "stats/regression/rank_of_design.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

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

// ---- Variables apart from the constant ----
//
// A variable may be hardly more than a multiple of the constant, such as times since 1970. Then each is seen without
// that, and what is left in a unit of its own: so a duration counts as much as the start and the end.
struct Units {
    Integer n;
    double *lengths, *shares, *units;  // of whole columns; of the constant in them; of what is left

    // Whether there is a variable so far from 0, beside its spread, that something is gained.
    static bool has_far_variable(Integer n, const View& r)
    {
        constexpr double far = 16.0;
        for (Integer j = 1; j < n; ++j)
            if (std::fabs(r(0, j)) > far * norm(j, column(r, 1, j))) return true;
        return false;
    }

    void take(const View& r, bool apart, double tolerance) const
    {
        const double constant = r(0, 0);
        for (Integer j = 0; j < n; ++j) {
            const double length = norm(j + 1, column(r, 0, j));
            lengths[j] = units[j] = power_of_two_below(length);
            shares[j] = 0.0;
            if (apart && j > 0) {
                shares[j] = std::exchange(r(0, j), 0.0) / constant;
                const double left = norm(j, column(r, 1, j));
                // A constant with rounding errors is one.
                if (left <= tolerance * length) fill(j, 0.0, column(r, 1, j));
                else units[j] = power_of_two_below(left);
            }
            scale(j + 1, 1.0 / units[j], column(r, 0, j));
        }
    }

    // How much the rounding errors of whole columns have grown.
    double magnification() const
    {
        double most = 1.0;
        for (Integer j = 0; j < n; ++j) most = std::max(most, lengths[j] / units[j]);
        return most;
    }

    // Turns rows back to whole columns. Of a sum that cancels, what may be rounding errors of its terms counts as 0.
    void leave(Integer count, const View& rows, double rounding) const
    {
        for (Integer j = 0; j < n; ++j) divide(count, units[j], column(rows, 0, j));
        for (Integer i = 0; i < count; ++i) {
            double sum = rows(i, 0), size = std::fabs(sum);
            for (Integer j = 1; j < n; ++j) {
                sum -= shares[j] * rows(i, j);
                size += std::fabs(shares[j] * rows(i, j));
            }
            rows(i, 0) = std::fabs(sum) <= rounding * size ? 0.0 : sum;
        }
    }
};

// ---- Back to the variables' own units ----
//
// With the units D, R / D = U S P'. The first rows of P' / (D S) lead from U' c to a solution of R b = c, but not to
// the shortest one, and the others, the free directions that the data don't determine, are no longer orthonormal. All
// that follows is done column by column, so that the solution is as accurate in each unit as it was in equal ones.
//
// The free directions are wanted twice: exact as far as they go, so that the fit stays as it is along them, since
// their rounding errors make up for each other; and clear, with 0 for what is a rounding error in equal units, since
// it may be a large number in a small unit.
struct FreeDirections {
    Integer count, n;
    View clear, exact;  // by rows

    template <class Action>
    void for_both(Action action) const
    {
        action(clear);
        action(exact);
    }

    void clear_rounding_errors(double rounding) const
    {
        for_each_element(count, n, clear, [=](double& x) { x = std::fabs(x) <= rounding ? 0.0 : x; });
    }
    void disentangle(double rounding) const;
    void make_orthonormal(double rounding, double sizes[]) const;
};

// Singular vectors are any mixture of the free directions, in which one hides the others in a small unit. By
// elimination with full pivoting each gets a variable of its own, which has the element 1 there and 0 in the others.
// What cancels but for rounding errors is 0 as well.
void FreeDirections::disentangle(double rounding) const
{
    for (Integer k = 0; k < count; ++k) {
        Integer pivot = k, own = 0;
        for (Integer i = k; i < count; ++i)
            for (Integer j = 0; j < n; ++j)
                if (std::fabs(clear(i, j)) > std::fabs(clear(pivot, own))) pivot = i, own = j;
        const double size = clear(pivot, own);
        for_both([&](const View& rows) {
            if (pivot != k) exchange(n, row(rows, pivot, 0), row(rows, k, 0));
            divide(n, size, row(rows, k, 0));
        });
        for (Integer i = 0; i < count; ++i) {
            if (i == k) continue;
            const double share = clear(i, own);
            axpy(n, -share, row(exact, k, 0), row(exact, i, 0));
            walk(n, row(clear, k, 0), row(clear, i, 0), [=](double part, double& element) {
                const double left = element - share * part;
                element = std::fabs(left) <= rounding * std::fabs(element) ? 0.0 : left;
            });
        }
    }
}

// What cancels is 0 here as well: else a direction would seem to have something in common with a function that it
// leaves alone. Each element is compared with its own terms, since another one may have another unit. Directions that
// weren't disentangled could vanish: for them rounding is 0.
void FreeDirections::make_orthonormal(double rounding, double sizes[]) const
{
    const auto normalise = [&](Integer k) {
        const double length = norm(n, row(clear, k, 0));
        for_both([&](const View& rows) { divide(n, length, row(rows, k, 0)); });
    };
    for (Integer k = 0; k < count; ++k) {
        normalise(k);
        for (Integer j = 0; j < n; ++j) sizes[j] = std::fabs(clear(k, j));
        for (Integer l = 0; l < k; ++l) {
            const double common = dot(n, row(clear, l, 0), row(clear, k, 0));
            if (std::fabs(common) <= rounding) continue;  // none but for rounding errors
            for_both([&](const View& rows) { axpy(n, -common, row(rows, l, 0), row(rows, k, 0)); });
            for (Integer j = 0; j < n; ++j) sizes[j] += std::fabs(common * clear(l, j));
        }
        for (Integer j = 0; j < n; ++j)
            if (std::fabs(clear(k, j)) <= rounding * sizes[j]) clear(k, j) = 0.0;
        normalise(k);
    }
}

// Whether the directions left out change R by no more than rounding errors. The fit would change along others.
bool drops_only_rounding(Integer n, Integer rank, const double sv[])
{
    constexpr double gap = 1e-5;  // from the least singular value that counts
    return rank > 0 && rank < n && sv[rank] <= gap * sv[rank - 1];
}

// Makes the solution the shortest one. The clear directions tell how far to move it, and the exact ones where to.
void shorten_solution(Integer rank, const View& rows, const FreeDirections& free)
{
    const Integer n = free.n;
    for (Integer i = 0; i < rank; ++i)
        for (Integer k = 0; k < free.count; ++k)
            axpy(n, -dot(n, row(free.clear, k, 0), row(rows, i, 0)), row(free.exact, k, 0), row(rows, i, 0));
}

// In the variables' own units, the most that R can make of each free direction, where in equal units it makes sv[0] of
// it.
void bound_singular_values(const FreeDirections& free, const double units[], double sv[], double work[])
{
    const double most = free.count > 0 ? sv[0] : 0.0;
    for (Integer k = 0; k < free.count; ++k) {
        copy(free.n, row(free.clear, k, 0), work);
        scale_each(free.n, units, work);
        sv[k] = most * norm(free.n, work);
    }
}

// Turns P' into the rows that lead to the shortest solution, and to the free directions. work has n elements.
void return_to_units(const Units& units, Integer rank, const View& rows, double sv[], double exact[], double work[])
{
    const Integer n = units.n;
    const FreeDirections free{n - rank, n, rows.from(rank, 0), {exact, n}};
    const bool movable = drops_only_rounding(n, rank, sv);
    const double condition = rank == 0 ? 0.0 : sv[0] / sv[rank - 1];
    constexpr double several = 1000.0;  // up to 10,000 does as well; 100 is too few for two factors of nine levels
    const double rounding = std::min(several * precision * condition * units.magnification(), std::sqrt(precision));

    copy_matrix<double>(free.count, n, free.clear, free.exact);
    if (movable) free.disentangle(0.0);
    free.clear_rounding_errors(rounding);
    for (Integer k = 0; k < rank; ++k) divide(n, sv[k], row(rows, k, 0));
    units.leave(rank, rows, 0.0);
    units.leave(free.count, free.clear, rounding);
    units.leave(free.count, free.exact, 0.0);
    // The free directions are made clear once more, since orthogonalisation must not find large parts in common: their
    // rounding errors would remain.
    if (movable) free.disentangle(rounding);
    free.make_orthonormal(movable ? rounding : 0.0, work);
    if (movable) shorten_solution(rank, rows, free);
    bound_singular_values(free, units.lengths, sv + rank, work);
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

Integer decompose_triangle(Integer n, const MatrixView<double>& r, bool constant, double tol, double c[], double u[],
                           double sv[], Integer& rank)
{
    double *lengths, *shares, *of_rest, *work, *exact;
    const WorkArrays memory(array(lengths, n), array(shares, n), array(of_rest, n), array(work, n), array(exact, n, n));
    if (!memory) return XE_ALLOC_FAIL;
    const double tolerance = tol > 0.0 ? tol : precision;
    const auto code_of = [](const BidiagonalOutcome& outcome) {
        return outcome.success() ? XE_NOERROR : outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
    };
    const Units units{n, lengths, shares, of_rest};

    // The rank is that of whole columns. More than rounding errors isn't dropped apart from the constant either, since
    // the fit would be another one.
    bool apart = constant && Units::has_far_variable(n, r);
    if (apart) {
        const View whole{exact, n};
        copy_matrix<double>(n, n, r, whole);
        take_units(n, whole, of_rest);
        if (const Integer code = code_of(triangular_svd<double>(n, exact, n, {}, {}, sv, false, work));
            code != XE_NOERROR)
            return code;
        rank = count_significant(n, sv, tolerance);
        apart = rank == n || drops_only_rounding(n, rank, sv);
    }
    units.take(r, apart, tolerance);

    // The decomposition is for row-major matrices.
    const bool by_columns = r.across != 1;
    if (by_columns) transpose(n, r);
    const RightHandSides<double> right{c != nullptr, {c, 1}};
    const Integer code = code_of(triangular_svd<double>(n, r.first, by_columns ? r.across : r.down, right,
                                                        {u != nullptr, u, n}, sv, true, work));
    if (by_columns) {
        transpose(n, r);
        if (u != nullptr) transpose<double>(n, {u, n});
    }
    if (code != XE_NOERROR) return code;
    if (!apart) rank = count_significant(n, sv, tolerance);

    return_to_units(units, rank, r, sv, exact, work);
    const View left = by_columns ? View{u, 1, n} : View{u, n};
    return rank == 0 ? XE_NOERROR : separate_directions(n, rank, r, c, u == nullptr ? nullptr : &left, sv);
}

}  // namespace xel::stats
