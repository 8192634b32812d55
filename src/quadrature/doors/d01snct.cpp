// d01snc: d01anc for a function that takes the caller's record.
#include "quadrature/trigonometric.hpp"

using namespace xel::quadrature;

void d01snc(Xel_IntegrandWithComm f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs,
            double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
            Xel_Comm* comm, XelError* fail)
{
    integrate_trigonometric({{"d01snc", fail}, epsabs, epsrel, max_num_subint, result, abserr, qp}, {f, comm}, a, b,
                            omega, wt_func);
}
