// d01smc: d01amc for a function that takes the caller's record.
#include "quadrature/infinite_range.hpp"

using namespace xel::quadrature;

// Binds comm to f in one integrand and hands it to integrate_infinite with boundinf and bound. The
// integrator needs no knowledge of comm, since the record of tolerances and outputs is filled as
// in d01amc.
void d01smc(Xel_IntegrandWithComm f, Xel_BoundInfinity boundinf, double bound, double epsabs, double epsrel,
            Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm,
            XelError* fail)
{
    integrate_infinite({.report = {"d01smc", fail},
                        .epsabs = epsabs,
                        .epsrel = epsrel,
                        .max_num_subint = max_num_subint,
                        .result = result,
                        .abserr = abserr,
                        .qp = qp},
                       {f, comm}, boundinf, bound);
}
