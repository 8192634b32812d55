/*
 * Finds all eigenvalues of a matrix and the vectors of those in a range. The matrix is scaled,
 * balanced and reduced to Hessenberg form; the eigenvalues come from a copy of that form, the
 * range marks some of them, and inverse iteration on the form itself gives their vectors. These
 * are taken back through the reflectors and the balancing, made complex if the matrix is real, and
 * normalised. If balancing has spoilt them, a saved copy of the matrix goes through it all once
 * more without balancing's scaling. One block of memory serves in turn as scratch, Hessenberg copy
 * and triangle, so the order of the steps matters.
 */
#include "linalg/dense/selected_eigenvectors.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/workspace.hpp"
#include "linalg/dense/eigenvector_check.hpp"
#include "linalg/dense/range_scale.hpp"
#include "linalg/factor/balancing.hpp"
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/spread_matrix.hpp"

namespace xel {
namespace {

void scale_eigenvalues(Integer n, double factor, const Eigenvalues& w)
{
    if (factor == 1.0) return;
    for (Integer k = 0; k < n; ++k) w.set(k, w[k] * factor);
}

template <class T>
void copy_square(Integer n, const MatrixView<const T>& from, const MatrixView<T>& to)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) std::copy_n(&from(i, 0), n, &to(i, 0));
}

template <class T>
struct Memory {
    // The Hessenberg form, then the triangle of the inverse iteration; and room for the reduction.
    std::ptrdiff_t room;
    // The members are built in the order of their declaration, and work needs room, which
    // therefore stands first.
    Workspace<T> work, tau;
    Workspace<double> balancing, vector;
    Workspace<Integer> index;
    Workspace<Boolean> select;

    // A row takes at least spread_distance + 1 elements, so that the n rows of the Hessenberg
    // copy, which lie spread_distance apart, fit in work.
    explicit Memory(Integer n)
        : room(std::max<std::ptrdiff_t>(spread_distance<T>(n) + 1, 33)),
          work(n, room),
          tau(n),
          balancing(n),
          vector(n, 3),
          index(n),
          select(n)
    {
    }
    explicit operator bool() const { return work && tau && balancing && vector && index && select; }
};

// Leaves the Hessenberg form of the balanced matrix in a.
template <class T>
bool find_eigenvalues(BalancingJob job, Integer n, const MatrixView<T>& a, const Memory<T>& memory, ActiveRange& active,
                      const Eigenvalues& w)
{
    const MatrixView<T> h{memory.work, spread_distance<T>(n)};
    active = balance(job, n, a, memory.balancing);
    // The reduction uses the same memory as h for scratch, so h can be filled only afterwards.
    reduce_to_hessenberg<T>(n, active, a, memory.tau, memory.work, n * memory.room);
    copy_square<T>(n, a, h);
    // Works on the copy, since find_vectors still needs the Hessenberg form and the reflectors in
    // a. No vectors are asked for here.
    return solve_hessenberg<T>({n, active, h, false, {nullptr, 0}, 0}, w, nullptr) == 0;
}

// Marks the eigenvalues in the range and returns their number.
Integer select(const EigenvalueRange& range, Integer n, const Eigenvalues& w, Boolean selected[])
{
    Integer m = 0;
    for (Integer k = 0; k < n; ++k) {
        const double measure = range.by_modulus ? modulus(w[k]) : w[k].re;
        // Both ends belong to the range, and a NaN is never in it. The two of a conjugate pair
        // have the same measure, so they are marked together.
        selected[k] = range.lowest <= measure && measure <= range.highest;
        m += selected[k];
    }
    return m;
}

// Brings the selected eigenvalues to the front, in their order.
void sort_selected(Integer n, const Boolean select[], const Eigenvalues& w)
{
    // Swaps each marked eigenvalue with the one at the front: of a, b, c, d with b and d marked
    // comes b, d, c, a. The marked ones keep their order, the others may not. select isn't
    // rearranged, so it no longer matches w.
    Integer front = 0;
    for (Integer k = 0; k < n; ++k) {
        if (!select[k]) continue;
        const Complex value = w[k];
        w.set(k, w[front]);
        w.set(front++, value);
    }
}

