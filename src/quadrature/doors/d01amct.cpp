// d01amc: integrates a function over an infinite or semi-infinite range.
#include "quadrature/infinite_range.hpp"

using namespace xel::quadrature;

// The range is described by boundinf and a single bound, which go on to integrate_infinite as they
// are; the tolerances, the limit and the outputs go with them in one record.
void d01amc(Xel_Integrand f, Xel_BoundInfinity boundinf, double bound, double epsabs, double epsrel,
            Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    integrate_infinite({.report = {"d01amc", fail},
                        .epsabs = epsabs,
                        .epsrel = epsrel,
                        .max_num_subint = max_num_subint,
                        .result = result,
                        .abserr = abserr,
                        .qp = qp},
                       f, boundinf, bound);
}
