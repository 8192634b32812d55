// Generalised linear models: what the public functions have in common, one for each family of errors.
#pragma once

#include "stats/regression/error_families.hpp"

namespace xel::stats {

// ---- The results of a fit that has ended ----

// The first three have an element for each observation, scale is null where the family has none, and 0 if it is to be
// estimated.
struct GeneralisedResults {
    const double* fv;
    const double* row_factors;
    double *residuals, *leverages;
    double *df, *scale, *se, *cov;
};
// XE_ZERO_DOF_ERROR: there are as many parameters as observations, and no results but df. XE_ALLOC_FAIL.
Integer find_results(const Design& design, const ReweightedFit& fit, ErrorFamily& errors,
                     const GeneralisedResults& results);

// ---- The public functions ----

struct ModelCall {
    Xel_Link link;
    Xel_IncludeMean mean;
    Integer n;
    const double* x;
    Integer tdx, m;     // the trailing dimension of x, and its variables
    const Integer* sx;  // positive for the variables in the model
    Integer ip;         // parameters of the model
    const double *y, *wt, *offset;
    double* scale;  // or null
    double ex_power;
    double *dev, *df, *b;
    Integer* rank;
    double *se, *cov, *v;
    Integer tdv;
    double tol;
    Integer max_iter, print_iter;
    const char* outfile;
    double eps;

    // Replaces the arguments that stand for no value of the caller's own by the defaults.
    void take_defaults();
    Design design() const { return {{n, m, {x, tdx}, wt, sx}, mean == Xel_MeanInclude}; }
    Link family_link() const { return {letter_of(link), ex_power}; }
};

// The checks below return false when it has reported a fault.

// Checks all but the data; link is one of first_link to last_link. The file for the progress is ready then.
bool accepts_call(const Report& report, const ModelCall& call, Xel_Link first_link, Xel_Link last_link,
                  Xel_OutFile& monitor);
bool accepts_variables(const Report& report, const ModelCall& call, Integer effective_n);
// Checks the responses whose weight isn't 0.
bool accepts_responses(const Report& report, const ModelCall& call);

// Fits the model, stores all results and reports the outcome; boundary_code is that of a fitted value out of range.
void fit_model(const Report& report, const ModelCall& call, ErrorFamily& errors, Integer boundary_code,
               Xel_OutFile& monitor);

}  // namespace xel::stats
