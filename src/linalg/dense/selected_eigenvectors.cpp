#include "linalg/dense/selected_eigenvectors.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "frame/workspace.hpp"
#include "linalg/dense/range_scale.hpp"
#include "linalg/factor/balancing.hpp"
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/packed_elements.hpp"

namespace xel {
namespace {

// Multiplies the elements on and above the diagonal numbered lowest.
template <class T>
void scale_part(std::ptrdiff_t lowest, Integer n, double factor, const MatrixView<T>& a)
{
    if (factor == 1.0) return;
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = std::max<std::ptrdiff_t>(0, i + lowest); j < n; ++j) a(i, j) = a(i, j) * factor;
}
void scale_eigenvalues(Integer n, double factor, const Eigenvalues& w)
{
    if (factor == 1.0) return;
    for (Integer k = 0; k < n; ++k) w.set(k, w[k] * factor);
}

template <class T>
double frobenius_norm(Integer n, const MatrixView<T>& a)
{
    return norm_of<T>(FrobeniusNorm, {a, n, n});
}

template <class T>
void copy_square(Integer n, const MatrixView<const T>& from, const MatrixView<T>& to)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) std::copy_n(&from(i, 0), n, &to(i, 0));
}

// Eigenvectors lose accuracy when they are scaled back, so this must pay: a matrix whose norm stays much the same is
// only permuted. copy is a second square matrix.
template <class T>
BalancingJob balance_if_useful(Integer n, const MatrixView<T>& a, const MatrixView<T>& copy, ActiveRange& active,
                               double scale[])
{
    copy_square<T>(n, a, copy);
    BalancingJob job{true, true};
    active = balance(job, n, a, scale);
    if (frobenius_norm(n, a) <= 0.1 * frobenius_norm(n, copy)) return job;
    copy_square<T>(n, copy, a);
    job.scales = false;
    active = balance(job, n, a, scale);
    return job;
}

// Brings the selected eigenvalues to the front, in their order.
void sort_selected(Integer n, const Boolean select[], const Eigenvalues& w)
{
    Integer front = 0;
    for (Integer k = 0; k < n; ++k) {
        if (!select[k]) continue;
        const Complex value = w[k];
        w.set(k, w[front]);
        w.set(front++, value);
    }
}

}  // namespace

void separate_pairs(Integer n, Integer m, const Eigenvalues& w, const ComplexColumns& v)
{
    // From the last column on, since the parts may be spread over the same memory.
    for (Integer i = 0; i < n; ++i) {
        const double* const row = v.re + i * v.re_down;
        for (Integer k = m - 1; k >= 0; --k) {
            if (w[k].im == 0.0) {
                v.set(i, k, {row[k], 0.0});
            } else {
                const double re = row[k - 1], im = row[k];
                v.set(i, k, {re, -im});
                v.set(i, --k, {re, im});
            }
        }
    }
}

void normalise_columns(Integer n, Integer m, const ComplexColumns& v, double work[], Integer place[])
{
    // The rows are walked one after the other, as the memory lies.
    Complex* const largest = reinterpret_cast<Complex*>(work);
    double* const squares = work + 2 * std::ptrdiff_t{m};
    std::fill_n(largest, m, Complex{});
    std::fill_n(squares, m, 0.0);
    std::fill_n(place, m, 0);
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < m; ++k)
            if (const double size = modulus(v(i, k)); size > largest[k].re) {
                largest[k].re = size;
                place[k] = i;
            }
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < m; ++k)
            if (largest[k].re > 0.0) {
                const Complex z = v(i, k);
                const double re = z.re / largest[k].re, im = z.im / largest[k].re;
                squares[k] += re * re + im * im;
            }
    Complex* const factor = largest;
    for (Integer k = 0; k < m; ++k) {
        const double size = largest[k].re;
        if (size == 0.0) continue;
        const Complex z = v(place[k], k);
        const double length = size * std::sqrt(squares[k]);
        factor[k] = {z.re / size / length, -z.im / size / length};
    }
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < m; ++k) v.set(i, k, v(i, k) * factor[k]);
    for (Integer k = 0; k < m; ++k) v.set(place[k], k, {v(place[k], k).re, 0.0});
}

