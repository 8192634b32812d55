// d01sqc: d01aqc for a function that takes the caller's record.
#include "quadrature/principal_value.hpp"

using namespace xel::quadrature;

// Joins f and comm into one integrand and takes the same path through integrate_principal_value as
// d01aqc.
void d01sqc(Xel_IntegrandWithComm f, double a, double b, double c, double epsabs, double epsrel, Integer max_num_subint,
            double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm, XelError* fail)
{
    // The report carries this function's own name, which is what tells the two apart there.
    integrate_principal_value({.report = {"d01sqc", fail},
                               .epsabs = epsabs,
                               .epsrel = epsrel,
                               .max_num_subint = max_num_subint,
                               .result = result,
                               .abserr = abserr,
                               .qp = qp},
                              {f, comm}, a, b, c);
}