// Finds the vectors of the selected eigenvalues, which come to the front. Returns false when some are missing; their
// columns are zero.
template <class T>
bool find_vectors(BalancingJob job, Integer n, const MatrixView<T>& a, const Memory<T>& memory, ActiveRange active,
                  const Eigenvalues& w, Integer m, const MatrixView<T>& v)
{
    constexpr bool real_matrix = parts<T> == 1;
    Boolean* const selected = memory.select;
    // In a real matrix one mark stands for a pair, whose vector fills two columns, the real and
    // the imaginary part. The mark stays on the eigenvalue with positive imaginary part; m still
    // counts both.
    if (real_matrix)
        for (Integer k = 0; k < n; ++k)
            if (w[k].im < 0.0) selected[k] = FALSE;
    // The inverse iteration takes over the memory of the Hessenberg copy, which is no longer
    // needed once the eigenvalues are known.
    const Integer failed = find_eigenvectors<T>({selected, true, false, {}, {true, v.first, v.down, memory.index}}, n,
                                                a, w, memory.vector, reinterpret_cast<double*>(&memory.work[0]));
    // A positive entry of index marks a column whose iteration failed.
    if (failed > 0)
        for (Integer i = 0; i < n; ++i)
            for (Integer k = 0; k < m; ++k)
                if (memory.index[k] > 0) v(i, k) = T{};

    // The steps are undone in reverse: first the reflectors, then the balancing. An active range
    // from 1 to 5, its end excluded, has 3 reflectors, which change rows 2 to 4 of the vectors.
    const std::ptrdiff_t reflectors = active.end - active.first - 1;
    if (reflectors > 0)
        multiply_by_orthogonal_factor<T>(LeftSide, NoTranspose, reflectors, m, reflectors,
                                         a.from(active.first + 1, active.first), memory.tau + active.first,
                                         v.from(active.first + 1, 0));
    undo_balancing<T>(job, RightSide, n, active, memory.balancing, m, v);

    // Gives the second of each pair its mark again, relying on it to follow its partner directly.
    // Without this, sort_selected would leave it behind and w would no longer match the columns.
    if (real_matrix)
        for (Integer k = 1; k < n; ++k)
            if (w[k].im < 0.0) selected[k] = selected[k - 1];
    // Comes last, because the marks and the search for vectors refer to w in its first order.
    sort_selected(n, selected, w);
    return failed == 0;
}

}  // namespace

void separate_pairs(Integer n, Integer m, const Eigenvalues& w, const ComplexColumns& v)
{
    // From the last column on, since the parts may be spread over the same memory.
    for (Integer i = 0; i < n; ++i) {
        // The real vectors lie one element apart, even where the complex columns are two apart.
        const double* const row = v.re + i * v.re_down;
        for (Integer k = m - 1; k >= 0; --k) {
            if (w[k].im == 0.0) {
                v.set(i, k, {row[k], 0.0});
            } else {
                // Both parts are read before either column is written: in one complex array,
                // columns 0 and 1 of a pair cover the places that row[0] and row[1] come from. The
                // column with negative imaginary part is the later one.
                const double re = row[k - 1], im = row[k];
                v.set(i, k, {re, -im});
                v.set(i, --k, {re, im});
            }
        }
    }
}

// Three walks: find the largest modulus of each column, sum the squares relative to it, then
// multiply by a factor that sets both length and direction.
void normalise_columns(Integer n, Integer m, const ComplexColumns& v, double work[], Integer place[])
{
    // The rows are walked one after the other, as the memory lies.
    Complex* const largest = reinterpret_cast<Complex*>(work);
    // work holds m complex numbers, first the largest moduli and later the factors, and behind
    // them m sums of squares.
    double* const squares = work + 2 * std::ptrdiff_t{m};
    std::fill_n(largest, m, Complex{});
    std::fill_n(squares, m, 0.0);
    std::fill_n(place, m, 0);
    // Only a strictly larger modulus replaces the one found, so the first of equals wins.
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < m; ++k)
            if (const double size = modulus(v(i, k)); size > largest[k].re) {
                largest[k].re = size;
                place[k] = i;
            }
    // Relative to the largest element the squares can't overflow. For 3e200 and 4e200 the sum is
    // 0.5625 + 1 = 1.5625, and the length 4e200 * 1.25 = 5e200.
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < m; ++k)
            if (largest[k].re > 0.0) {
                const Complex z = v(i, k);
                const double re = z.re / largest[k].re, im = z.im / largest[k].re;
                squares[k] += re * re + im * im;
            }
    Complex* const factor = largest;
    for (Integer k = 0; k < m; ++k) {
        // Read before the factor is stored in the same place. For a column of zeros that place
        // still holds zero, which serves as its factor.
        const double size = largest[k].re;
        if (size == 0.0) continue;
        const Complex z = v(place[k], k);
        const double length = size * std::sqrt(squares[k]);
        // The conjugate of z over its modulus turns z to the positive axis. A lone 3 + 4i has size
        // and length 5, so the factor is 0.12 - 0.16i and the product 1. Dividing twice avoids the
        // product of size and length, which could overflow.
        factor[k] = {z.re / size / length, -z.im / size / length};
    }
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < m; ++k) v.set(i, k, v(i, k) * factor[k]);
    // Removes what rounding has left of the imaginary part.
    for (Integer k = 0; k < m; ++k) v.set(place[k], k, {v(place[k], k).re, 0.0});
}

