// d01ssc: d01asc for a function that takes the caller's record.
#include "quadrature/fourier_integral.hpp"

using namespace xel::quadrature;

// Joins f and comm into one integrand, the only argument beside the record, and calls
// integrate_fourier.
void d01ssc(Xel_IntegrandWithComm f, double a, double omega, Xel_TrigWeight wt_func, Integer maxintervals,
            Integer maxsubint_per_int, double epsabs, double* result, double* abserr, Xel_Quad_Fourier_Progress* qp,
            Xel_Comm* comm, XelError* fail)
{
    // The lower end, omega and both limits are members of the record here, unlike in the
    // finite-range functions, and there is no relative tolerance to pass.
    integrate_fourier({.report = {"d01ssc", fail},
                       .a = a,
                       .omega = omega,
                       .wt_func = wt_func,
                       .maxintervals = maxintervals,
                       .maxsubint_per_int = maxsubint_per_int,
                       .epsabs = epsabs,
                       .result = result,
                       .abserr = abserr,
                       .qp = qp},
                      {f, comm});
}
