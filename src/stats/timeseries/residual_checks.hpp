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

// The four factors, in the order of their coefficients.
struct SeasonalModel {
    LagOperator factors[4];

    SeasonalModel(const Xel_ArimaOrders& orders, const double coefficients[]);
};

// Fills errors, of `lags` rows and columns, with the standard errors of the autocorrelations of n residuals on the
// diagonal and their correlations beside it (McLeod, Journal of the Royal Statistical Society B 40, 1978).
// XE_G13AS_FACT if factors cancel, XE_G13AS_DIAG if a standard error is 0; then there are those of independent values.
// columns has room for a column of `lags` elements for each coefficient, and one more.
Integer autocorrelation_errors(const SeasonalModel& model, Integer n, Integer lags, const MatrixView<double>& errors,
                               double columns[]);

}  // namespace xel::stats
