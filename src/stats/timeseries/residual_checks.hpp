// How far the autocorrelations of a fitted model's residuals may be from 0.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/g13.h"

namespace xel::stats {

// One factor of a seasonal model: 1 - c_1 B^step - ... - c_order B^(order step), B the step back in time.
struct LagOperator {
    const double* coefficients;
    Integer order;
    std::ptrdiff_t step;

    // Whether it has an inverse that dies away: all partial autocorrelations are below 1 in size. work: order elements.
    bool is_invertible(double work[]) const;
};

// How the residuals depend on each coefficient of the factor, but for the sign: one column of `lags` elements for each.
// It holds the weights of the inverse factor, which `weights` returns from lag 1 on, moved down by the coefficient's
// lag. Returns the end of the columns.
double* put_derivatives(const LagOperator& factor, std::ptrdiff_t lags, double weights[], double* columns);

// The four factors, in the order of their coefficients: autoregression, moving average, and both of the season.
struct SeasonalModel {
    LagOperator factors[4];

    SeasonalModel(const Xel_ArimaOrders& orders, const double coefficients[]);
    // The first factor that isn't invertible, or -1.
    int unstable_factor(double work[]) const;
};

// Fills the matrix, of `lags` rows and columns, with the covariances of the autocorrelations of n residuals (McLeod,
// Journal of the Royal Statistical Society B 40, 1978). False if factors cancel. Scratch: `lags` weights, and columns
// as long, one for each coefficient.
bool autocorrelation_covariances(const SeasonalModel& model, Integer n, Integer lags,
                                 const MatrixView<double>& covariances, double weights[], double columns[]);

struct ResidualCheck {
    double* r;                  // autocorrelations of the lags from 1 on
    MatrixView<double> errors;  // their standard errors on the diagonal, and correlations beside it
    double* chi;
    Integer* df;
    double* siglev;
};

// Checks the n residuals v of a model whose factors are invertible. XE_NOERROR, XE_G13AS_ZERO_VAR without errors, or
// XE_G13AS_FACT if factors cancel and XE_G13AS_DIAG if a standard error is 0, with those of independent values. work
// has room for `lags` elements for each coefficient, and as many more.
Integer check_residuals(const SeasonalModel& model, Integer n, const double v[], Integer lags, const ResidualCheck& to,
                        double work[]);

}  // namespace xel::stats
