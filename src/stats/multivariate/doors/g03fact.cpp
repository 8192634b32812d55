// g03fac: points whose distances are given.
#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "stats/multivariate/packed_distances.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Takes the means of rows and columns from a symmetric matrix, whose element at(i, k), k <= i, stands for two. Returns
// the mean of all.
template <class Element>
double centre_twice(std::ptrdiff_t n, double means[], Element at)
{
    double mean = 0.0;
    std::fill_n(means, n, 0.0);
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t k = 0; k <= i; ++k) {
            // Each stored element is visited once. One off the diagonal counts for its own row and
            // for the row of its mirror image.
            means[i] += at(i, k);
            if (k < i) means[k] += at(i, k);
        }
    for (std::ptrdiff_t i = 0; i < n; ++i) mean += means[i] /= n;
    mean /= n;
    // Afterwards each row sums to 0, apart from rounding. For two points at distance 1 the
    // elements 0, -0.5, 0 have means -0.25 and become 0.25, -0.25, 0.25: the products of points at
    // 0.5 and -0.5.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t k = 0; k <= i; ++k) at(i, k) = (at(i, k) - means[k]) - (means[i] - mean);
    return mean;
}

// The inner products of the points about their centroid, from their distances in units of the largest.
void find_products(std::ptrdiff_t n, const double d[], double unit, double means[], const xel::MatrixView<double>& b)
{
    // The distances come row by row below the diagonal: (1,0), (2,0), (2,1) and so on. Divided by
    // the largest they are at most 1, so their squares can't overflow. Only the lower triangle is
    // filled.
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        b(i, i) = 0.0;
        for (std::ptrdiff_t k = 0; k < i; ++k) {
            const double distance = *d++ / unit;
            b(i, k) = -0.5 * distance * distance;
        }
    }
    centre_twice(n, means, b);
}

void place_points(const xel::Report& report, Xel_EigenvalueChoice roots, Integer n, const double d[], Integer ndim,
                  double x[], Integer tdx, double eval[])
{
    if (!report.at_least("ndim", ndim, 1)) return;
    // n points span at most n - 1 dimensions. With ndim at least 1 this also gives n >= 2, so
    // there is a distance to take the largest of.
    if (n <= ndim) return report.error<XE_2_INT_ARG_LE>("n", n, "ndim", ndim, "n", "ndim");
    if (!report.spans("tdx", tdx, "ndim", ndim) || !report.one_of("roots", roots, {Xel_AllEigVals, Xel_LargeEigVals}))
        return;
    const std::ptrdiff_t pairs = pairs_of(n);
    if (const std::ptrdiff_t i = first_bad_distance(n, d); i < pairs)
        return report.error<XE_REALARR>("d", i, d[i], "d[i-1] >= 0.0, i=1,2,...,n*(n-1)/2");
    const double unit = *std::max_element(d, d + pairs);
    // If all points coincide there is no unit to divide by.
    if (unit == 0.0) return report.error<XE_NEG_OR_ZERO_ARRAY>("d", "d");

    double *products, *values;
    const xel::WorkArrays memory(xel::array(products, n, n), xel::array(values, n));
    if (!memory) return report.out_of_memory();
    const xel::MatrixView<double> vectors{products, n};
    // values is only scratch space for the means here; the eigenvalues replace them later.
    find_products(n, d, unit, values, vectors);
    double trace = 0.0;
    // The trace is the sum of the eigenvalues. It has to be taken now, because the solver puts the
    // eigenvectors in place of the matrix.
    for (Integer i = 0; i < n; ++i) trace += vectors(i, i);
    if (const Integer outcome = xel::find_symmetric_eigensystem<double>(n, vectors, values); outcome != XE_NOERROR)
        return report.error(outcome == XE_ALLOC_FAIL ? XE_ALLOC_FAIL : XE_EIGVAL);

    // One eigenvalue is always 0, which rounding may leave on either side of it.
    const double least = n * xel::precision * values[n - 1];
    // Once an eigenvalue is too small, enough stays false: its column of x and the later ones
    // become 0, and no root of a negative number is taken. The products are in units of unit
    // squared, so unit times the root of the eigenvalue brings the coordinates back to the
    // caller's scale.
    bool enough = true;
    for (Integer k = 0; k < ndim; ++k) {
        const double value = values[n - 1 - k];
        enough = enough && value > least;
        const double length = enough ? unit * std::sqrt(value) : 0.0;
        for (std::ptrdiff_t i = 0; i < n; ++i) x[i * tdx + k] = length * vectors(i, n - 1 - k);
    }
    // With Xel_AllEigVals eval needs room for n values, otherwise for ndim. They are shares of the
    // trace, the largest first, and are stored even when the points don't have enough dimensions.
    const Integer wanted = roots == Xel_AllEigVals ? n : ndim;
    for (Integer k = 0; k < wanted; ++k) eval[k] = values[n - 1 - k] / trace;
    if (enough) report.success();
    else report.error<XE_NONZERO_EIGVALS>("ndim");
}

}  // namespace

