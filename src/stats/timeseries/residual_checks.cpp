/*
 * Tests whether the residuals of a fitted seasonal model still look like independent values.
 * check_residuals finds their autocorrelations, sums their squares into a chi-square statistic and
 * then has autocorrelation_covariances work out how far they may spread. For that, put_derivatives
 * writes one column for each coefficient, and the space of these columns is taken out of a unit
 * matrix. The weights in the columns die away only if the factors are invertible, which
 * unstable_factor can tell beforehand.
 */
#include "stats/timeseries/residual_checks.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/timeseries/autocorrelations.hpp"

namespace xel::stats {
namespace {

// Makes the columns orthonormal, each against those before it, twice. False if one of them depends on the others, which
// leaves rounding errors alone of it.
bool orthonormalise(std::ptrdiff_t lags, std::ptrdiff_t count, double columns[])
{
    constexpr double dependent = 1e-10;
    const auto norm = [&](const double* column) {
        return std::sqrt(dot(lags, Strided<const double>(column), Strided<const double>(column)));
    };
    for (std::ptrdiff_t j = 0; j < count; ++j) {
        double* const column = columns + j * lags;
        const double whole = norm(column);
        // The second pass removes what rounding in the first left of the other columns, which
        // matters when little of the column remains.
        for (int pass = 0; pass < 2; ++pass)
            for (std::ptrdiff_t i = 0; i < j; ++i) {
                const double* const other = columns + i * lags;
                const double share = dot(lags, Strided<const double>(other), Strided<const double>(column));
                for (std::ptrdiff_t k = 0; k < lags; ++k) column[k] -= share * other[k];
            }
        const double rest = norm(column);
        // Written so that a column of zeros and NaN count as dependent too, before anything is
        // divided by rest.
        if (!(rest > dependent * whole)) return false;
        for (std::ptrdiff_t k = 0; k < lags; ++k) column[k] /= rest;
    }
    return true;
}

}  // namespace

double* put_derivatives(const LagOperator& factor, std::ptrdiff_t lags, double weights[], double* column)
{
    // Divides 1 by the factor. One coefficient 0.5 with step 1 gives the weights 0.5, 0.25, 0.125
    // and below the column 1, 0.5, 0.25.
    for (std::ptrdiff_t k = 1; k <= lags; ++k) {
        weights[k - 1] = 0.0;
        for (std::ptrdiff_t i = 1; i <= factor.order && i * factor.step <= k; ++i) {
            const std::ptrdiff_t rest = k - i * factor.step;
            weights[k - 1] += factor.coefficients[i - 1] * (rest == 0 ? 1.0 : weights[rest - 1]);
        }
    }
    for (std::ptrdiff_t i = 1; i <= factor.order; ++i, column += lags) {
        const std::ptrdiff_t lag = i * factor.step;
        std::fill_n(column, lags, 0.0);
        // A coefficient that acts only beyond the last lag keeps a column of zeros, which
        // orthonormalise refuses as dependent.
        if (lag > lags) continue;
        column[lag - 1] = 1.0;
        std::copy_n(weights, lags - lag, column + lag);
    }
    return column;
}

bool LagOperator::is_invertible(double work[]) const
{
    std::copy_n(coefficients, order, work);
    // The last coefficient of each order is a partial autocorrelation, and lower_order goes on to
    // the order below. The negated comparison refuses NaN too.
    for (Integer k = order; k-- > 0;) {
        if (!(std::fabs(work[k]) < 1.0)) return false;
        lower_order(k, work[k], work);
    }
    return true;
}

// The factors point into the caller's array, which has to outlive the model.
SeasonalModel::SeasonalModel(const Xel_ArimaOrders& orders, const double coefficients[])
    : factors{{coefficients, orders.p, 1},
              {coefficients + orders.p, orders.q, 1},
              {coefficients + orders.p + orders.q, orders.bigp, orders.s},
              {coefficients + orders.p + orders.q + orders.bigp, orders.bigq, orders.s}}
{
}

int SeasonalModel::unstable_factor(double work[]) const
{
    for (int i = 0; i < 4; ++i)
        if (!factors[i].is_invertible(work)) return i;
    return -1;
}

// The covariance matrix of the residuals' autocorrelations: that of independent values without its part in the space of
// the derivatives.
bool autocorrelation_covariances(const SeasonalModel& model, Integer n, Integer lags,
                                 const MatrixView<double>& covariances, double weights[], double columns[])
{
    double* next = columns;
    for (const LagOperator& factor : model.factors) next = put_derivatives(factor, lags, weights, next);
    const std::ptrdiff_t count = (next - columns) / lags;
    if (!orthonormalise(lags, count, columns)) return false;
    for (std::ptrdiff_t i = 0; i < lags; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j) {
            double share = 0.0;
            // With two lags and the single column (1, 0.5) the first share is 1 / 1.25 = 0.8, so
            // the variances are 0.2 / n and 0.8 / n.
            for (std::ptrdiff_t a = 0; a < count; ++a) share += columns[a * lags + i] * columns[a * lags + j];
            covariances(i, j) = covariances(j, i) = ((i == j ? 1.0 : 0.0) - share) / n;
        }
    return true;
}

// Constant residuals return early with chi 0 and siglev 1. lags has to be below n, because the
// statistic divides by n - k.
Integer check_residuals(const SeasonalModel& model, Integer n, const double v[], Integer lags, const ResidualCheck& to,
                        double work[])
{
    *to.chi = 0.0;
    *to.df = lags;
    for (const LagOperator& factor : model.factors) *to.df -= factor.order;
    *to.siglev = 1.0;
    const SeriesMoments moments = moments_of_series(n, v);
    if (is_constant(n, moments)) {
        std::fill_n(to.r, lags, 0.0);
        return XE_G13AS_ZERO_VAR;
    }
    autocorrelations(n, v, moments, lags, to.r);
    // Ljung and Box, Biometrika 65, 1978.
    for (Integer k = 1; k <= lags; ++k)
        *to.chi += static_cast<double>(n) * (n + 2.0) * (to.r[k - 1] * to.r[k - 1] / (n - k));
    *to.siglev = chi_square_tails(*to.chi, *to.df).upper;

    const MatrixView<double>& errors = to.errors;
    // Rewrites the whole matrix, since the diagonal may hold some roots already when a fault is
    // found. chi and siglev keep their values.
    const auto of_independent_values = [&](Integer fault) {
        for (std::ptrdiff_t i = 0; i < lags; ++i)
            for (std::ptrdiff_t j = 0; j < lags; ++j)
                errors(i, j) = i == j ? 1.0 / std::sqrt(static_cast<double>(n)) : 0.0;
        return fault;
    };
    if (!autocorrelation_covariances(model, n, lags, errors, work, work + lags))
        return of_independent_values(XE_G13AS_FACT);
    for (std::ptrdiff_t i = 0; i < lags; ++i) {
        // Times n the variance is 1 less a share, so it compares with the rounding errors of 1
        // whatever n is.
        if (!(errors(i, i) * n > 8.0 * precision)) return of_independent_values(XE_G13AS_DIAG);
        errors(i, i) = std::sqrt(errors(i, i));
    }
    // Beside errors that are nearly 0, rounding could lead beyond 1.
    for (std::ptrdiff_t i = 0; i < lags; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j)
            errors(i, j) = errors(j, i) = std::clamp(errors(i, j) / (errors(i, i) * errors(j, j)), -1.0, 1.0);
    return XE_NOERROR;
}

}  // namespace xel::stats
