// d01akc: integrates an oscillating function over a finite range.
#include "quadrature/finite_range.hpp"

using namespace xel::quadrature;

// Forwards its arguments unchanged: the tolerances, the limit and the outputs travel in one
// record, f and the range beside it. The caller cannot give a key here, as d01akv lets him do.
void d01akc(Xel_Integrand f, double a, double b, double epsabs, double epsrel, Integer max_num_subint, double* result,
            double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    integrate_smooth({.report = {"d01akc", fail},
                      .epsabs = epsabs,
                      .epsrel = epsrel,
                      .max_num_subint = max_num_subint,
                      .result = result,
                      .abserr = abserr,
                      .qp = qp},
                     f, a, b);
}