template <class T>
SelectionOutcome select_eigenvectors(const EigenvalueRange& range, Integer n, const MatrixView<T>& given, Integer most,
                                     Integer* m, const Eigenvalues& w, const ComplexColumns& v)
{
    *m = 0;
    if (n == 0) return SelectionOutcome::done;
    const SpreadMatrix<T> spread(n, n, given);
    const MatrixView<T>& a = spread.view();
    const Memory<T> memory(n);
    const Workspace<T> original(n, n);
    if (!memory || !original) return SelectionOutcome::no_memory;

    // Eigenvalues that aren't found in the end are NaNs.
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    for (Integer k = 0; k < n; ++k) w.set(k, Complex{nan, nan});
    const double norm = norm_of<T>(MaxAbsValue, {a, n, n});
    // Returns before anything is scaled, with all of w still NaN.
    if (!std::isfinite(norm)) return SelectionOutcome::no_convergence;
    const double scale = safe_scale(norm);
    scale_matrix(whole_matrix, n, n, scale, a);
    // Taken after the scaling, so that it matches the eigenvalues in the later check and can be
    // worked on again as it is.
    copy_square<T>(n, a, {original, n});

    // Every return after the scaling goes through here. The reflectors below the Hessenberg part
    // don't depend on the scale and are left alone.
    const auto finish = [&](SelectionOutcome outcome) {
        scale_eigenvalues(n, 1.0 / scale, w);
        scale_matrix(upper_hessenberg, n, n, 1.0 / scale, a);
        return outcome;
    };
    // A real matrix has real vectors here, two for a pair; they begin each row of v.
    const MatrixView<T> vectors{reinterpret_cast<T*>(v.re), v.re_down / parts<T>};
    // Where undoing a scaling spoils the eigenvectors, everything is done again without scaling.
    for (BalancingJob job{true, true};; job.scales = false) {
        *m = 0;
        ActiveRange active;
        if (!find_eigenvalues(job, n, a, memory, active, w)) return finish(SelectionOutcome::no_convergence);

        *m = select({range.by_modulus, scale * range.lowest, scale * range.highest}, n, w, memory.select);
        // *m keeps the full count, which tells the caller how many columns are needed. No vector
        // has been written yet.
        if (*m > most) return finish(SelectionOutcome::too_many);

        const bool complete = find_vectors(job, n, a, memory, active, w, *m, vectors);
        // The check takes the vectors as find_vectors leaves them, before pairs are separated. It
        // is made only while balancing scales, so the second pass is the last.
        if (job.scales && !is_harmless(active, memory.balancing) &&
            !are_eigenvectors<T>(n, *m, {original, n}, vectors, w, {memory.work, n})) {
            // The first pass has overwritten a with its Hessenberg form, so the matrix must be put
            // back.
            copy_square<T>(n, {original, n}, a);
            continue;
        }
        if (parts<T> == 1) separate_pairs(n, *m, w, v);
        // m is at most n, so the 3 n elements of vector and the n of index suffice. The record of
        // failed columns in index is lost here; complete has kept what matters.
        normalise_columns(n, *m, v, memory.vector, memory.index);
        return finish(complete ? SelectionOutcome::done : SelectionOutcome::missing_vectors);
    }
}

// The template is defined only in this source, so these two element types are the ones that others
// can link to.
template SelectionOutcome select_eigenvectors(const EigenvalueRange&, Integer, const MatrixView<double>&, Integer,
                                              Integer*, const Eigenvalues&, const ComplexColumns&);
template SelectionOutcome select_eigenvectors(const EigenvalueRange&, Integer, const MatrixView<Complex>&, Integer,
                                              Integer*, const Eigenvalues&, const ComplexColumns&);

}  // namespace xel
