/*
 * Evaluates the maximum likelihood misfit of a factor model, with its first and second derivatives
 * and its loadings, for trial uniquenesses psi. take_data or take_matrix comes first and stores a
 * triangular root of the correlation matrix. move_to then scales this root by psi and keeps the
 * eigenvalues and vectors of the scaled correlations, and the functions for misfit, derivatives
 * and loadings read these, so they answer for the last psi moved to. The arrays belong to the
 * caller's Xel_Comm and search structure, not to the object.
 */
#include "stats/multivariate/factor_model.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/multivariate/centred_data.hpp"

namespace xel::stats {

constexpr double nowhere = 0.0;  // no point has such a uniqueness

// real_data is cut into the root, the vectors, the eigenvalues and the variances, 2n² + 2n numbers
// in all. For 3 variables they start at 0, 9, 18 and 21 and end before 24.
FactorModel::FactorModel(Integer variables, const Xel_Comm& comm)
    : n_(variables),
      factors_(*comm.int_data),
      root_{comm.real_data, n_},
      vectors_{comm.real_data + n_ * n_, n_},
      theta_(comm.real_data + 2 * n_ * n_),
      variances_(theta_ + n_),
      psi_(static_cast<Xel_FactorSearch*>(comm.user_data)->psi)
{
}

// Begins with correlations, whose diagonal is 1.
void FactorModel::begin()
{
    std::fill_n(variances_, n_, 1.0);
    // One impossible element is enough to make the comparison in move_to fail, so the next move
    // does its work.
    psi_[0] = nowhere;
}

// ---- The correlations ----

Integer FactorModel::take_data(const Observations& data, double sum_of_weights, double tolerance, double scales[])
{
    double *block, *work;
    const WorkArrays memory(array(block, data.n, n_), array(work, n_));
    if (!memory) return XE_ALLOC_FAIL;
    const MatrixView<double> centred{block, n_};
    centre(data, sum_of_weights, work, centred);
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        // The column's length over the root of the weights less 1 is the standard deviation. The
        // columns then have length 1, so their inner products are correlations. A constant column
        // has no scale and is refused.
        scales[j] = normalise(data.n, column(centred, 0, j)) / std::sqrt(sum_of_weights - 1.0);
        if (!(scales[j] > 0.0)) return XE_MAT_RANK;
    }
    // The triangular factor R satisfies RᵀR = correlations, so the correlation matrix itself is
    // never formed.
    factorise_qr<double>(data.n, n_, centred, work);
    copy_region<double>(upper_triangle, n_, n_, centred.first, n_, root_.first, n_);

    // The decomposition overwrites its input, so it gets a copy. Here it only serves the test of
    // rank, which compares the smallest singular value with the largest.
    copy_region<double>(upper_triangle, n_, n_, root_.first, n_, vectors_.first, n_);
    const BidiagonalOutcome outcome =
        triangular_svd<double>(static_cast<Integer>(n_), vectors_.first, n_, {}, {}, theta_, false, work);
    if (outcome.out_of_memory) return XE_ALLOC_FAIL;
    if (!outcome.success() || !(theta_[n_ - 1] >= tolerance * theta_[0])) return XE_MAT_RANK;
    // vectors_ and theta_ hold leftovers of the test of rank, so psi_ must be marked as matching
    // no point.
    begin();
    return XE_NOERROR;
}

Integer FactorModel::take_matrix(const Observations& matrix, double scales[])
{
    std::ptrdiff_t column = 0;
    for (std::ptrdiff_t j = 0; j < matrix.m; ++j) {
        if (!matrix.has_variable(j)) continue;
        if (!(matrix.x(j, j) > 0.0)) return XE_MAT_RANK;
        scales[column] = std::sqrt(matrix.x(j, j));
        std::ptrdiff_t row = 0;
        for (std::ptrdiff_t i = 0; i < j; ++i) {
            if (!matrix.has_variable(i)) continue;
            // Only the upper triangle of the caller's matrix is read. Variances 4 and 9 with
            // covariance 3 give 3 / 2 / 3 = 0.5. scales[row] is known already, since i < j.
            root_(row, column) = matrix.x(i, j) / scales[row] / scales[column];
            ++row;
        }
        root_(column, column) = 1.0;
        ++column;
    }
    begin();
    // Seen transposed, the upper triangle is a lower one, so the factor lands where take_data
    // leaves its R. It fails if the matrix isn't positive definite.
    return factorise_determined(static_cast<Integer>(n_), root_.transposed()) ? XE_NOERROR : XE_MAT_RANK;
}

// A variable's uniqueness is at most what the others leave of it. From a share of that a search would end in the nearest
// valley. Two steps to what the factors leave bring it nearer to the bottom, and more often into a deeper valley than
// into a higher one.
Integer FactorModel::estimate_uniquenesses(double least, double psi[])
{
    // vectors_ is scratch space for the inverse of the root, so no decomposition held there
    // survives.
    copy_region<double>(upper_triangle, n_, n_, root_.first, n_, vectors_.first, n_);
    invert_lower_triangle(static_cast<Integer>(n_), vectors_.transposed());
    const double share = 1.0 - 0.5 * static_cast<double>(factors_) / static_cast<double>(n_);
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        // The squared length of row i is the diagonal element of the inverse correlation matrix,
        // and its reciprocal is the variance that the other variables leave unexplained. Two
        // variables with correlation 0.6 leave 0.64. For 2 factors and 6 variables the share is 1
        // - 1/6, so about 0.83 of that is taken.
        const double length = norm(n_ - i, row(vectors_, i, i));
        psi[i] = std::clamp(share / length / length, least, 1.0);
    }
    for (int step = 0; step < 2; ++step) {
        if (const Integer failure = move_to(psi); failure != XE_NOERROR) return failure;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            double communality = 0.0;
            for (std::ptrdiff_t k = 0; k < factors_; ++k) communality += loading(i, k) * loading(i, k);
            psi[i] = std::clamp(1.0 - communality, least, 1.0);
        }
    }
    return XE_NOERROR;
}

