// d01asc: integrates a function times a cosine or a sine from a to infinity.
#include "quadrature/fourier_integral.hpp"

using namespace xel::quadrature;

// Here a, omega and the kind of weight travel inside the record, and f is the only separate
// argument.
void d01asc(Xel_Integrand f, double a, double omega, Xel_TrigWeight wt_func, Integer maxintervals,
            Integer maxsubint_per_int, double epsabs, double* result, double* abserr, Xel_Quad_Fourier_Progress* qp,
            XelError* fail)
{
    // The tolerance is absolute only, and two limits apply: one on the intervals, one on the
    // subintervals within an interval.
    integrate_fourier({.report = {"d01asc", fail},
                       .a = a,
                       .omega = omega,
                       .wt_func = wt_func,
                       .maxintervals = maxintervals,
                       .maxsubint_per_int = maxsubint_per_int,
                       .epsabs = epsabs,
                       .result = result,
                       .abserr = abserr,
                       .qp = qp},
                      f);
}
