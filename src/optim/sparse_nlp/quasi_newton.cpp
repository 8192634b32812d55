#include "optim/sparse_nlp/quasi_newton.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {

QuasiNewton::QuasiNewton(Integer n, Integer most)
    : n_(n),
      most_(most),
      memory_(array(full_, most == 0 ? std::ptrdiff_t{n} * n : 0), array(s_, std::ptrdiff_t{n} * most),
              array(terms_, std::ptrdiff_t{n} * 2 * most), array(share_, 2 * std::ptrdiff_t{most}), array(work_, n))
{
    if (memory_) reset();
}

void QuasiNewton::reset(double diagonal)
{
    diagonal_ = diagonal;
    pairs_ = 0;
    is_fresh_ = true;
    if (most_ > 0) return;
    std::fill_n(full_, std::ptrdiff_t{n_} * n_, 0.0);
    for (Integer j = 0; j < n_; ++j) full_[std::ptrdiff_t{j} * n_ + j] = diagonal;
}

void QuasiNewton::product(const double v[], double hv[], Integer pairs) const
{
    const Integer terms = 2 * pairs;
    std::fill_n(share_, terms, 0.0);
    for (Integer j = 0; j < n_; ++j) {
        if (v[j] == 0.0) continue;
        const double *const term = row(j), v_j = v[j];
        for (Integer k = 0; k < terms; ++k) share_[k] += v_j * term[k];
    }
    for (Integer k = 1; k < terms; k += 2) share_[k] = -share_[k];
    for (Integer j = 0; j < n_; ++j) hv[j] = diagonal_ * v[j] + dot(terms, row(j), share_);
}

void QuasiNewton::multiply(const double v[], double hv[])
{
    if (most_ > 0) return product(v, hv, pairs_);
    std::fill_n(hv, n_, 0.0);
    for (Integer j = 0; j < n_; ++j)
        if (v[j] != 0.0) axpy(n_, v[j], full_ + std::ptrdiff_t{j} * n_, hv);
}

// H s of pair k, whose y is there, from the pairs before it.
void QuasiNewton::add_pair(Integer k, const double s[])
{
    product(s, work_, k);
    const double root = std::sqrt(dot(n_, s, work_));
    for (Integer j = 0; j < n_; ++j) row(j)[2 * k + 1] = work_[j] / root;
}

void QuasiNewton::forget_oldest()
{
    std::copy(s_ + n_, s_ + std::ptrdiff_t{n_} * most_, s_);
    for (Integer j = 0; j < n_; ++j) std::copy(row(j) + 2, row(j) + 2 * most_, row(j));
    --pairs_;
}

bool QuasiNewton::update(const double s[], double y[])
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
    if (pairs_ == most_) forget_oldest();
    std::copy_n(s, n_, remembered(pairs_));
    for (Integer j = 0; j < n_; ++j) row(j)[2 * pairs_] = y[j] / std::sqrt(curvature);
    ++pairs_;
    diagonal_ = std::min(std::max(std::sqrt(dot(n_, y, y) / length), 1e-6), 1e6);
    for (Integer k = 0; k < pairs_; ++k) add_pair(k, remembered(k));
    return true;
}

}  // namespace xel::optim::sparse
