// d01aqc: the Cauchy principal value of the integral of f(x) / (x - c).
#include "quadrature/principal_value.hpp"

using namespace xel::quadrature;

// Forwards to integrate_principal_value with the pole c after the range.
void d01aqc(Xel_Integrand f, double a, double b, double c, double epsabs, double epsrel, Integer max_num_subint,
            double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    // f is the numerator alone: the factor 1 / (x - c) belongs to the integrator, so the caller
    // must not include it in f.
    integrate_principal_value({.report = {"d01aqc", fail},
                               .epsabs = epsabs,
                               .epsrel = epsrel,
                               .max_num_subint = max_num_subint,
                               .result = result,
                               .abserr = abserr,
                               .qp = qp},
                              f, a, b, c);
}
