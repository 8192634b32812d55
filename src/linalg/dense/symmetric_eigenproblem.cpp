/*
 * Finds the eigenvalues of a symmetric or Hermitian matrix, with or without eigenvectors, by
 * reducing it to tridiagonal form and iterating on that. The arrays w and e carry the tridiagonal
 * matrix from one step to the next, and w ends up with the eigenvalues. Outcomes are returned as
 * codes, which report_eigenproblem() turns into messages.
 */
#include "linalg/dense/symmetric_eigenproblem.hpp"

#include <type_traits>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "linalg/kernels/spread_matrix.hpp"

namespace xel {

template <class T>
Integer find_symmetric_eigenvalues(Integer n, const MatrixView<T>& a, double w[])
{
    constexpr bool is_real = std::is_same_v<T, double>;
    const Integer stride = static_cast<Integer>(a.down);
    const Workspace<double> e(n);
    // Only complex matrices need two more arrays of n elements; for real ones the size is 0.
    const Workspace<T> work(is_real ? 0 : n, 2);
    if (!e || !work) return XE_ALLOC_FAIL;

    if constexpr (is_real) reduce_to_tridiagonal_form(n, a.first, stride, w, e);
    else reduce_to_tridiagonal_form<T>(n, a.first, stride, w, e, work, work + n);
    return find_eigenvalues(n, precision, w, e) ? XE_NOERROR : XE_TOO_MANY_ITERATIONS;
}

template <class T>
Integer find_symmetric_eigensystem(Integer n, const MatrixView<T>& given, double w[])
{
    constexpr bool is_real = std::is_same_v<T, double>;
    // From here on the work is done in the view, whose stride needn't be that of the given matrix.
    const SpreadMatrix<T> spread(n, n, given);
    const MatrixView<T>& v = spread.view();
    const Integer stride = static_cast<Integer>(v.down);
    const Workspace<double> e(n);
    const Workspace<T> work(is_real ? 0 : n, 2);
    if (!e || !work) return XE_ALLOC_FAIL;

    // The real reduction gets w and e a second time in place of the additional arrays.
    if constexpr (is_real) reduce_to_tridiagonal_form<T>(n, v.first, stride, w, e, w, e);
    else reduce_to_tridiagonal_form<T>(n, v.first, stride, w, e, work, work + n);
    return find_eigensystem<T>(n, precision, w, e, v) ? XE_NOERROR : XE_TOO_MANY_ITERATIONS;
}

void report_eigenproblem(const Report& report, Integer n, Integer outcome)
{
    // This message contains the limit of iterations for order n, so it can't go through conclude()
    // with the bare code.
    if (outcome == XE_TOO_MANY_ITERATIONS) report.error<XE_TOO_MANY_ITERATIONS>(most_iterations(n));
    else report.conclude(outcome);
}

template Integer find_symmetric_eigenvalues(Integer, const MatrixView<double>&, double[]);
template Integer find_symmetric_eigenvalues(Integer, const MatrixView<Complex>&, double[]);
template Integer find_symmetric_eigensystem(Integer, const MatrixView<double>&, double[]);
template Integer find_symmetric_eigensystem(Integer, const MatrixView<Complex>&, double[]);

}  // namespace xel
