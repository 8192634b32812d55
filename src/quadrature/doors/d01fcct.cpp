// d01fcc: integrates a function of several variables over a box by adaptive cubature.
#include "quadrature/cubature.hpp"

using namespace xel::quadrature;

void d01fcc(Integer ndim, Xel_PointIntegrand functn, const double a[], const double b[], Integer* minpts,
            Integer maxpts, double eps, double* finval, double* acc, XelError* fail)
{
    integrate_over_box({.report = {"d01fcc", fail},
                        .ndim = ndim,
                        .a = a,
                        .b = b,
                        .minpts = minpts,
                        .maxpts = maxpts,
                        .eps = eps,
                        .finval = finval,
                        .acc = acc},
                       functn);
}
