// d01spc: d01apc for a function that takes the caller's record.
#include "quadrature/algebraic.hpp"

using namespace xel::quadrature;

// Joins f and comm into one integrand and calls integrate_algebraic with the range, both exponents
// and the kind of weight.
void d01spc(Xel_IntegrandWithComm f, double a, double b, double alfa, double beta, Xel_QuadWeight wt_func,
            double epsabs, double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
            Xel_Comm* comm, XelError* fail)
{
    // The weight is described by alfa, beta and wt_func alone, so f must not contain it.
    integrate_algebraic({.report = {"d01spc", fail},
                         .epsabs = epsabs,
                         .epsrel = epsrel,
                         .max_num_subint = max_num_subint,
                         .result = result,
                         .abserr = abserr,
                         .qp = qp},
                        {f, comm}, a, b, alfa, beta, wt_func);
}
