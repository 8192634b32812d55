// Robust estimates of a location theta and of covariances: the classical ones with weights that fall with the distance.
#pragma once

#include "frame/output.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/internal/g02.h"

namespace xel::stats {

struct RobustCovariance {
    Xel_RobustWeights weights;
    double* weight_parameters;
    bool by_sums;  // the sums of the weights, not n, belong into the equation for the covariances
    Integer n, m;
    MatrixView<const double> x;
    double *cov, *a;     // packed; a: lower triangular with (a' a)^-1 = cov, a starting value on entry
    double *wt, *theta;  // the weights of the observations; the location
    double most_beside, most_on_diagonal;  // a correction of a
    double tol;
    Integer max_iter, print_iter;
    Xel_OutFile* monitor;
    double* work;  // 2 m elements
};

// Why the iteration ended, and what the public functions show in the message.
struct RobustEnd {
    Integer code = XE_NOERROR;  // XE_UCV, XE_SUM_ZERO or XE_TOO_MANY; with the last one there are results
    const char* name = "";
    double t = 0.0, weight = 0.0;
};
RobustEnd estimate_robustly(const RobustCovariance& problem, Integer& iterations);

// The first column whose elements are all the same, counted from 1, or 0.
Integer constant_column(Integer n, Integer m, const MatrixView<const double>& x);

// ---- Huber's weights for data of which the part eps is contaminated ----

// c0 <= t^2 <= c1: the covariances' weight at the distance t is 1; it falls as 1 / t^2 beyond, and rises before. t <=
// c2: the location's weight is 1, and falls as 1 / t beyond.
struct HuberBounds {
    double c0, c1, c2;
};
HuberBounds find_huber_bounds(double eps, Integer m);
void huber_weights(double t, const double bounds[], double& u, double& ud, double& w, double& wd);
// The factor that makes the covariances right for normal data.
double consistency_factor(const HuberBounds& bounds, Integer m);

// What the bounds and the factor are made of: the mean of s X, cut to a and b, for a chi-square X with k degrees of
// freedom; the reciprocal of what a half width d of the bounds leaves uncontaminated; and c2.
double mean_of_cut_chi_square(double s, double k, double a, double b);
double contamination_excess(double d, Integer m, double tol);
double location_bound(double eps);

}  // namespace xel::stats
