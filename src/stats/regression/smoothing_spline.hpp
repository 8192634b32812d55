// Cubic smoothing splines, in time proportional to the number of points.
//
// The spline is the most likely course of a point whose slope wanders at random, seen with errors (Wecker and Ansley,
// 1983). What the observations on either side tell about its place and slope is carried along from point to point, with
// sums of positive terms alone, so that nothing is lost where points nearly coincide or where there are very many.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

struct SplineData {
    Integer n;  // at least 3
    const double *x, *y, *weights;
};

struct SplineResults {
    double* yhat;
    MatrixView<double> c;  // a row for each interval
    double *rss, *df, *residuals, *leverages;
};

enum class SplineCriterion { cross_validation, generalised_cross_validation, degrees_of_freedom };

class SmoothingSpline {
public:
    static constexpr std::ptrdiff_t work_length(std::ptrdiff_t n) { return 9 * n + 13; }

    SmoothingSpline(const SplineData& data, double work[]);

    // The criteria of cross-validation are in the square of unit().
    double criterion(SplineCriterion which, double rho);
    double unit() const { return unit_; }
    // The degrees of freedom that the last fit leaves for the errors.
    double residual_freedom() const { return share_ * trace(); }
    void fit(double rho, bool with_coefficients, const SplineResults& results);

private:
    struct Knowledge;

    double weight(std::ptrdiff_t i) const { return data_.weights == nullptr ? 1.0 : data_.weights[i]; }
    double distance(std::ptrdiff_t i) const;  // in units of the mean distance
    double height(std::ptrdiff_t i) const;    // of an observation above the line from the first to the last, in a unit
    void solve(double rho);
    void combine(std::ptrdiff_t i, const Knowledge& before, const Knowledge& after, double own);
    double trace() const;
    void find_coefficients(const SplineResults& results) const;

    SplineData data_;
    std::ptrdiff_t n_;
    double distance_scale_, variance_scale_;  // the mean distance of neighbours, and the mean square of the errors
    Knowledge* before_;                       // of each point, from the observations before it
    double* misses_;                          // how far each observation is from what all others tell
    double* influence_;                       // 1 less the leverage, divided by share_
    double* slopes_;
    double* curvatures_;
    const double unit_;   // in which heights are seen, so that their squares are in range
    double share_ = 0.0;  // the smoothing parameter, as far as it makes a difference
};

}  // namespace xel::stats
