#include "optim/sparse_nlp/quasi_newton.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {

// With more changes than variables the remembered ones would say the same twice.
QuasiNewton::QuasiNewton(Integer n, Integer most)
    : n_(n),
      most_(std::min(n, most)),
      memory_(array(full_, most_ == 0 ? std::ptrdiff_t{n} * n : 0), array(terms_, std::ptrdiff_t{n} * 2 * most_),
              array(products_, std::ptrdiff_t{most_} * most_), array(slopes_, std::ptrdiff_t{most_} * most_),
              array(share_, 2 * std::ptrdiff_t{most_}), array(solved_, most_), array(work_, n)),
      has_memory_(memory_ && core_.reserve(most_))
{
    if (has_memory_) reset();
}

void QuasiNewton::reset(double diagonal)
{
    diagonal_ = diagonal;
    pairs_ = next_ = 0;
    is_fresh_ = true;
    if (most_ > 0) return;
    std::fill_n(full_, std::ptrdiff_t{n_} * n_, 0.0);
    for (Integer j = 0; j < n_; ++j) full_[std::ptrdiff_t{j} * n_ + j] = diagonal;
}

// ---- The remembered changes ----
//
// With the pairs as columns of S and Y, d the diagonal, D that of S'Y and L what is below it in the order of age,
//     H = d I - (d S, Y) M^-1 (d S, Y)'   where   M = ( d S'S   L )
//                                                     (   L'   -D )
// and M is solved by way of the positive definite matrix d S'S + L D^-1 L'.

// share_ := the terms of all pairs times v
void QuasiNewton::project(const double v[])
{
    general_product<double>(NoTranspose, full_matrix<const double>(2 * pairs_, n_, terms_, n_), 1.0, v, 0.0, share_);
}

void QuasiNewton::multiply(const double v[], double hv[])
{
    if (most_ == 0) {
        std::fill_n(hv, n_, 0.0);
        for (Integer j = 0; j < n_; ++j)
            if (v[j] != 0.0) axpy(n_, v[j], full_ + std::ptrdiff_t{j} * n_, hv);
        return;
    }
    for (Integer j = 0; j < n_; ++j) hv[j] = diagonal_ * v[j];
    if (pairs_ == 0) return;
    project(v);
    for (Integer i = 0; i < pairs_; ++i) {
        solved_[i] = diagonal_ * share_[2 * i + change];
        for (Integer j = 0; j < pairs_; ++j)
            if (is_younger(i, j)) solved_[i] += slope(i, j) / slope(j, j) * share_[2 * j + of_gradient];
    }
    core_.solve_transposed(pairs_, solved_);
    core_.solve(pairs_, solved_);
    for (Integer j = 0; j < pairs_; ++j) {
        double sum = -share_[2 * j + of_gradient];
        for (Integer i = 0; i < pairs_; ++i)
            if (is_younger(i, j)) sum += slope(i, j) * solved_[i];
        share_[2 * j + change] = diagonal_ * solved_[j];
        share_[2 * j + of_gradient] = sum / slope(j, j);
    }
    general_product<double>(Transpose, full_matrix<const double>(2 * pairs_, n_, terms_, n_), -1.0, share_, 1.0, hv);
}

// The inverse follows from the pairs without a system to solve. Where a variable can't move, neither do the changes of x, so
// that only the gradient's changes must be kept out.
void QuasiNewton::divide(double v[], const double free[], double x[])
{
    for (Integer age = 1; age <= pairs_; ++age) {
        const Integer k = (next_ - age + most_) % most_;
        share_[k] = dot_in_parts(n_, term(k, change), v) / slope(k, k);
        axpy(n_, -share_[k], term(k, of_gradient), v);
    }
    for (Integer j = 0; j < n_; ++j) x[j] = free[j] * v[j] / diagonal_;
    for (Integer age = pairs_; age >= 1; --age) {
        const Integer k = (next_ - age + most_) % most_;
        axpy(n_, share_[k] - dot_in_parts(n_, term(k, of_gradient), x) / slope(k, k), term(k, change), x);
    }
}

void QuasiNewton::remember(const double s[], const double y[])
{
    const Integer k = next_;
    const double length = std::sqrt(dot(n_, s, s));
    for (Integer j = 0; j < n_; ++j) {
        term(k, change)[j] = s[j] / length;
        term(k, of_gradient)[j] = y[j] / length;
    }
    pairs_ = std::max(pairs_, k + 1);
    next_ = (k + 1) % most_;
    project(term(k, change));
    for (Integer i = 0; i < pairs_; ++i) {
        product(i, k) = product(k, i) = share_[2 * i + change];
        slope(k, i) = share_[2 * i + of_gradient];
    }
}

// Prepares the solves with M. False: rounding errors are in the way.
bool QuasiNewton::combine()
{
    core_.resize(pairs_);
    for (Integer j = 0; j < pairs_; ++j)
        for (Integer i = 0; i <= j; ++i) {
            double sum = diagonal_ * product(i, j);
            for (Integer k = 0; k < pairs_; ++k)
                if (is_younger(i, k) && is_younger(j, k)) sum += slope(i, k) * slope(j, k) / slope(k, k);
            core_.column(j)[i] = sum;
        }
    return core_.factorise(0.0).rank == pairs_;
}

bool QuasiNewton::update(const double s[], double y[], bool free)
{
    const double length = dot(n_, s, s), change = dot(n_, y, y);
    double curvature = dot(n_, s, y);
    if (!(length > 0.0) || !is_finite(curvature) || !is_finite(change)) return false;
    // Between the extremes that y'y / s'y and s'y / s's would be.
    const double typical = std::min(std::max(std::sqrt(change / length), 1e-6), 1e6);
    if (is_fresh_ && curvature > 1e-8 * std::sqrt(length * change)) reset(typical);

    multiply(s, work_);
    const double of_model = dot(n_, s, work_);
    if (!(of_model > 0.0) || !is_finite(of_model)) return false;
    // Powell's change of y keeps the model positive definite.
    if (curvature < 0.2 * of_model) {
        const double share = 0.8 * of_model / (of_model - curvature);
        for (Integer j = 0; j < n_; ++j) y[j] = share * y[j] + (1.0 - share) * work_[j];
        curvature = dot(n_, s, y);
        if (!(curvature > 0.0)) return false;
    }
    is_fresh_ = false;
    if (most_ == 0) {
        for (Integer j = 0; j < n_; ++j) {
            double* const column = full_ + std::ptrdiff_t{j} * n_;
            const double p = y[j] / curvature, q = work_[j] / of_model;
            for (Integer i = 0; i < n_; ++i) column[i] += p * y[i] - q * work_[i];
        }
        return true;
    }
    // Where few directions are free, most of y belongs to others.
    const double size = dot(n_, y, y);
    diagonal_ = std::min(std::max(free ? size / curvature : std::sqrt(size / length), 1e-6), 1e6);
    remember(s, y);
    if (combine()) return true;
    reset(diagonal_);
    remember(s, y);
    combine();
    return true;
}

}  // namespace xel::optim::sparse
