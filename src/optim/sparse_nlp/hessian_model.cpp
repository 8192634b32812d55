#include "optim/sparse_nlp/hessian_model.hpp"

#include <algorithm>
#include <cmath>

#include "frame/simd.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {
namespace {

constexpr Integer sensible_most = 100;  // changes to remember: each step takes time as the square of their number
constexpr Integer most_rejected = 2;    // changes in succession, before they are held against the model
constexpr double least_left = 1e-10;    // part that changes can leave of a curvature

}  // namespace

HessianModel::HessianModel(Integer n, bool limited, Integer most, Integer flush_after)
    : n_(n),
      limited_(limited),
      most_(limited ? std::min(most, sensible_most) : most),
      flush_after_(flush_after),
      memory_(array(full_, limited ? 0 : n, n), array(diagonal_, limited ? n : 0),
              array(terms_, limited ? 2 * (std::ptrdiff_t{most_} + 1) : 0, n),
              array(changes_, limited ? std::ptrdiff_t{most_} + 1 : 0, n),
              array(share_, limited ? 2 * (std::ptrdiff_t{most_} + 1) : 0))
{
    if (memory_) reset();
}

void HessianModel::reset()
{
    updates_ = rejected_ = short_steps_ = 0;
    has_flushed_ = false;
    forget();
}

// H := I
void HessianModel::forget()
{
    if (limited_) {
        std::fill_n(diagonal_, n_, 1.0);
        return;
    }
    std::fill_n(full_, std::ptrdiff_t{n_} * n_, 0.0);
    for (Integer j = 0; j < n_; ++j) row(j)[j] = 1.0;
}

// ---- Products ----

void HessianModel::multiply(const double v[], double hv[]) const
{
    if (!limited_) {
        for (Integer j = 0; j < n_; ++j) hv[j] = dot_in_parts(n_, row(j), v);
        return;
    }
    for (Integer j = 0; j < n_; ++j) hv[j] = diagonal_[j] * v[j];
    if (updates_ == 0) return;
    const auto terms = full_matrix<const double>(2 * updates_, n_, terms_, n_);
    general_product<double>(NoTranspose, terms, 1.0, v, 0.0, share_);
    for (Integer k = 0; k < updates_; ++k) share_[2 * k] = -share_[2 * k];
    general_product<double>(Transpose, terms, 1.0, share_, 1.0, hv);
}

// The inverse follows from the changes without a system to solve. Where a variable can't move, neither do the changes
// of x, so that only the gradient's changes must be kept out.
void HessianModel::divide(double v[], const double free[], double x[]) const
{
    if (!limited_) {
        std::copy_n(v, n_, x);
        return;
    }
    with_wide_vectors(n_ >= 16, [&] {
        for (Integer k = updates_ - 1; k >= 0; --k) {
            share_[k] = dot_in_parts(n_, change(k), v);
            axpy(n_, -share_[k], pair(k).v, v);
        }
        for (Integer j = 0; j < n_; ++j) x[j] = free[j] * v[j] / diagonal_[j];
        for (Integer k = 0; k < updates_; ++k) axpy(n_, share_[k] - dot_in_parts(n_, pair(k).v, x), change(k), x);
    });
}

// ---- Changes ----

// The diagonal takes the size that the newest change shows, the one for which y'D^-1 y and s'Ds are the same. Then it
// learns by the diagonal of the BFGS formula, which leaves it positive, if rounding errors allow.
void HessianModel::teach_diagonal(Integer newest)
{
    const double *const y = pair(newest).v, *const s = change(newest);
    double by_y = 0.0, by_s = 0.0;
    for (Integer j = 0; j < n_; ++j) {
        by_y += y[j] * y[j] / diagonal_[j];
        by_s += s[j] * s[j] * diagonal_[j];
    }
    const auto [ratio, failed] = safe_quotient(by_y, by_s);
    if (failed || !(ratio > 0.0)) return;
    const double factor = std::sqrt(ratio);
    scale(factor);
    by_s *= factor;
    for (Integer j = 0; j < n_; ++j) {
        const double product = diagonal_[j] * s[j], learnt = diagonal_[j] + y[j] * y[j] - product * product / by_s;
        diagonal_[j] = std::max(learnt, least_left * diagonal_[j]);
    }
}

// A model that is no more than a diagonal.
void HessianModel::scale(double factor)
{
    if (limited_)
        for (Integer j = 0; j < n_; ++j) diagonal_[j] *= factor;
    else
        for (Integer j = 0; j < n_; ++j) row(j)[j] *= factor;
}

