// Cubic smoothing splines, in time proportional to the number of points (Reinsch's equations, and the band of the inverse
// by the recurrences of Hutchinson and de Hoog).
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

    // What doesn't depend on the smoothing parameter is kept in work, for further objects with the same data.
    SmoothingSpline(const SplineData& data, double work[]);
    void prepare();

    double criterion(SplineCriterion which, double rho);
    void fit(double rho, bool with_coefficients, const SplineResults& results);

private:
    double distance(std::ptrdiff_t i) const { return (data_.x[i + 1] - data_.x[i]) / scales_[0]; }
    void solve(double rho);
    double residual(std::ptrdiff_t i) const;   // of the scaled problem, less the factor share_
    double influence(std::ptrdiff_t i) const;  // 1 less the leverage, likewise
    double trace() const;
    void find_coefficients(const SplineResults& results) const;

    SplineData data_;
    std::ptrdiff_t n_;
    double* scales_;          // the mean distance of neighbours, and the size of the errors
    double* errors_;          // of each observation, relative to that
    double* differences_;     // second differences of y
    double* products_[3];     // Q' D^2 Q: its diagonals
    double* inverse_[3];      // of the equations; their factors at first
    double* curvature_;       // the solution
    double share_ = 0.0;      // rho / (1 + rho)
    double stiffness_ = 1.0;  // 1 / (1 + rho)
};

}  // namespace xel::stats
