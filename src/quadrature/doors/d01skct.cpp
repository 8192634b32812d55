// d01skc: d01akc for a function that takes the caller's record.
#include "quadrature/finite_range.hpp"

using namespace xel::quadrature;

// Pairs f with comm to form the integrand and forwards to integrate_smooth like d01akc, so the two
// differ only in how f is given and in the name put into the report.
void d01skc(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, Integer max_num_subint,
            double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm, XelError* fail)
{
    integrate_smooth({.report = {"d01skc", fail},
                      .epsabs = epsabs,
                      .epsrel = epsrel,
                      .max_num_subint = max_num_subint,
                      .result = result,
                      .abserr = abserr,
                      .qp = qp},
                     {f, comm}, a, b);
}
