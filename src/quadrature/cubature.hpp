// Adaptive cubature over a box of 2 to 15 dimensions, by the rules of Genz and Malik.
#pragma once

#include "frame/report.hpp"
#include "quadrature/integrand.hpp"

namespace xel::quadrature {

// Two to 15 dimensions, and enough evaluations for the rule: 2^n + 2 n^2 + 2 n + 1.
struct BoxProblem {
    Integer ndim;
    const double *a, *b;
    Integer least_evaluations, most_evaluations;
    double accuracy;  // relative
};
struct BoxIntegral {
    double integral = 0.0, error = 1.0;  // relative
    Integer evaluations = 0;
    Integer code = XE_NOERROR;  // or XE_ALLOC_FAIL; XE_QUAD_MAX_INTEGRAND_EVAL, with what was reached by then
};
BoxIntegral integrate_over_box(const BoxProblem& problem, PointIntegrand& f);

struct CubatureCall {
    Report report;
    Integer ndim;
    const double *a, *b;
    Integer* minpts;
    Integer maxpts;
    double eps;
    double *finval, *acc;
};

// The whole of d01fcc.
void integrate_over_box(const CubatureCall& call, PointIntegrand f);

}  // namespace xel::quadrature
