// d01alc: integrates a function over a finite range with known singular points.
#include "quadrature/finite_range.hpp"

using namespace xel::quadrature;

void d01alc(Xel_Integrand f, double a, double b, Integer nbrkpts, const double brkpts[], double epsabs, double epsrel,
            Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail)
{
    integrate_between({{"d01alc", fail}, epsabs, epsrel, max_num_subint, result, abserr, qp}, f, a, b, nbrkpts, brkpts);
}
