/*
 * Finds orthogonal matrices for two purposes. rotate_loadings turns pairs of columns again and
 * again, each by the angle from best_angle, until the sum from size_of_powers settles. fit_points
 * needs no iteration of its own: it takes the rotation from the singular vectors of x'y, then a
 * scale and the distances that remain. Both work on rescaled copies to find the rotation and then
 * apply it to the unscaled values, so that the working units never reach the results.
 */
#include "stats/multivariate/rotations.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/multivariate/centred_data.hpp"

namespace xel::stats {
namespace {

// The angle by which two columns of loadings reach the largest criterion that they can have together.
double best_angle(std::ptrdiff_t n, Strided<const double> x, Strided<const double> y, double share)
{
    double a = 0.0, b = 0.0, differences = 0.0, products = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double u = x[i] * x[i] - y[i] * y[i], w = 2.0 * x[i] * y[i];
        a += u;
        b += w;
        differences += u * u - w * w;
        products += 2.0 * u * w;
    }
    // With z = x + iy, u and w are the parts of z squared, and the last two sums those of its
    // fourth power. Turning by an angle shifts the phase of the fourth power by four times as
    // much, hence the quarter. For a single row (1, 1) and share 0, atan2(0, -4) is pi and the
    // angle pi / 4, which turns the row into (sqrt(2), 0): the fourth powers grow from 2 to 4.
    return 0.25 * std::atan2(products - 2.0 * a * b * share, differences - (a * a - b * b) * share);
}

double size_of_powers(Integer variables, Integer k, const MatrixView<double>& loadings, double share)
{
    // Rotations keep the sum of all squares, so that between two steps only the fourth powers
    // change this sum. It serves to tell when the steps have settled.
    double sum = 0.0;
    for_each_element(variables, k, loadings, [&](double& element) {
        const double square = element * element;
        sum += square * square + share * square;
    });
    return sum;
}

// Loadings are judged by their fourth powers, with 1 as what is large: those of other units are brought near it.
double unit_of_loadings(Integer variables, Integer k, const MatrixView<const double>& loadings)
{
    double largest = 0.0;
    for (Integer i = 0; i < variables; ++i)
        for (Integer j = 0; j < k; ++j) largest = std::max(largest, std::fabs(loadings(i, j)));
    // Below 0x1p100 fourth powers stay under 0x1p400, well within the range. Loadings near 0.01
    // would have fourth powers near 1e-8, too small beside the 1 that the test for the end
    // compares with.
    return largest >= 0.5 && largest < 0x1p100 ? 1.0 : power_of_two_below(largest);
}

// One step of Newton's method for R'R = I, which many rotations have all but fulfilled: R (3 I - R'R) / 2.
void orthonormalise(Integer k, const MatrixView<double>& r, double* square, double* copy)
{
    copy_matrix<double>(k, k, r, {copy, k});
    general_matrix_product<double>(Transpose, NoTranspose, k, k, k, -0.5, {copy, k}, {copy, k}, 0.0, {square, k});
    // square becomes 1.5 I - R'R / 2. For k = 1 and r = 1.001 it is 0.9989995, and the product
    // 0.9999985: an error of 1e-3 shrinks to 1.5e-6. The second product overwrites r, so it reads
    // the copy.
    for (Integer j = 0; j < k; ++j) square[std::ptrdiff_t{j} * k + j] += 1.5;
    general_matrix_product<double>(NoTranspose, NoTranspose, k, k, k, 1.0, {copy, k}, {square, k}, 0.0, r);
}

void scale_points(Integer n, Integer m, const MatrixView<double>& points, double factor)
{
    for_each_element(n, m, points, [=](double& element) { element *= factor; });
}

double norm_of_points(Integer n, Integer m, const MatrixView<double>& points)
{
    ScaledSum sum;
    for (Integer i = 0; i < n; ++i) add_squares(m, row(points, i, 0), sum);
    return sum.norm();
}

}  // namespace

Integer rotate_loadings(const Orthomax& options, Integer variables, Integer k, const MatrixView<const double>& loadings,
                        const MatrixView<double>& rotated, const MatrixView<double>& rotation, Integer* steps)
{
    double *length, *square, *copy;
    const WorkArrays memory(array(length, variables), array(square, k, k), array(copy, k, k));
    if (!memory) return XE_ALLOC_FAIL;
    // An accuracy outside these bounds, or a NaN, is replaced by the machine's precision.
    const double accuracy = options.accuracy > precision && options.accuracy < 1.0 ? options.accuracy : precision;
    const double share = options.g / variables, unit = unit_of_loadings(variables, k, loadings);

    for (Integer i = 0; i < variables; ++i) {
        // Standardised rows all have length 1, so that variables with small loadings count as much
        // as the others. A row of zeros is divided by 1 instead of 0.
        length[i] = options.standardise ? norm(k, row(loadings, i, 0)) : unit;
        if (length[i] == 0.0) length[i] = 1.0;
        for (Integer j = 0; j < k; ++j) rotated(i, j) = loadings(i, j) / length[i];
    }
    for (Integer i = 0; i < k; ++i)
        for (Integer j = 0; j < k; ++j) rotation(i, j) = i == j;

    double before = 0.0;
    Integer outcome = XE_ACC_ITER;
    *steps = 0;
    // The test comes before the turning, and steps counts the pass that ends the loop too: with
    // most_steps at 30 there are up to 31 passes.
    while (*steps <= options.most_steps) {
        ++*steps;
        const double now = size_of_powers(variables, k, rotated, share);
        if (std::fabs(now - before) <= accuracy * std::max(before, 1.0)) {
            outcome = XE_NOERROR;
            break;
        }
        before = now;
        for (Integer i = 0; i < k; ++i)
            for (Integer j = i + 1; j < k; ++j) {
                const double angle = best_angle(variables, column(rotated, 0, i), column(rotated, 0, j), share);
                // Rounding errors alone would turn the columns for ever.
                if (std::fabs(angle) <= 32.0 * precision) continue;
                // Both matrices get the same turn, which keeps the working loadings equal to the
                // rescaled originals times rotation.
                const Rotation<double> turn{std::cos(angle), std::sin(angle)};
                rotate(variables, turn, column(rotated, 0, i), column(rotated, 0, j));
                rotate(k, turn, column(rotation, 0, i), column(rotation, 0, j));
            }
    }
    orthonormalise(k, rotation, square, copy);
    // Multiplying the original loadings anew brings back the row lengths and unit, and drops the
    // rounding errors gathered in the working copy.
    general_matrix_product<double>(NoTranspose, NoTranspose, variables, k, k, 1.0, loadings, rotation, 0.0, rotated);
    return outcome;
}

