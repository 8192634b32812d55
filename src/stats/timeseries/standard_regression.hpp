// A regression with changing variance on data without units: the series divided by its mean distance from its mean,
// each regressor by its own, and beside a mean in the model all of them as such distances. No decision then depends on
// units, or on the level of a pressure or a time.
#pragma once

#include "frame/workspace.hpp"
#include "stats/timeseries/variance_likelihood.hpp"

namespace xel::stats {

class StandardRegression {
public:
    StandardRegression(const VarianceRegression& given, bool gamma_has_units);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    VarianceRegression model;

    // Between the parameters of the given data and those of the standard ones, and from the first one on.
    void standardise(const double theta[], double standard[]) const;
    void restore(const double standard[], double theta[], std::ptrdiff_t first = 0) const;

    double unit_of_variance() const { return unit_ * unit_; }
    // The information has become the covariances, in both triangles.
    void restore_results(LikelihoodResults& results) const;

private:
    std::ptrdiff_t mean() const { return model.variance_parameters(); }
    std::ptrdiff_t first_slope() const { return mean() + model.has_mean; }

    double unit_, level_ = 0.0;
    double *y_, *x_, *units_, *levels_;  // units of the parameters, levels of the regressors
    const WorkArrays memory_;
};

}  // namespace xel::stats
