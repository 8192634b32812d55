// d01ssc: d01asc for a function that takes the caller's record.
#include "quadrature/fourier_integral.hpp"

using namespace xel::quadrature;

void d01ssc(Xel_IntegrandWithComm f, double a, double omega, Xel_TrigWeight wt_func, Integer maxintervals,
            Integer maxsubint_per_int, double epsabs, double* result, double* abserr, Xel_Quad_Fourier_Progress* qp,
            Xel_Comm* comm, XelError* fail)
{
    integrate_fourier(
        {{"d01ssc", fail}, a, omega, wt_func, maxintervals, maxsubint_per_int, epsabs, result, abserr, qp}, {f, comm});
}