Integer fit_points(const Procrustes& options, Integer n, Integer m, const MatrixView<double>& x,
                   const MatrixView<double>& y, const FittedPoints& fitted)
{
    double *centroid, *product, *right, *singular, *work, *copy;
    const WorkArrays memory(array(centroid, m), array(product, m, m), array(right, m, m), array(singular, m),
                            array(work, m), array(copy, n, m));
    if (!memory) return XE_ALLOC_FAIL;
    if (options.centre)
        for (const MatrixView<double>& points : {x, y}) {
            copy_matrix<double>(n, m, points, {copy, m});
            centre({n, m, {copy, m}}, n, centroid, points);  // y's remains
        }
    if (options.normalise_both || options.match_size) {
        const double x_norm = norm_of_points(n, m, x), y_norm = norm_of_points(n, m, y);
        // Points that all coincide with the origin, or a NaN among them, leave no size to divide
        // by. To match sizes with norms of 2 for x and 6 for y, x is multiplied by 3.
        if (!(x_norm > 0.0 && y_norm > 0.0)) return XE_NORM_ZERO_PTS;
        scale_points(n, m, x, (options.match_size ? y_norm : 1.0) / x_norm);
        if (options.normalise_both) scale_points(n, m, y, 1.0 / y_norm);
    }

    // The rotation doesn't depend on the sizes, of which the products mustn't leave the range.
    const double x_scale = working_scale(norm_of_points(n, m, x)), y_scale = working_scale(norm_of_points(n, m, y));
    copy_matrix<double>(n, m, x, fitted.points);
    copy_matrix<double>(n, m, y, {copy, m});
    scale_matrix<double>(whole_matrix, n, m, x_scale, fitted.points);
    scale_matrix<double>(whole_matrix, n, m, y_scale, {copy, m});
    general_matrix_product<double>(Transpose, NoTranspose, m, m, n, 1.0, fitted.points, {copy, m}, 0.0, {product, m});
    const BidiagonalOutcome outcome =
        general_svd<double>(m, m, product, m, {}, {true}, singular, {true, right, m}, work);
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
    // product now holds the left singular vectors and right the transposed right ones. Their
    // product is the orthogonal matrix that brings x closest to y; it may include a reflection, as
    // nothing here fixes the sign of its determinant.
    general_matrix_product<double>(NoTranspose, NoTranspose, m, m, m, 1.0, {product, m}, {right, m}, 0.0,
                                   fitted.rotation);
    general_matrix_product<double>(NoTranspose, NoTranspose, n, m, m, 1.0, x, fitted.rotation, 0.0, fitted.points);
    // The best scale is the sum of the singular values of x'y over the squared size of the rotated
    // points. If that size is 2 and y is three times those points, the sum is 12 and the scale 12
    // / 4 = 3. x_scale and y_scale are still in the singular values and are divided out. Without
    // this option the caller's scale isn't written.
    if (options.scale) {
        const double size = norm_of_points(n, m, fitted.points);
        if (!(size > 0.0)) return XE_LSQ_SCAL_ZERO_PTS;
        *fitted.scale = std::accumulate(singular, singular + m, 0.0) / (size * x_scale) / (size * y_scale);
        scale_points(n, m, fitted.points, *fitted.scale);
    }
    // The centroid is found only under options.centre, which this option therefore needs. Both
    // sets move by the same amount, so the distances below don't depend on it.
    if (options.back_to_centroid)
        for (const MatrixView<double>& points : {y, fitted.points})
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < m; ++j) points(i, j) += centroid[j];

    *fitted.sum_of_squares = 0.0;
    for (Integer i = 0; i < n; ++i) {
        ScaledSum sum;
        for (Integer j = 0; j < m; ++j) sum.add(y(i, j) - fitted.points(i, j));
        fitted.distance[i] = sum.norm();
        *fitted.sum_of_squares += fitted.distance[i] * fitted.distance[i];
    }
    return XE_NOERROR;
}

}  // namespace xel::stats
