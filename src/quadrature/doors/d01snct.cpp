// d01snc: d01anc for a function that takes the caller's record.
#include "quadrature/trigonometric.hpp"

using namespace xel::quadrature;

// Joins f and comm into one integrand and calls integrate_trigonometric with the range, omega and
// the kind of weight.
void d01snc(Xel_IntegrandWithComm f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs,
            double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
            Xel_Comm* comm, XelError* fail)
{
    // f is given without the cosine or sine, which the integrator adds from omega and wt_func.
    integrate_trigonometric({.report = {"d01snc", fail},
                             .epsabs = epsabs,
                             .epsrel = epsrel,
                             .max_num_subint = max_num_subint,
                             .result = result,
                             .abserr = abserr,
                             .qp = qp},
                            {f, comm}, a, b, omega, wt_func);
}
