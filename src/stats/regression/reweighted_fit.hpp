// Generalised linear models fitted by iteratively reweighted least squares.
//
//     ReweightedFit fit(design, y, offset, functions, arrays, limits);
//     while (fit.pass()) report(fit.passes, fit.deviance, ...);
//     switch (fit.outcome) ...
#pragma once

#include "frame/workspace.hpp"
#include "stats/regression/design.hpp"

namespace xel::stats {

// What the errors and the link mean for the observations.
class ObservationFunctions {
public:
    virtual ~ObservationFunctions() = default;
    virtual bool find_means(double eta[], double fv[]) = 0;                       // false: a predictor was refused
    virtual void find_derivatives(const double eta[], double derivatives[]) = 0;  // of the means
    virtual void find_variance_factors(const double fv[], double factors[]) = 0;  // reciprocal roots of the variances
    virtual bool find_deviance(Integer i, double fv, double& deviance) = 0;  // false: the fitted value is impossible
    virtual bool may_end_with(const double[]) const { return true; }         // these predictors

    // The unit of y: deviances are in its square.
    virtual double unit() const { return 1.0; }
    // Smaller deviances count as this one when changes are judged.
    virtual double least_deviance() const { return 1.0; }
    // How far a deviance may change by rounding errors of the fitted values alone.
    virtual double rounding_error(double) const { return 0.0; }
};

// The caller's arrays, with an element for each observation, but for the estimates b.
struct ReweightedArrays {
    double *b, *fv, *eta;  // fv and eta hold the starting values
    double *variance_factors, *row_factors;
    MatrixView<double> q;
    double* work;  // (p p + 3 p + 22) / 2 elements for p parameters
};
struct ReweightedLimits {
    double tolerance;  // for the deviance, relative above the least that counts
    Integer most_passes;
    double rank_tolerance;
};

class ReweightedFit {
public:
    enum Outcome : Integer {
        fitted = 0,
        at_boundary = 1,         // a fitted value left the range of the link or of the errors
        no_singular_values = 2,  // as with infinities and NaNs
        not_converged = 3,       // in most_passes
        rank_changed = 4,        // between passes; the results are those of the last one that was completed
        no_memory = XE_ALLOC_FAIL,
    };

    // offset may be null.
    ReweightedFit(const Design& design, const double y[], const double offset[], ObservationFunctions& functions,
                  const ReweightedArrays& arrays, const ReweightedLimits& limits);

    // Finds the next solution; false when there is none. In the end, unless the fit has failed, q holds the
    // factorisation of the design with its row factors at the final fit.
    bool pass();

    double deviance_in_full() const { return deviance * functions_.unit() * functions_.unit(); }
    DesignFactor factor() const { return {parameters_, rank, decomposed, arrays_.q}; }

    Outcome outcome = fitted;
    Integer passes = 0;
    double deviance = 0.0;
    bool decomposed = false;
    Integer rank;

private:
    bool factorise(bool last);
    void weight_rows(bool last);
    double seen_constant() const;
    bool fit_means();
    bool has_settled(double change) const;
    bool end_with(Outcome how);

    const Workspace<double> memory_;
    Design design_;               // the design seen from its origins
    double* const constant_row_;  // of R, as the design is seen; only if it has origins
    double constant_response_ = 0.0;
    const double *const y_, *const offset_;
    ObservationFunctions& functions_;
    const ReweightedArrays arrays_;
    const ReweightedLimits limits_;
    const Integer n_, parameters_;
    Integer first_rank_ = 0;
    double last_deviance_ = 0.0;
    bool ended_ = false;
};

}  // namespace xel::stats