template <class T>
SelectionOutcome select_eigenvectors(const EigenvalueRange& range, Integer n, const MatrixView<T>& a, Integer most,
                                     Integer* m, const Eigenvalues& w, const ComplexColumns& v)
{
    *m = 0;
    if (n == 0) return SelectionOutcome::done;
    constexpr bool real_matrix = parts<T> == 1;
    // A copy of the matrix, then of its Hessenberg form, then the triangle of the inverse iteration; and room for the
    // reduction.
    const std::ptrdiff_t room = std::max<std::ptrdiff_t>(n + 1, 33);
    const Workspace<T> work(n, room), tau(n);
    const Workspace<double> balancing(n), vector(n, 3);
    const Workspace<Integer> index(n);
    const Workspace<Boolean> select(n);
    if (!work || !tau || !balancing || !vector || !index || !select) return SelectionOutcome::no_memory;

    // What isn't found in the end is no number.
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    for (Integer k = 0; k < n; ++k) w.set(k, Complex{nan, nan});
    const double norm = norm_of<T>(MaxAbsValue, {a, n, n});
    if (!std::isfinite(norm)) return SelectionOutcome::no_convergence;
    const double scale = safe_scale(norm);
    scale_part(-n, n, scale, a);

    const MatrixView<T> h{work, n};
    ActiveRange active;
    const BalancingJob job = balance_if_useful(n, a, h, active, balancing);
    reduce_to_hessenberg<T>(n, active, a, tau, work, n * room);
    copy_square<T>(n, a, h);
    const bool converged = solve_hessenberg<T>({n, active, h, false, {nullptr, 0}, 0}, w, nullptr) == 0;

    const auto finish = [&](SelectionOutcome outcome) {
        scale_eigenvalues(n, 1.0 / scale, w);
        scale_part(-1, n, 1.0 / scale, a);
        return outcome;
    };
    if (!converged) return finish(SelectionOutcome::no_convergence);

    for (Integer k = 0; k < n; ++k) {
        const double measure = range.by_modulus ? modulus(w[k]) : w[k].re;
        select[k] = scale * range.lowest <= measure && measure <= scale * range.highest;
        *m += select[k];
    }
    if (*m > most) return finish(SelectionOutcome::too_many);

    // A real matrix has real vectors here, two for a pair; they begin each row of v.
    const MatrixView<T> vectors{reinterpret_cast<T*>(v.re), v.re_down / parts<T>};
    if (real_matrix)
        for (Integer k = 0; k < n; ++k)
            if (w[k].im < 0.0) select[k] = FALSE;
    const Integer failed = find_eigenvectors<T>({select, true, false, {}, {true, vectors.first, vectors.down, index}},
                                                n, a, w, vector, reinterpret_cast<double*>(static_cast<T*>(work)));
    if (failed > 0)
        for (Integer i = 0; i < n; ++i)
            for (Integer k = 0; k < *m; ++k)
                if (index[k] > 0) vectors(i, k) = T{};

    const std::ptrdiff_t reflectors = active.end - active.first - 1;
    if (reflectors > 0)
        multiply_by_orthogonal_factor<T>(LeftSide, NoTranspose, reflectors, *m, reflectors,
                                         a.from(active.first + 1, active.first), tau + active.first,
                                         vectors.from(active.first + 1, 0));
    undo_balancing<T>(job, RightSide, n, active, balancing, *m, vectors);

    if (real_matrix)
        for (Integer k = 1; k < n; ++k)
            if (w[k].im < 0.0) select[k] = select[k - 1];
    sort_selected(n, select, w);
    if (real_matrix) separate_pairs(n, *m, w, v);
    normalise_columns(n, *m, v, vector, index);
    return finish(failed > 0 ? SelectionOutcome::missing_vectors : SelectionOutcome::done);
}

template SelectionOutcome select_eigenvectors(const EigenvalueRange&, Integer, const MatrixView<double>&, Integer,
                                              Integer*, const Eigenvalues&, const ComplexColumns&);
template SelectionOutcome select_eigenvectors(const EigenvalueRange&, Integer, const MatrixView<Complex>&, Integer,
                                              Integer*, const Eigenvalues&, const ComplexColumns&);

}  // namespace xel
