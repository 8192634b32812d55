// Least-squares problems A x = b of any rank by orthogonal factorisations and singular values.
#pragma once

#include <cstddef>

#include "frame/report.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// The estimated standard error of an observation. What c = Q' b holds beyond the rank is the residual.
double standard_error(std::ptrdiff_t m, std::ptrdiff_t rank, const double c[]);

// The shortest solution for a matrix of that rank; the rows of pt are the right singular vectors. x may be c, and work
// has rank elements.
void solve_by_singular_values(std::ptrdiff_t n, std::ptrdiff_t rank, const double sv[], const double c[],
                              const double pt[], std::ptrdiff_t tdpt, double x[], double work[]);

// A = Q R for m >= n by guarded reflections. R = U S P' is found as well where R alone won't do: when its condition
// exceeds the reciprocal of the tolerance (see numerical_rank.hpp), or always.
struct FactorisedByNeed {
    Integer m, n;
    MatrixView<double> a;    // becomes R and the reflections
    double* scalars;         // of the reflections, n
    double* b;               // becomes Q' b, and its first n elements U' of that; null: there is none
    double tolerance;        // for the rank as well
    double* sv;              // the singular values; they may take the place of the scalars
    WantedFactor<double> u;  // n by n, as is P', which may take the place of a
    WantedFactor<double> p_adjoint;
    double* work;  // n elements
    // R alone also does when its condition is that good with other units of the unknowns.
    bool any_units = false;
};
struct FactorOutcome : BidiagonalOutcome {
    bool decomposed = false;
    Integer rank = 0;
    double condition = 0.0;  // of R, unless it was decomposed
};
FactorOutcome factorise_by_need(const FactorisedByNeed& problem, bool always_decompose);

// The solution from what factorise_by_need left: R or P' in a, Q' b or U' Q' b in c, and the singular values. x may be
// c, and work has n elements. False: x is out of range.
bool solve_factorised(Integer n, const FactorOutcome& factors, const MatrixView<const double>& a, const double sv[],
                      const double c[], double x[], double work[]);

// Factorises and solves: x takes the place of the first n elements of b. With the factor in a and the singular values,
// the solution's covariances can be found (estimate_covariance.hpp). sv and work have n elements each.
struct LeastSquaresOutcome : FactorOutcome {
    double standard_error = 0.0;
    bool in_range = false;  // x
};
LeastSquaresOutcome solve_least_squares(Integer m, Integer n, const MatrixView<double>& a, double b[], double tolerance,
                                        double sv[], double work[]);

// ---- What the public functions tell ----

// Whether there are singular values of a matrix with n columns; otherwise the reason is reported.
bool has_converged(const Report& report, const BidiagonalOutcome& outcome, Integer n);

// Reports success only if all results are numbers: a solution may be out of range, as may the largest singular value,
// and b may bring what is no number.
void tell_solution(const Report& report, Integer n, const double x[], double standard_error, double largest_value);

}  // namespace xel