double FactorModel::correlation(std::ptrdiff_t i, std::ptrdiff_t j) const
{
    // Below the diagonal the root counts as zero, so the product of two columns ends at the
    // smaller index.
    return dot(std::min(i, j) + 1, column(root_, 0, i), column(root_, 0, j));
}

// ---- The likelihood ----

Integer FactorModel::move_to(const double psi[])
{
    // Misfit, gradient and second derivatives at one point thus cost a single decomposition.
    if (std::equal(psi, psi + n_, psi_)) return XE_NOERROR;
    const Workspace<double> work(n_);
    if (!work) return XE_ALLOC_FAIL;
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        for (std::ptrdiff_t j = i; j < n_; ++j) vectors_(i, j) = root_(i, j) / std::sqrt(psi[j]);
    // The old decomposition is being overwritten. Should this one fail, a later move to the old
    // psi must not take the leftovers for a result.
    psi_[0] = nowhere;
    const BidiagonalOutcome outcome =
        triangular_svd<double>(static_cast<Integer>(n_), vectors_.first, n_, {}, {}, theta_, true, work);
    if (outcome.out_of_memory) return XE_ALLOC_FAIL;
    if (!outcome.success()) return XE_SVD_NOT_CONV;
    // The vectors come as rows. After this, vectors_(i, k) belongs to variable i and eigenvalue k,
    // as all readers expect.
    transpose(n_, vectors_);
    // Squared singular values of the scaled root are the eigenvalues of the scaled correlations.
    for (std::ptrdiff_t k = 0; k < n_; ++k) theta_[k] *= theta_[k];
    std::copy_n(psi, n_, psi_);
    return XE_NOERROR;
}

double FactorModel::misfit() const
{
    double sum = 0.0;
    // Each term is 0 for an eigenvalue of 1 and positive otherwise: 2 gives 1 - 0.693 = 0.307. The
    // eigenvalues of the factors don't count.
    for (std::ptrdiff_t q = factors_; q < n_; ++q) sum += (theta_[q] - 1.0) - std::log(theta_[q]);
    return sum;
}

void FactorModel::find_gradient(double g[]) const
{
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        double sum = 0.0;
        // An eigenvalue t changes with psi[i] at the rate -v² t / psi[i], and its term in the
        // misfit at 1 - 1/t. The product is -v² (t - 1) / psi[i].
        for (std::ptrdiff_t q = factors_; q < n_; ++q) sum += vectors_(i, q) * vectors_(i, q) * (theta_[q] - 1.0);
        g[i] = -sum / psi_[i];
    }
}

// lower receives the elements below the diagonal row by row, (1,0), (2,0), (2,1), and diagonal the
// rest.
Integer FactorModel::find_hessian(double lower[], double diagonal[]) const
{
    const std::ptrdiff_t rest = n_ - factors_;
    double *shares, *products;
    const WorkArrays memory(array(shares, factors_, rest), array(products, n_));
    if (!memory) return XE_ALLOC_FAIL;
    // The shares of the other eigenvalues in the curvature of each factor.
    for (std::ptrdiff_t l = 0; l < factors_; ++l)
        for (std::ptrdiff_t q = 0; q < rest; ++q) {
            const double other = theta_[factors_ + q], gap = theta_[l] - other;
            // If a factor's eigenvalue equals one of the others, the split between them isn't
            // defined and the quotient would divide by 0.
            if (gap == 0.0) return XE_MAT_RANK;
            shares[l * rest + q] = theta_[l] * (other - 1.0) / gap;
        }

    // diagonal holds the gradient for now. Element i is read once, just as the second derivative
    // replaces it.
    find_gradient(diagonal);
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j) {
            for (std::ptrdiff_t k = 0; k < n_; ++k) products[k] = vectors_(i, k) * vectors_(j, k);
            double common = 0.0, turned = 0.0;
            for (std::ptrdiff_t l = 0; l < factors_; ++l) {
                common += products[l];
                turned += products[l] * dot(rest, shares + l * rest, products + factors_);
            }
            // The rows of the vectors are orthonormal, so the products over the other eigenvalues
            // sum to 1 - common on the diagonal and to -common elsewhere. The sign doesn't matter,
            // as left is squared.
            const double left = i == j ? 1.0 - common : common;
            const double element = (left * left - 2.0 * turned) / (psi_[i] * psi_[j]);
            if (i == j) diagonal[i] = element - 2.0 * diagonal[i] / psi_[i];
            else *lower++ = element;
        }
    return XE_NOERROR;
}

double FactorModel::loading(std::ptrdiff_t i, std::ptrdiff_t factor) const
{
    // An eigenvalue below 1 gives a loading of 0 instead of the root of a negative number. With
    // psi 0.5, eigenvalue 3 and vector element 0.6 the loading is 0.6.
    return std::sqrt(psi_[i] * std::max(theta_[factor] - 1.0, 0.0)) * vectors_(i, factor);
}

}  // namespace xel::stats
