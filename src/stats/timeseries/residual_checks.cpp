#include "stats/timeseries/residual_checks.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/timeseries/autocorrelations.hpp"

namespace xel::stats {
namespace {

// A column of the derivatives of the residuals for each coefficient: the weights of the inverse factor, later by the
// lag. Their signs don't matter here.
double* put_derivatives(const LagOperator& factor, std::ptrdiff_t lags, double weights[], double* column)
{
    for (std::ptrdiff_t k = 0; k < lags; ++k) {
        weights[k] = k == 0 ? 1.0 : 0.0;
        for (std::ptrdiff_t i = 1; i <= factor.order && i * factor.step <= k; ++i)
            weights[k] += factor.coefficients[i - 1] * weights[k - i * factor.step];
    }
    for (std::ptrdiff_t i = 1; i <= factor.order; ++i, column += lags) {
        const std::ptrdiff_t before = std::min(lags, i * factor.step - 1);
        std::fill_n(column, before, 0.0);
        std::copy_n(weights, lags - before, column + before);
    }
    return column;
}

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
        for (int pass = 0; pass < 2; ++pass)
            for (std::ptrdiff_t i = 0; i < j; ++i) {
                const double* const other = columns + i * lags;
                const double share = dot(lags, Strided<const double>(other), Strided<const double>(column));
                for (std::ptrdiff_t k = 0; k < lags; ++k) column[k] -= share * other[k];
            }
        const double rest = norm(column);
        if (!(rest > dependent * whole)) return false;
        for (std::ptrdiff_t k = 0; k < lags; ++k) column[k] /= rest;
    }
    return true;
}

}  // namespace

bool LagOperator::is_invertible(double work[]) const
{
    std::copy_n(coefficients, order, work);
    for (Integer k = order; k-- > 0;) {
        if (!(std::fabs(work[k]) < 1.0)) return false;
        lower_order(k, work[k], work);
    }
    return true;
}

SeasonalModel::SeasonalModel(const Xel_ArimaOrders& orders, const double coefficients[])
    : factors{{coefficients, orders.p, 1},
              {coefficients + orders.p, orders.q, 1},
              {coefficients + orders.p + orders.q, orders.bigp, orders.s},
              {coefficients + orders.p + orders.q + orders.bigp, orders.bigq, orders.s}}
{
}

Integer autocorrelation_errors(const SeasonalModel& model, Integer n, Integer lags, const MatrixView<double>& errors,
                               double columns[])
{
    const auto of_independent_values = [&](Integer fault) {
        for (std::ptrdiff_t i = 0; i < lags; ++i)
            for (std::ptrdiff_t j = 0; j < lags; ++j)
                errors(i, j) = i == j ? 1.0 / std::sqrt(static_cast<double>(n)) : 0.0;
        return fault;
    };
    double* next = columns + lags;
    for (const LagOperator& factor : model.factors) next = put_derivatives(factor, lags, columns, next);
    const std::ptrdiff_t count = (next - columns) / lags - 1;
    if (!orthonormalise(lags, count, columns + lags)) return of_independent_values(XE_G13AS_FACT);

    // The covariance is that of independent values without its part in the space of the derivatives.
    const auto share = [&](std::ptrdiff_t i, std::ptrdiff_t j) {
        double sum = 0.0;
        for (std::ptrdiff_t a = 1; a <= count; ++a) sum += columns[a * lags + i] * columns[a * lags + j];
        return sum;
    };
    double* const sizes = columns;  // of the square roots of the diagonal; the weights aren't needed any more
    for (std::ptrdiff_t i = 0; i < lags; ++i) {
        const double rest = 1.0 - share(i, i);
        if (!(rest > 8.0 * precision)) return of_independent_values(XE_G13AS_DIAG);
        errors(i, i) = std::sqrt(rest / n);
    }
    for (std::ptrdiff_t i = 0; i < lags; ++i) sizes[i] = errors(i, i) * std::sqrt(static_cast<double>(n));
    for (std::ptrdiff_t i = 0; i < lags; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) errors(i, j) = errors(j, i) = -share(i, j) / (sizes[i] * sizes[j]);
    return XE_NOERROR;
}

}  // namespace xel::stats
