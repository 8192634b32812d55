// The likelihood of a regression whose errors have a changing variance, with its derivatives.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// y_t = mean + b x_t + e_t. The parameters theta are alpha_0, ..., alpha_q, beta_1, ..., beta_p, gamma, the mean and b,
// of which gamma and the mean may be missing.
struct VarianceRegression {
    Integer count;  // of observations
    const double *y, *x;
    Integer tdx, regressors;
    Integer p, q;
    bool has_gamma, has_mean;
    double h0;                          // the variance before the first observation
    std::ptrdiff_t next_regressor = 1;  // from one to the next of the same observation

    std::ptrdiff_t variance_parameters() const { return std::ptrdiff_t{1} + q + p + has_gamma; }
    std::ptrdiff_t parameters() const { return variance_parameters() + has_mean + regressors; }
    double regressor(std::ptrdiff_t t, std::ptrdiff_t k) const { return x[t * tdx + k * next_regressor]; }
};

struct LikelihoodResults {
    double *residuals, *variances;  // of each observation
    double* slopes;                 // (p + 1) times the number of parameters, for the derivatives of the variances
    double value;                   // the negative logarithm, without its constant
    double* gradient;               // of value
    MatrixView<double> information{nullptr, 0};  // unless it stands nowhere: the lower triangle
};

void find_residuals(const VarianceRegression& model, const double theta[], double residuals[]);
// False where a variance isn't positive and finite.
template <class Shocks>
bool find_likelihood(const VarianceRegression& model, const double theta[], LikelihoodResults& results);
using Likelihood = bool (*)(const VarianceRegression&, const double[], LikelihoodResults&);

}  // namespace xel::stats
