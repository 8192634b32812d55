// Linear regression: the fit of a model, its fit to other values of the dependent variable, and its estimates after the
// model has been changed (model_changes.hpp).
#pragma once

#include "stats/regression/design.hpp"

namespace xel::stats {

// What a fit leaves in the caller's arrays, in either storage order, so that others can go on from there.
struct LinearModel {
    Integer n, parameters;
    MatrixView<double> q;  // column 0: Q' y; the others: R and the reflections of Q
    double* scalars;       // of the reflections
    // With the next three members R = U S P'. Each row of P' that counts is divided by its singular value.
    double* singular_values;
    MatrixView<double> right_vectors, left_vectors;  // P', and U; without gaps

    double *b, *se, *cov;  // the estimates, their standard errors and covariances

    MatrixView<double> design() const { return q.from(0, 1); }
    DesignFactor factor(bool decomposed, Integer rank) const
    {
        return {parameters, rank, decomposed, decomposed ? right_vectors : design()};
    }
};

// The model in the array p of the public functions.
inline LinearModel stored_model(Integer n, Integer parameters, const MatrixView<double>& q, double p[], double u[],
                                double b[], double se[], double cov[])
{
    const MatrixView<double> by_rows{p + 2 * std::ptrdiff_t{parameters}, parameters}, left{u, parameters};
    const bool row_major = q.across == 1;
    return {n,
            parameters,
            q,
            p,
            p + parameters,
            row_major ? by_rows : by_rows.transposed(),
            row_major ? left : left.transposed(),
            b,
            se,
            cov};
}

struct LinearFit {
    Integer code;  // XE_NOERROR, XE_ALLOC_FAIL or XE_SVD_NOT_CONV
    bool decomposed;
    Integer rank;
};

// The estimates b from what stands in q; constant: the first column of the design is known to be one. If decomposed, se
// receives U' Q' y, from which residuals follow.
LinearFit estimate(const LinearModel& model, bool constant, double tol);

// Finds cov and se after the estimates, for the given variance of an observation in the square of a unit.
void find_errors(const LinearModel& model, const LinearFit& fit, double variance, double unit);

// Fits the model and finds all results. res:  the residuals times the roots of the weights. XE_ZERO_DOF_RESID: there
// are as many parameters as observations; rss and res are 0, cov is as above, and se is without meaning.
struct LinearResults {
    double *rss, *df, *res, *h;  // sum of squares, its degrees of freedom, residuals, leverages
};
LinearFit fit_linear_model(const Design& design, const double y[], double tol, const LinearModel& model,
                           const LinearResults& results);

// Fits the same design to other values of y. cov and rss are those of the first fit on entry. False: no memory.
[[nodiscard]] bool refit_linear_model(const LinearModel& model, bool decomposed, Integer rank, const double weights[],
                                      const double y[], double res[], double& rss);

}  // namespace xel::stats
