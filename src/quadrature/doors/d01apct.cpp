// d01apc: integrates a function times a weight that is singular at the ends of the range.
#include "quadrature/algebraic.hpp"

using namespace xel::quadrature;

void d01apc(Xel_Integrand f, double a, double b, double alfa, double beta, Xel_QuadWeight wt_func, double epsabs,
            double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
            XelError* fail)
{
    integrate_algebraic({.report = {"d01apc", fail},
                         .epsabs = epsabs,
                         .epsrel = epsrel,
                         .max_num_subint = max_num_subint,
                         .result = result,
                         .abserr = abserr,
                         .qp = qp},
                        f, a, b, alfa, beta, wt_func);
}
