#include "optim/dense_qp/reduced_hessian.hpp"

#include <algorithm>
#include <cmath>

#include "frame/simd.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/semidefinite_factor.hpp"

namespace xel::optim {

ReducedHessian::ReducedHessian(const HessianProduct& hessian, WorkingSet& set, Integer max_order, double rank_tol,
                               const Trace& trace)
    : max_order(max_order),
      hessian_(hessian),
      set_(set),
      rank_tol_(rank_tol),
      trace_(trace),
      memory_(array(r_, max_order, max_order), array(z_, set.n), array(hz_, set.n), array(diagonal_, set.n),
              array(last_row_, max_order), array(spike_, max_order), array(below_, max_order)),
      factor_{{r_, max_order}, 0, 0, {last_row_}, spike_, below_}
{
    if (memory_) std::fill_n(diagonal_, set.n, 0.0);
}

bool ReducedHessian::multiply(const double x[], double hx[])
{
    if (!hessian_.multiply(x, hx)) return false;
    const double size = length(set_.n, x);
    if (size > 0.0) {
        size_ = std::max(size_, length(set_.n, hx) / size);
        learn_diagonal(dot(set_.n, x, hx), size * size, hx);
    }
    return true;
}

// Learns the diagonal elements of H as far as a product tells them, if H is semidefinite: (Hx)_j^2 <= H_jj x'Hx.
// square: x'x.
void ReducedHessian::learn_diagonal(double curvature, double square, const double hx[])
{
    const double most = std::fabs(curvature) + rank_tol_ * size_ * square;
    if (!(most > 0.0)) return;
    with_wide_vectors(set_.n >= 16, [&, n = std::ptrdiff_t{set_.n}, scale = 1.0 / most, diagonal = diagonal_] {
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            const double found = hx[j] * (hx[j] * scale);
            diagonal[j] = found > diagonal[j] ? found : diagonal[j];
        }
    });
}

// hz := Z'H times column j of Z.
bool ReducedHessian::multiply_column(std::ptrdiff_t j)
{
    set_.null_column(j, z_);
    const std::ptrdiff_t variable = set_.kx[j] - 1;
    if (!(set_.unitq ? hessian_.column(variable, z_, hz_) : hessian_.multiply(z_, hz_))) return false;
    const double size = length(set_.n, hz_);
    size_ = std::max(size_, size);
    // Beside an element that isn't positive there are no others, or H is indefinite.
    if (!set_.unitq) learn_diagonal(dot(set_.n, z_, hz_), 1.0, hz_);
    else diagonal_[variable] = hz_[variable] > 0.0 ? hz_[variable] : size;
    set_.enter_frame(Columns::z, hz_);
    return true;
}

// last_row follows the last row of R, whose weight differs, when rotations mix it with others.
void ReducedHessian::resize(std::ptrdiff_t order)
{
    factor_.rows = factor_.columns = order;
    std::fill_n(last_row_, order, 0.0);
    if (order > 0) last_row_[order - 1] = 1.0;
}

bool ReducedHessian::form()
{
    detach();
    const MatrixView<double>& r = factor_.r;
    const std::ptrdiff_t order = std::min(max_order, set_.nz());
    for (std::ptrdiff_t j = 0; j < order; ++j) {
        if (!multiply_column(j)) return false;
        for (std::ptrdiff_t i = 0; i <= j; ++i) r(i, j) = hz_[i];
    }
    const double threshold = rank_tol_ * size_;
    set_.nrz = static_cast<Integer>(factorise_semidefinite(
        r, order, [=](std::ptrdiff_t, std::ptrdiff_t) { return threshold; },
        [&](std::ptrdiff_t k, std::ptrdiff_t l) { set_.exchange_null_columns(k, l); }));
    if (trace_.has(1) && set_.nrz < set_.nz()) trace_last_pivot(order);
    be_definite();
    resize(set_.nrz);
    set_.hessian = &factor_;
    return true;
}

// The one that ended the factorisation, or where there was no room for more, the last one taken.
void ReducedHessian::trace_last_pivot(std::ptrdiff_t order) const
{
    const Strided<const double> diagonal = factor_.diagonal();
    const std::ptrdiff_t rank = set_.nrz;
    const double pivot = rank < order ? diagonal[rank + index_of_largest(order - rank, diagonal + rank)]
                                      : diagonal[order - 1] * diagonal[order - 1];
    trace_.line(1, "\ne04nfx:\n  Indefinite reduced Hessian.\n   nrz = %1ld  nz = %1ld\n", set_.nrz, set_.nz());
    trace_.line(1, "   dmax = %9.2e dmin = %9.2e\n", pivot, rank_tol_ * size_);
}

bool ReducedHessian::take_column()
{
    resize(set_.nrz);
    return renew_last_column();
}

void ReducedHessian::prepare_for_loss()
{
    if (definite_) return;
    const std::ptrdiff_t last = factor_.columns - 1;
    const Strided<const double> above{&factor_.r(0, last), factor_.r.down};
    const double own = dot(last, above, above) + std::fabs(curvature_), square = own > 0.0 ? own : size_;
    if (!(square > 0.0)) return;
    factor_.r(last, last) = std::sqrt(square);
    curvature_ /= square;
}

