/*
 * Finds the eigenvalues, and on request the eigenvectors, of real matrices that are general or
 * already Hessenberg. A general matrix is balanced, scaled and reduced by elimination before the
 * QR algorithm runs. For eigenvectors the elimination factor is formed in V, the iteration works
 * on it too, and the vectors of the triangular result are multiplied into it. The array sweeps has
 * two uses: it carries the partners of the elimination until the iteration starts, and the sweep
 * counts from then on.
 */
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/machine.hpp"
#include "linalg/dense/eigenvector_check.hpp"
#include "linalg/dense/elementary_reduction.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/schur_eigenvectors.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/spread_matrix.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Powers of two change no digits.
constexpr BalancingJob balancing_job{true, true, true, 2.0};

bool mark_as_missing(std::ptrdiff_t n, const Eigenvalues& w, Integer sweeps[])
{
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    for (std::ptrdiff_t k = 0; k < n; ++k) w.set(k, Complex{nan, nan});
    std::fill_n(sweeps, n, 0);
    return false;
}

// Runs the QR algorithm. With an empty v only the eigenvalues are found.
bool iterate(std::ptrdiff_t n, ActiveRange active, double accuracy, const MatrixView<double>& h,
             const MatrixView<double>& v, const Eigenvalues& w, Integer sweeps[])
{
    // Eigenvalues that the iteration doesn't reach stay NaNs. This also wipes the partners that
    // reduce left in sweeps.
    mark_as_missing(n, w, sweeps);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        // Outside of the active range the diagonal already holds the eigenvalues. With n = 5 and a
        // range from 1 up to but not including 4, columns 0 and 3 are cleared beneath the
        // diagonal, columns 1 and 2 beneath the subdiagonal.
        const bool isolated = j < active.first || j >= active.end, last = j + 1 == active.end;
        if (isolated) w.set(j, h(j, j));
        for (std::ptrdiff_t i = j + (isolated || last ? 1 : 2); i < n; ++i) h(i, j) = 0.0;
    }
    const bool wants_vectors = v.first != nullptr;
    return iterate_qr<double>({n, active, h, wants_vectors, v, wants_vectors ? n : 0, accuracy, sweeps}, w) == 0;
}

// V := V X for an upper triangular X in the same storage order.
void multiply_by_triangle(std::ptrdiff_t n, const MatrixView<double>& x, const MatrixView<double>& v)
{
    const Integer order = static_cast<Integer>(n);
    // Where the elements of a row are adjacent the product is formed directly, otherwise as V' :=
    // X' V', in which X' is lower triangular.
    if (v.across == 1)
        triangular_matrix_product<double>(RightSide, {x, UpperTriangle, NoTranspose, NotUnitTriangular}, order, order,
                                          1.0, v);
    else
        triangular_matrix_product<double>(LeftSide, {x.transposed(), LowerTriangle, NoTranspose, NotUnitTriangular},
                                          order, order, 1.0, v.transposed());
}

double largest_element(std::ptrdiff_t n, const MatrixView<const double>& a)
{
    return norm_of<double>(MaxAbsValue, {a, n, n});
}

// Takes a balanced matrix to Hessenberg form, and returns the factor that brought it to a safe range. That comes after
// the balancing, which brings very different elements closer together, so that none is lost.
double reduce(std::ptrdiff_t n, ActiveRange active, const MatrixView<double>& a, Integer partner[])
{
    const double scale = working_scale(largest_element(n, a));
    scale_matrix(whole_matrix, n, n, scale, a);
    eliminate_to_hessenberg(n, active, a, partner);
    return scale;
}

void scale_back(std::ptrdiff_t n, double scale, const Eigenvalues& w)
{
    if (scale == 1.0) return;
    for (std::ptrdiff_t k = 0; k < n; ++k) w.set(k, w[k] * (1.0 / scale));
}

}  // namespace

bool find_hessenberg_eigenvalues(std::ptrdiff_t n, double accuracy, const MatrixView<double>& h, const Eigenvalues& w,
                                 Integer sweeps[])
{
    return iterate(n, {0, n}, accuracy, h, {nullptr, 0}, w, sweeps);
}

bool find_hessenberg_eigensystem(std::ptrdiff_t n, ActiveRange active, double accuracy, const MatrixView<double>& h,
                                 const MatrixView<double>& v, const Eigenvalues& w, Integer sweeps[], double work[])
{
    if (!iterate(n, active, accuracy, h, v, w, sweeps)) return false;
    // The rows after the active range, and all of a triangular matrix, have stayed as they were.
    const std::ptrdiff_t rounded = active.end - active.first > 1 ? active.end : 0;
    // h turns from the triangular matrix into its eigenvectors X. Those of V H V^-1 are V X, so
    // the product comes last.
    replace_by_eigenvectors(n, h, rounded, work);
    multiply_by_triangle(n, h, v);
    return true;
}

bool find_general_eigenvalues(std::ptrdiff_t n, const MatrixView<double>& given, const Eigenvalues& w, Integer sweeps[],
                              double balancing[])
{
    if (!std::isfinite(largest_element(n, given))) return mark_as_missing(n, w, sweeps);
    const SpreadMatrix<double> spread(n, n, given);
    const MatrixView<double>& a = spread.view();
    // The balancing factors aren't read again, as balancing changes no eigenvalues; so w may
    // overwrite them.
    const ActiveRange active = balance(balancing_job, n, a, balancing);
    const double scale = reduce(n, active, a, sweeps);
    const bool found = iterate(n, active, precision, a, {nullptr, 0}, w, sweeps);
    scale_back(n, scale, w);
    return found;
}

bool find_general_eigensystem(std::ptrdiff_t n, const MatrixView<const double>& a, const MatrixView<double>& h,
                              const MatrixView<double>& vectors, const Eigenvalues& w, Integer sweeps[], double work[])
{
    if (!std::isfinite(largest_element(n, a))) return mark_as_missing(n, w, sweeps);
    const SpreadMatrix<double> spread(n, n, vectors);
    const MatrixView<double>& v = spread.view();
    // The first pass scales. If that wasn't harmless and the vectors fail the check against a, the
    // work is repeated from a new copy without scaling.
    for (BalancingJob job = balancing_job;; job.scales = false) {
        copy_matrix(n, n, a, h);
        const ActiveRange active = balance(job, n, h, work);
        const bool harmless = is_harmless(active, work);
        const double scale = reduce(n, active, h, sweeps);
        // Must come before the iteration, which clears h beneath the subdiagonal and refills
        // sweeps; both are read here.
        form_elimination_factor(n, active, sweeps, h, v);
        // What follows only combines columns of V, so the balancing can be undone now, and the
        // vectors will belong to a itself.
        undo_balancing(job, RightSide, n, active, work, n, v);
        const bool found = find_hessenberg_eigensystem(n, active, precision, h, v, w, sweeps, work + n);
        // The vectors need no such step, as a common factor of the matrix leaves them alone. The
        // check below needs the eigenvalues of a.
        scale_back(n, scale, w);
        if (!found || harmless || are_eigenvectors<double>(n, n, a, v, w, h)) return found;
    }
}

}  // namespace xel
