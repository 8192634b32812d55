/*
 * Does the parts of a one-call solve that don't depend on the method or the preconditioner. Before
 * the iteration it finds the norm of the matrix and, for a preconditioner made of the matrix
 * itself, the places and reciprocals of the diagonal elements. Afterwards it turns the ending into
 * an error code and hands out the figures. Rows and columns are counted from 1 in the lists, from
 * 0 in the arrays.
 */
#include "linalg/sparse/driver.hpp"

#include <algorithm>
#include <cmath>

namespace xel::sparse {

double find_norm(const Entries& matrix, Kind kind, double sums[])
{
    const auto [n, nnz, a, row, column] = matrix;
    std::fill(sums, sums + n, 0.0);
    for (Integer k = 0; k < nnz; ++k) {
        sums[row[k] - 1] += std::fabs(a[k]);
        // A symmetric list holds one triangle, so an element off the diagonal counts in its
        // mirrored row too. Diagonal elements count once.
        if (kind == Kind::symmetric && row[k] != column[k]) sums[column[k] - 1] += std::fabs(a[k]);
    }
    return largest_magnitude(n, sums);
}

bool invert_diagonal(const Entries& matrix, Integer diagonal[], double reciprocals[])
{
    Integer found = 0;
    for (Integer k = 0; k < matrix.nnz; ++k) {
        if (matrix.row[k] != matrix.column[k] || matrix.a[k] == 0.0) continue;
        diagonal[matrix.row[k] - 1] = k + 1;
        reciprocals[matrix.row[k] - 1] = 1.0 / matrix.a[k];
        // The count is right only if no element is listed twice. For n = 3, a missing or zero
        // third diagonal element leaves found at 2, and the result is false.
        ++found;
    }
    return found == matrix.n;
}

namespace {

Integer code_of(Ending ending, bool symmetric)
{
    if (ending == Ending::converged) return XE_NOERROR;
    if (ending == Ending::limit_of_accuracy) return XE_ACC_LIMIT;
    if (ending == Ending::not_converged) return XE_NOT_REQ_ACC;
    if (symmetric && ending == Ending::preconditioner_not_definite) return XE_PRECOND_NOT_POS_DEF;
    if (symmetric && ending == Ending::matrix_not_definite) return XE_COEFF_NOT_POS_DEF;
    // For a general matrix the two endings about definiteness land here too.
    return XE_INTERNAL_ERROR;
}

}  // namespace

void report_ending(const System& system, Ending ending)
{
    if (ending == Ending::converged || ending == Ending::limit_of_accuracy || ending == Ending::not_converged) {
        const Figures figures = SavedSettings(*system.comm).figures();
        *system.itn = figures.itn;
        *system.rnorm = figures.stplhs;
    }
    system.report.conclude(code_of(ending, system.kind == Kind::symmetric));
}

}  // namespace xel::sparse