bool ReducedHessian::lose_column()
{
    const std::ptrdiff_t order = set_.nrz;
    const double part = order > 0 ? last_row_[order - 1] : 0.0;
    resize(order);
    if (order == 0) be_definite();
    if (definite_) return true;
    if (doubtful_) return renew_last_column();
    curvature_ = 1.0 + (curvature_ - 1.0) * part * part;
    return judge_last_column();
}

bool ReducedHessian::renew_last_column()
{
    const MatrixView<double>& r = factor_.r;
    const std::ptrdiff_t last = factor_.columns - 1;
    if (!multiply_column(last)) return false;
    const double along = std::fabs(hz_[last]);
    if (last > 0) triangular_solve<double>(Transpose, NotUnitTriangular, factor_.leading_triangle(last), hz_);
    for (std::ptrdiff_t i = 0; i < last; ++i) r(i, last) = hz_[i];
    r(last, last) = along > 0.0 ? std::sqrt(along) : 1.0;
    curvature_ = (hz_[last] - dot(last, hz_, hz_)) / (r(last, last) * r(last, last));
    return judge_last_column();
}

// The size of the terms that make up the curvature along the direction (-others, 1): its rounding errors are
// proportional to that. H's size allows for most, but where variables come in very different units, this would hide the
// curvature of some.
double ReducedHessian::terms_of_curvature(const double others[], double most)
{
    const std::ptrdiff_t last = factor_.columns - 1;
    const Strided<const double> taken_away{&factor_.r(0, last), factor_.r.down};
    std::fill_n(z_, set_.n, 0.0);
    copy_scaled(last, -1.0, others, z_);
    z_[last] = 1.0;
    set_.leave_frame(Columns::z, z_);
    double terms = dot(last, taken_away, taken_away);
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) terms += diagonal(j) * z_[j] * z_[j];
    // The direction has rounding errors as well, and H's size acts on these.
    return std::min(most, terms + rank_tol_ * most);
}

// R leads to a direction with the curvature square, whose last coordinate is 1.
bool ReducedHessian::judge_last_column()
{
    const std::ptrdiff_t last = factor_.columns - 1;
    double& diagonal = factor_.r(last, last);
    double square = curvature_ * diagonal * diagonal;
    double* const others = spike_;
    copy(last, {&factor_.r(0, last), factor_.r.down}, others);
    if (last > 0) triangular_solve<double>(NoTranspose, NotUnitTriangular, factor_.leading_triangle(last), others);
    const double most = size_ * (1.0 + dot(last, others, others));
    // The terms needn't be looked at where even the most that they can be makes no difference.
    const double threshold = rank_tol_ * (square > rank_tol_ * most ? most : terms_of_curvature(others, most));
    // R passes on rounding errors, which may be more than those of the terms. H itself has none of them.
    if (square < -threshold && square >= -rank_tol_ * most) {
        if (!hessian_.multiply(z_, hz_)) return false;
        square = dot(set_.n, z_, hz_);
    }
    if (square > threshold) {
        diagonal = std::sqrt(square);
        be_definite();
    } else {
        diagonal = 1.0;
        curvature_ = square;
        definite_ = false;
        singular_ = square >= -threshold;
        doubtful_ = is_doubtful(square);
    }
    trace_.line(1, "\ne04nfy:\n   nrz = %1ld  rdsmin = %14.4e drznew = %14.4e\n", last + 1, threshold, square);
    trace_.line(1, "   *hsize = %14.4e rzz = %14.4e\n", size_, curvature_);
    trace_.line(1, "   *posdef = %s  *singlr = %s  *renewr = %s\n", word_for(definite_), word_for(singular_),
                word_for(doubtful_));
    return true;
}

// Along a direction of length 1 the curvature is H's size at most. Only a long one has more, where R is
// ill-conditioned.
bool ReducedHessian::is_doubtful(double square) const
{
    constexpr double hardly_possible = 10.0;  // times H's size
    return square < -hardly_possible * size_;
}

void ReducedHessian::be_definite()
{
    curvature_ = 1.0;
    definite_ = true;
    singular_ = doubtful_ = false;
}

void ReducedHessian::find_step(const double gradient[], bool lone_gradient, double p[]) const
{
    const std::ptrdiff_t order = factor_.columns;
    const Triangle<const double> r = factor_.leading_triangle(order);
    if (!is_definite() || lone_gradient) {
        std::fill_n(p, order, 0.0);
        const double last = gradient[order - 1];
        p[order - 1] = is_definite() ? -last / *r.diagonal(order - 1) : last <= 0.0 ? 1.0 : -1.0;
    } else {
        copy_scaled(order, -1.0, gradient, p);
        triangular_solve<double>(Transpose, NotUnitTriangular, r, p);
    }
    triangular_solve<double>(NoTranspose, NotUnitTriangular, r, p);
}

}  // namespace xel::optim
