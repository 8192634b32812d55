/*
 * Handles linear models whose data leave some directions of the parameters undetermined. Both
 * functions take the rows of vectors from the rank on as these free directions, and measure with
 * part_along() how far a constraint or a function reaches into them. apply_constraints() solves
 * for the step along the free directions that meets the constraints, then carries the estimates
 * and their covariances over. estimate_function() needs no constraints, but gives an estimate only
 * where the free directions have no noticeable influence.
 */
#include "stats/regression/estimable_functions.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/guarded_arithmetic.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/design.hpp"

namespace xel::stats {
namespace {

using View = MatrixView<double>;
using ConstView = MatrixView<const double>;

void multiply_matrices(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, double alpha,
                       const ConstView& a, const ConstView& b, double beta, const View& c)
{
    general_matrix_product<double>(transa, transb, m, n, k, alpha, a, b, beta, c);
}

// What a function f says about a free direction. Its terms are compared with each other, since a variable with large
// values has small elements in any direction: what is left is 0 if it is no more than their rounding errors.
double part_along(std::ptrdiff_t n, Strided<const double> direction, Strided<const double> f)
{
    // This is relative to the sum of the absolute terms: 1e6 and -999999.999 leave 0.001, which is
    // below 1e-8 * 2e6 = 0.02 and so counts as 0.
    constexpr double rounding = 1e-8;
    double sum = 0.0, size = 0.0;
    walk(n, direction, f, [&](double element, double factor) {
        sum += element * factor;
        size += std::fabs(element * factor);
    });
    return std::fabs(sum) < rounding * size ? 0.0 : sum;  // an infinity stays
}

}  // namespace

Integer apply_constraints(Integer parameters, Integer constraints, const MatrixView<const double>& vectors,
                          const MatrixView<const double>& c, double b[], double variance, double se[], double cov[])
{
    const Integer p = parameters, k = constraints, rank = p - k;
    const ConstView free = vectors.from(rank, 0);  // the directions that the data don't determine
    double *system_at, *right_at, *covered_at, *root_at, *scalars, *work, *units;
    const WorkArrays memory(array(system_at, k, k), array(right_at, k, std::ptrdiff_t{p} + 1),
                            array(covered_at, k, rank), array(root_at, p, rank), array(scalars, k), array(work, k),
                            array(units, k));
    if (!memory) return XE_ALLOC_FAIL;
    const View system{system_at, k}, right{right_at, std::ptrdiff_t{p} + 1}, covered{covered_at, rank},
        root{root_at, rank};
    // Column 0 of right is the right-hand side for b, and the other p columns are the scaled
    // constraints themselves. One solve thus yields both the step x and the matrix that maps any b
    // to its step, which the covariances need.
    const View solution = right.from(0, 1);

    // The constraints c' (b - free' x) = 0. Each constraint has the length 1 in x, whose elements then get units of
    // their own: so the condition of the system doesn't depend on the variables' units.
    for (Integer i = 0; i < k; ++i) {
        for (Integer j = 0; j < k; ++j) system(i, j) = part_along(p, row(free, j, 0), column(c, 0, i));
        const double length = norm(k, row(system, i, 0));
        // A length of 0 means that the constraint touches no free direction, so it can't settle
        // one. The negated comparison rejects a NaN as well.
        if (!(length > 0.0)) return XE_MAT_NOT_FULL_RANK;
        divide(k, length, row(system, i, 0));
        for (Integer j = 0; j < p; ++j) solution(i, j) = c(j, i) / length;
        right(i, 0) = dot(p, row(solution, i, 0), b);
    }
    for (Integer j = 0; j < k; ++j) {
        units[j] = norm(k, column(system, 0, j));
        if (!(units[j] > 0.0)) return XE_MAT_NOT_FULL_RANK;
        divide(k, units[j], column(system, 0, j));
    }
    factorise_by_reflections<double>(k, k, system, scalars);
    // Rows and columns have the length 1 by now, so a large inverse means constraints that nearly
    // depend on each other in the free directions. This is the last check of rank, and b, se and
    // cov are still untouched.
    if (!(norm_of_inverse(k, system, work) * std::sqrt(precision) < 1.0)) return XE_MAT_NOT_FULL_RANK;
    if (!multiply_by_reflections<double>(Transpose, {k, k, system, scalars}, p + 1, right)) return XE_ALLOC_FAIL;
    triangular_matrix_solve<double>(LeftSide, {system, UpperTriangle, NoTranspose, NotUnitTriangular}, k, p + 1, 1.0,
                                    right);
    // The columns of the system were divided by their units, so the solution is in scaled unknowns
    // until its rows are divided too.
    for (Integer j = 0; j < k; ++j) divide(p + 1, units[j], row(right, j, 0));
    // With the free direction (0.6, 0.8), b = (4, -3) and the constraint that the first parameter
    // is 0, x is 4 / 0.6 = 6.67, and b becomes (0, -8.33).
    for (Integer i = 0; i < k; ++i) axpy(p, -right(i, 0), row(free, i, 0), b);

    // The covariances are root root' with root = (I - free' solution) vectors'.
    multiply_matrices(NoTranspose, Transpose, k, rank, p, 1.0, solution, vectors, 0.0, covered);
    copy_matrix<double>(p, rank, vectors.transposed(), root);
    multiply_matrices(Transpose, NoTranspose, p, rank, k, -1.0, free, covered, 1.0, root);
    // The lower triangle is packed by rows: element (2, 1) goes to 2 * 3 / 2 + 1 = 4.
    for (std::ptrdiff_t i = 0; i < p; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j) cov[i * (i + 1) / 2 + j] = dot(rank, &root(i, 0), &root(j, 0));
    std::fill_n(se, p, 1.0);
    scale_covariances(p, variance, 1.0, cov, se);
    return XE_NOERROR;
}

Integer estimate_function(Integer parameters, Integer rank, const double b[], const double cov[],
                          const MatrixView<const double>& vectors, const double f[], double tol,
                          const FunctionEstimate& to)
{
    // The parts along the free directions would need less room, but the product of cov and f later
    // reuses this array and has an element for each parameter.
    const Workspace<double> work(parameters);
    if (!work) return XE_ALLOC_FAIL;
    for (Integer k = rank; k < parameters; ++k) work[k - rank] = part_along(parameters, row(vectors, k, 0), f);
    const double unknown = norm(parameters - rank, work.data());
    *to.estimable = rank == parameters || unknown == 0.0 || unknown < tol;
    // An infinite or NaN part says nothing about estimability, so the results become NaN then, to
    // differ from the zeros of a function that is merely not estimable.
    if (!*to.estimable) {
        *to.value = *to.error = *to.t = is_finite(unknown) ? 0.0 : NAN;
        return XE_NOERROR;
    }
    *to.value = dot(parameters, f, b);
    symmetric_product<double>(packed_triangle(LowerTriangle, parameters, cov), 1.0, f, 0.0, work.data());
    *to.error = dot(parameters, f, work.data());
    if (!(*to.error > 0.0)) return XE_STDES_ZERO;
    *to.error = std::sqrt(*to.error);
    *to.t = *to.value / *to.error;
    return XE_NOERROR;
}

}  // namespace xel::stats
