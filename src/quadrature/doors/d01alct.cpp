// d01alc: integrates a function over a finite range with known singular points.
#include "quadrature/finite_range.hpp"

using namespace xel::quadrature;

// Puts the tolerances, the limit and the outputs into one record and leaves the rest to
// integrate_between.
void d01alc(Xel_Integrand f, double a, double b, Integer nbrkpts, const double brkpts[], double epsabs, double epsrel,
            Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    // The break points go on as a count and a pointer, not as a copy made here.
    integrate_between({.report = {"d01alc", fail},
                       .epsabs = epsabs,
                       .epsrel = epsrel,
                       .max_num_subint = max_num_subint,
                       .result = result,
                       .abserr = abserr,
                       .qp = qp},
                      f, a, b, nbrkpts, brkpts);
}
