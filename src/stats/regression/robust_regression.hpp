// Linear regression that outlying observations hardly influence: M-estimates of the parameters theta and of the scale
// sigma of the errors, with weights against outlying values of the variables as well (Mallows, Schweppe).
#pragma once

#include "frame/output.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "stats/basic/robust_functions.hpp"

namespace xel::stats {

enum RobustType : Integer { mallows = -1, huber_type = 0, schweppe = 1 };
enum ScaleEstimate : Integer { by_median = -1, constant_scale = 0, by_chi = 1 };

struct IterationLimits {
    double tol;
    Integer max_iter, print_iter;
    Xel_OutFile* monitor;

    bool prints(Integer iteration) const
    {
        const std::ptrdiff_t period = print_iter < 0 ? -std::ptrdiff_t{print_iter} : print_iter;
        return period != 0 && (iteration == 1 || iteration % period == 0);
    }
};

struct RobustProblem {
    RobustType type;
    Psi psi;
    ScaleEstimate scale;
    Integer n, m;
    MatrixView<const double> x;
    const double* y;
    double leverage_bound;  // of the weights
    double chi_bound;
    IterationLimits limits;
};

// ---- The weights, by the distance of each row of x from the others; all 1 for Huber's type ----

// The weight of a row at the distance t in the matrix that measures distances.
double distance_weight(double t, bool schweppe, double bound);

// Finds the lower triangular a (packed row by row, a starting value on entry) for which the rows a x have the mean
// square I when they are weighted by their lengths. False: not in max_iter steps, or a column is 0. s has room for
// another such matrix, v for m elements.
bool standardise_rows(const RobustProblem& problem, double a[], double s[], double v[], Integer& iterations);

// Finds the weights. Returns XE_NOERROR, XE_WT_ITER_EXCEEDED or XE_ALLOC_FAIL.
Integer find_leverage_weights(const RobustProblem& problem, double wt[], Integer& iterations);

// ---- The estimates ----

// The factor beta that makes the estimate of the scale right for normal errors. False: not found in max_iter steps.
bool find_scale_constant(const RobustProblem& problem, const double wt[], double& beta);

// Finds the estimates. Returns XE_NOERROR or the code of g02hac for what went wrong; residuals are y - X theta.
struct RobustEstimates {
    double* theta;
    double& sigma;
    double* residuals;
    Integer rank = 0, iterations = 0;
};
Integer iterate_estimates(const RobustProblem& problem, double beta, const double wt[], RobustEstimates& estimates);

// The covariances of the estimates, from values averaged over the observations or from those of each. c stays as it is
// when they can't be found (XE_REG_MAT_SINGULAR); XE_COV_MAT_FACTOR_ZERO: c holds the inverse of X' X; XE_ALLOC_FAIL.
Integer find_robust_covariances(const RobustProblem& problem, bool averaged, const double wt[],
                                const RobustEstimates& estimates, const MatrixView<double>& c);

// ---- Lower triangles packed row by row, of order m ----

// v := A v
void multiply_by_triangle(Integer m, const double a[], double v[]);
// a := (I - t) a, where s holds I - t and is destroyed.
void correct_triangle(Integer m, double s[], double a[]);

}  // namespace xel::stats
