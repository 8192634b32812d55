// d01ajc: integrates a function with singularities over a finite range.
#include "quadrature/finite_range.hpp"

using namespace xel::quadrature;

// Gathers the tolerances, the subinterval limit and the output pointers into one call record and
// passes it to integrate_singular with f and the range.
void d01ajc(Xel_Integrand f, double a, double b, double epsabs, double epsrel, Integer max_num_subint, double* result,
            double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    // Designated initializers must follow the order of the record's members.
    integrate_singular({.report = {"d01ajc", fail},
                        .epsabs = epsabs,
                        .epsrel = epsrel,
                        .max_num_subint = max_num_subint,
                        .result = result,
                        .abserr = abserr,
                        .qp = qp},
                       f, a, b);
}
