// d01anc: integrates a function times a cosine or a sine over a finite range.
#include "quadrature/trigonometric.hpp"

using namespace xel::quadrature;

void d01anc(Xel_Integrand f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs, double epsrel,
            Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    integrate_trigonometric({.report = {"d01anc", fail},
                             .epsabs = epsabs,
                             .epsrel = epsrel,
                             .max_num_subint = max_num_subint,
                             .result = result,
                             .abserr = abserr,
                             .qp = qp},
                            f, a, b, omega, wt_func);
}
