// Adaptive cubature over a box of 2 to 15 dimensions.
#pragma once

#include "frame/report.hpp"
#include "quadrature/integrand.hpp"

namespace xel {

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

}  // namespace xel