void g03fac(Xel_EigenvalueChoice roots, Integer n, const double d[], Integer ndim, double x[], Integer tdx,
            double eval[], XelError* fail)
{
    place_points(xel::Report("g03fac", fail), roots, n, d, ndim, x, tdx, eval);
}

void g03faf(const char* roots, Integer n, const double d[], Integer ndim, double x[], Integer ldx, double eval[],
            double /*work*/[], Integer /*iwk*/[], Integer* ifail)
{
    const WorkerResult outcome("g03faf");
    place_points(outcome.report(), option_of_letter(roots, "al", Xel_AllEigVals), n, d, ndim, x, ldx, eval);
    *ifail = outcome.number({{XE_REALARR, XE_NEG_OR_ZERO_ARRAY}, {XE_NONZERO_EIGVALS}, {XE_EIGVAL}});
}

// Centres a packed lower triangle in place, stored row by row: element (2, 1) is a[4]. rowmean and
// mean receive the means from before the centring.
void g03faz(Integer n, double a[], double rowmean[], double* mean)
{
    *mean =
        centre_twice(n, rowmean, [=](std::ptrdiff_t i, std::ptrdiff_t k) -> double& { return a[i * (i + 1) / 2 + k]; });
}

void g03fay(const char* roots, const double a[], Integer n, Integer ndim, double eval[], Integer* m, double /*diag*/[],
            double /*offdiag*/[], double /*tau*/[], Integer /*iblock*/[], Integer /*isplit*/[], double x[], Integer ldx,
            double /*work*/[], Integer /*iwork*/[], Integer* flag)
{
    double *matrix, *values;
    const xel::WorkArrays memory(xel::array(matrix, n, n), xel::array(values, n));
    *flag = 3;
    // flag is already 3 here and turns to 0 only after the eigenproblem is solved, so both early
    // returns report failure.
    if (!memory) return;
    const xel::MatrixView<double> vectors{matrix, n};
    // Unpacks the lower triangle: row i has i + 1 elements and starts at i * (i + 1) / 2.
    for (std::ptrdiff_t i = 0; i < n; ++i) std::copy_n(a + i * (i + 1) / 2, i + 1, &vectors(i, 0));
    if (xel::find_symmetric_eigensystem<double>(n, vectors, values) != XE_NOERROR) return;
    *flag = 0;
    *m = is_letter(roots, "a") ? n : ndim;
    // Unlike place_points, this stores the eigenvalues themselves and the eigenvectors without
    // scaling. ndim columns of x are filled, however many eigenvalues are asked for.
    for (Integer k = 0; k < *m; ++k) eval[k] = values[n - 1 - k];
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (Integer k = 0; k < ndim; ++k) x[i * ldx + k] = vectors(i, n - 1 - k);
}