// The diagonal of a positive definite matrix is positive, if rounding errors allow.
void HessianModel::keep_diagonal()
{
    if (updates_ == 0) return forget();
    for (Integer j = 0; j < n_; ++j) {
        if (limited_) {
            double sum = diagonal_[j];
            for (Integer k = 0; k < updates_; ++k) sum += pair(k).v[j] * pair(k).v[j] - pair(k).u[j] * pair(k).u[j];
            diagonal_[j] = std::max(sum, least_left * diagonal_[j]);
        } else {
            for (Integer i = 0; i < n_; ++i)
                if (i != j) row(j)[i] = 0.0;
        }
    }
    updates_ = 0;
}

// Begins to count anew. Returns why.
char HessianModel::flush()
{
    const bool due = is_due();
    has_flushed_ = has_flushed_ || due;
    rejected_ = 0;
    return due ? 'f' : 'R';
}

void HessianModel::add_to_matrix(const Change& given, const Update& update)
{
    for (Integer j = 0; j < n_; ++j) {
        const double p = given.y[j] / update.of_change, q = given.product[j] / update.of_model;
        for (Integer i = 0; i < n_; ++i) row(j)[i] += p * given.y[i] - q * given.product[i];
    }
}

// Keeps the change as the newest one; the oldest makes room for it when the memory is full. Products of the model and
// the changes follow anew from the diagonal.
void HessianModel::remember(const Change& given, bool varies)
{
    const double factor = 1.0 / std::sqrt(given.step * given.slope);
    for (Integer j = 0; j < n_; ++j) {
        pair(updates_).v[j] = factor * given.y[j];
        change(updates_)[j] = factor * given.step * given.direction[j];
    }
    const bool is_full = updates_ == most_;
    if (is_full || !varies) teach_diagonal(updates_);
    if (is_full) {
        std::copy(pair(1).u, pair(most_ + 1).u, pair(0).u);
        std::copy(change(1), change(most_ + 1), change(0));
    }
    const Integer all = is_full ? most_ : updates_ + 1;
    for (updates_ = 0; updates_ < all; ++updates_) {
        double *const u = pair(updates_).u, *const s = change(updates_);
        multiply(s, u);
        const double length = std::sqrt(dot_in_parts(n_, s, u));
        if (!(length > 0.0)) return;  // rounding errors, which would spoil the whole model
        for (Integer j = 0; j < n_; ++j) u[j] /= length;
    }
}

HessianModel::Update HessianModel::multiply_by(double factor)
{
    const double root = std::sqrt(factor);
    if (limited_) scale(factor);
    else
        for (std::ptrdiff_t k = 0; k < std::ptrdiff_t{n_} * n_; ++k) full_[k] *= factor;
    for (Integer k = 0; limited_ && k < updates_; ++k)
        for (Integer j = 0; j < n_; ++j) {
            pair(k).u[j] *= root;
            pair(k).v[j] *= root;
            change(k)[j] /= root;
        }
    rejected_ = 0;
    Update update;
    update.is_another = true;
    return update;
}

HessianModel::Update HessianModel::update(const Change& given, bool varies)
{
    Update update;
    if (!limited_ && (updates_ >= most_ || is_due())) {
        update.simplified = flush();
        keep_diagonal();
        most_ = std::max(most_, 2 * std::min(most_, varies ? n_ : INT32_MAX / 2));
        return update;
    }
    if (!given.is_good()) {
        if (!varies || ++rejected_ <= most_rejected) return update;
        if (updates_ > 0) update.simplified = 'r';
        keep_diagonal();
        rejected_ = 0;
        return update;
    }

    // Short steps in a row tell of hardly more than one direction. Once nothing else is remembered, all others would be
    // as short.
    constexpr double short_step = 0.1;
    short_steps_ = given.step < short_step ? short_steps_ + 1 : 0;
    if (limited_ && varies && updates_ > 0 && updates_ == most_ && short_steps_ >= most_) {
        keep_diagonal();
        rejected_ = short_steps_ = 0;
        update.simplified = 'r';
        return update;
    }
    rejected_ = 0;
    update.of_change = given.step * given.slope;
    update.of_model = given.curvature;
    if (updates_ == 0) {
        update.was_scaled = true;
        update.scale = given.slope / (given.step * given.curvature);
        update.of_model *= update.scale;
        for (Integer j = 0; j < n_; ++j) given.product[j] *= update.scale;
        scale(update.scale);
    }
    if (limited_) {
        if (is_due()) update.simplified = flush();
        remember(given, varies);
        if (update.simplified == 'f') keep_diagonal();
        update.is_another = true;
    } else {
        add_to_matrix(given, update);
        ++updates_;
        update.is_plain = true;
    }
    return update;
}

}  // namespace xel::optim::sparse
