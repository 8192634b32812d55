// d01wcc: d01fcc for a function that takes the caller's record.
#include "quadrature/cubature.hpp"

using namespace xel::quadrature;

void d01wcc(Integer ndim, Xel_PointIntegrandWithComm functn, const double a[], const double b[], Integer* minpts,
            Integer maxpts, double eps, double* finval, double* acc, Xel_Comm* comm, XelError* fail)
{
    integrate_over_box({{"d01wcc", fail}, ndim, a, b, minpts, maxpts, eps, finval, acc}, {functn, comm});
}
