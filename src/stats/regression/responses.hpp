// What the families of generalised linear models compute for each observation: starting values, means, their
// derivatives, variances and deviances.
#pragma once

#include "stats/regression/links.hpp"

namespace xel::stats {

struct Responses {
    Integer n;
    const double* trials;  // of counts of successes; null for other families
    const double* weights;
    Integer effective_n;  // those that take part; the weights and trials aren't looked at when all do

    // Whether an observation takes no part: its values are 0 everywhere.
    bool left_out(Integer i) const
    {
        return effective_n != n &&
               ((trials != nullptr && trials[i] == 0.0) || (weights != nullptr && !(weights[i] > 0.0)));
    }
    double weight(Integer i) const { return weights == nullptr ? 1.0 : weights[i]; }
    double size(Integer i) const { return trials == nullptr ? 1.0 : trials[i]; }
};

// What stands in for a y that has no predictor: for 0 under the identity and the square root, and otherwise.
struct Substitutes {
    double zero, other;
};
// Starting values at the responses, or that much above them.
void start_at_responses(const Responses& responses, Link link, const double y[], Substitutes substitutes, double fv[],
                        double eta[], double more = 0.0);
// Starting values for counts of successes, with half a success and half a failure more; moderate ones lie halfway
// between these and even chances, since shares near 0 and 1 may lead beyond the range of the link.
void start_at_counts(const Responses& responses, Link link, const double y[], double fv[], double eta[],
                     bool moderate = false);

// Fitted values for the predictors; false at the first one that the link refuses.
bool find_means(const Responses& responses, Link link, double eta[], double fv[]);
void find_derivatives(const Responses& responses, Link link, const double eta[], double derivatives[]);

// The part of an observation in the deviance, twice its likelihood ratio. Those for Poisson and binomial errors are
// exact also for a nearly perfect fit. A fitted value that is not positive has none: false.
bool poisson_deviance(double fv, double y, double& deviance);
double binomial_deviance(double fv, double y, double trials);
// The gamma deviance, without the terms that depend on y alone, so that it may be negative.
bool gamma_deviance(double fv, double y, double& deviance);

// The reciprocal roots of the variances at the fitted values.
inline double binomial_factor(double fv, double trials) { return std::sqrt(trials / ((trials - fv) * fv)); }
inline double poisson_factor(double fv, double) { return 1.0 / std::sqrt(fv); }
inline double gamma_factor(double fv, double) { return 1.0 / fv; }
template <class Factor>
void find_variance_factors(const Responses& responses, const double fv[], double factors[], Factor factor)
{
    for (Integer i = 0; i < responses.n; ++i)
        factors[i] = responses.left_out(i) ? 0.0 : factor(fv[i], responses.size(i));
}

}  // namespace xel::stats
