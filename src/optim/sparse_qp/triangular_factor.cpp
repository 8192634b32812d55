/*
 * Factorises a symmetric matrix into R'R and then keeps R triangular by plane rotations while
 * columns change, so that no new factorisation is needed. Room must be reserved before the order
 * is raised. The updates share three work arrays for rotations and for elements below the
 * diagonal, which the packed triangle has no place for; they carry nothing from one call to the
 * next. Diagonal elements may become negative, but the solves need them to be nonzero.
 */
#include "optim/sparse_qp/triangular_factor.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {
namespace {

// What is left of a diagonal element when nearly all of it cancelled is rounding errors.
constexpr double negligible_share = 1e-10;

// Turns (a, b) onto its first component.
Rotation<double> rotation_onto(double& a, double b)
{
    // Avoids 0 / 0 and leaves the sign of a as it is. Otherwise a becomes positive: (3, 4) gives
    // the rotation (0.6, 0.8) and a = 5.
    if (b == 0.0) return {1.0, 0.0};
    const double length = std::hypot(a, b);
    const Rotation<double> rotation{a / length, b / length};
    a = length;
    return rotation;
}

}  // namespace

TriangularFactor::~TriangularFactor()
{
    for (double** array : {&r_, &cosine_, &sine_, &below_}) xel::release(*array);
}

bool TriangularFactor::reserve(Integer order)
{
    if (order <= capacity_) return true;
    // Grows by half and 20 more, so that adding columns one by one seldom copies: from 40, a
    // request for 41 gives 80. Beyond 46340 it grows only as far as asked.
    const std::ptrdiff_t wanted =
        std::max<std::ptrdiff_t>(order, std::min<std::ptrdiff_t>(capacity_ * 3 / 2 + 20, 46340));
    double* const larger = allocate<double>(wanted + 1, (wanted + 1) / 2 + 1);
    if (larger == nullptr) return false;
    std::copy_n(r_, std::ptrdiff_t{order_} * (order_ + 1) / 2, larger);
    xel::release(r_);
    r_ = larger;
    for (double** array : {&cosine_, &sine_, &below_}) {
        xel::release(*array);
        *array = allocate<double>(wanted);
        if (*array == nullptr) return false;
    }
    capacity_ = static_cast<Integer>(wanted);
    return true;
}

double TriangularFactor::largest_diagonal(Integer count) const
{
    double largest = 0.0;
    for (Integer j = 0; j < count; ++j) largest = std::max(largest, std::fabs(diagonal(j)));
    return largest;
}

// Looks at the diagonal alone, so for two or more columns it is a lower bound of the condition
// number of R'R: 4 and 0.5 give 8^2 = 64.
double TriangularFactor::condition() const
{
    if (order_ == 0) return 1.0;
    double smallest = INFINITY;
    for (Integer j = 0; j < order_; ++j) smallest = std::min(smallest, std::fabs(diagonal(j)));
    if (order_ == 1) return std::max(smallest * smallest, 1.0 / (smallest * smallest));
    const double ratio = largest_diagonal(order_) / smallest;
    return ratio * ratio;
}

// Substitutes backwards, taking each solved element out of those above it, so that it runs along
// the stored columns.
void TriangularFactor::solve(Integer order, double x[]) const
{
    for (Integer j = order - 1; j >= 0; --j) {
        const double* const r = column(j);
        const double value = x[j] /= r[j];
        for (Integer i = 0; i < j; ++i) x[i] -= value * r[i];
    }
}

void TriangularFactor::solve_transposed(Integer order, double x[]) const
{
    for (Integer j = 0; j < order; ++j) {
        const double* const r = column(j);
        x[j] = (x[j] - dot_in_parts(j, r, x)) / r[j];
    }
}

// Cholesky's method, column by column and in place. For the rows (4, 2) and (2, 1) the first pivot
// is 4, the second 1 - 1 = 0, and the result is rank 1 with 0 rejected.
TriangularFactor::Rank TriangularFactor::factorise(double smallest)
{
    for (Integer j = 0; j < order_; ++j) {
        double* const r = column(j);
        for (Integer i = 0; i < j; ++i) {
            const double* const above = column(i);
            r[i] = (r[i] - dot_in_parts(i, above, r)) / above[i];
        }
        const double pivot = r[j] - dot_in_parts(j, r, r);
        // Here r[j] is still the element of H, the measure for cancellation. The negated
        // comparison also rejects a NaN. Columns after j are still those of H.
        if (!(pivot > std::max(smallest, negligible_share * r[j]))) return {j, pivot};
        r[j] = std::sqrt(pivot);
    }
    return {order_, 0.0};
}

void TriangularFactor::subtract(Integer k, const double v[])
{
    // A copy, since turn_in changes column k itself. Below element k the column is 0, so the
    // rotations can start there.
    std::copy_n(column(k), k + 1, below_);
    turn_in(k, -1.0, v);
}

void TriangularFactor::add(const double u[], const double v[])
{
    if (order_ == 0) return;
    std::copy_n(u, order_, below_);
    turn_in(order_ - 1, 1.0, v);
}

// R := Q (R + factor t v') for the column t in below_, whose last element that counts is number k. Turned onto its
// first component from below, t makes R a Hessenberg matrix; then the product changes only the first row, and what
// stands below the diagonal is turned away from the top.
void TriangularFactor::turn_in(Integer k, double factor, const double v[])
{
    double* const t = below_;
    for (Integer i = k - 1; i >= 0; --i) {
        const Rotation<double> rotation = rotation_onto(t[i], t[i + 1]);
        cosine_[i] = rotation.c;
        sine_[i] = rotation.s;
    }
    // Has to be read before the loop below, which reuses the same array.
    const double length = factor * t[0];
    // below_[j] takes over the element below the diagonal of column j.
    for (Integer j = 0; j < order_; ++j) {
        double* const r = column(j);
        double subdiagonal = 0.0;
        // Rotation j reaches one row below the end of column j, and subdiagonal stands in for that
        // element.
        for (Integer i = std::min(j, k - 1); i >= 0; --i)
            turn(Rotation{cosine_[i], sine_[i]}, r[i], i == j ? subdiagonal : r[i + 1]);
        r[0] += length * v[j];
        below_[j] = subdiagonal;
    }
    for (Integer j = 0; j < order_; ++j) {
        double* const r = column(j);
        // These are already the new rotations: each column gets those of the columns before it,
        // then overwrites its own pair, which no later column needs in its old form.
        for (Integer i = 0; i < std::min(j, k); ++i) turn(Rotation{cosine_[i], sine_[i]}, r[i], r[i + 1]);
        if (j >= k) continue;
        const Rotation<double> rotation = rotation_onto(r[j], below_[j]);
        cosine_[j] = rotation.c;
        sine_[j] = rotation.s;
    }
}

// Moves each later column one place forward, where it has one element too many below the diagonal,
// and turns that away. Columns before k stay as they are, and dropping the last column only lowers
// the order.
void TriangularFactor::remove(Integer k)
{
    for (Integer j = k; j + 1 < order_; ++j) {
        double* const r = column(j);
        const double* const next = column(j + 1);
        std::copy_n(next, j + 1, r);
        double below = next[j + 1];
        for (Integer i = k; i < j; ++i) turn(Rotation{cosine_[i], sine_[i]}, r[i], r[i + 1]);
        const Rotation<double> rotation = rotation_onto(r[j], below);
        cosine_[j] = rotation.c;
        sine_[j] = rotation.s;
    }
    --order_;
}

}  // namespace xel::optim::sparse
