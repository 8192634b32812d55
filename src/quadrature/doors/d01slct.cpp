// d01slc: d01alc for a function that takes the caller's record.
#include "quadrature/finite_range.hpp"

using namespace xel::quadrature;

// The braces around f and comm build the integrand that integrate_between expects; from there on
// the path is that of d01alc, with the break points passed as a count and a pointer after the
// range.
void d01slc(Xel_IntegrandWithComm f, double a, double b, Integer nbrkpts, const double brkpts[], double epsabs,
            double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
            Xel_Comm* comm, XelError* fail)
{
    integrate_between({.report = {"d01slc", fail},
                       .epsabs = epsabs,
                       .epsrel = epsrel,
                       .max_num_subint = max_num_subint,
                       .result = result,
                       .abserr = abserr,
                       .qp = qp},
                      {f, comm}, a, b, nbrkpts, brkpts);
}
