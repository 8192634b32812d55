// d01wcc: d01fcc for a function that takes the caller's record.
#include "quadrature/cubature.hpp"

using namespace xel::quadrature;

// Joins functn and comm into one point integrand and calls integrate_over_box with everything else
// in a CubatureCall.
void d01wcc(Integer ndim, Xel_PointIntegrandWithComm functn, const double a[], const double b[], Integer* minpts,
            Integer maxpts, double eps, double* finval, double* acc, Xel_Comm* comm, XelError* fail)
{
    // minpts goes in as a pointer, so the integrator can write to it, while maxpts is a plain
    // value.
    integrate_over_box({.report = {"d01wcc", fail},
                        .ndim = ndim,
                        .a = a,
                        .b = b,
                        .minpts = minpts,
                        .maxpts = maxpts,
                        .eps = eps,
                        .finval = finval,
                        .acc = acc},
                       {functn, comm});
}
