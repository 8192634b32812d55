// d01gbc: integrates a function of several variables over a box by Monte Carlo sampling.
#include "quadrature/monte_carlo.hpp"

using namespace xel::quadrature;

void d01gbc(Integer ndim, Xel_PointIntegrand functn, Xel_MCMethod method, Xel_StartKind cont, const double a[],
            const double b[], Integer* mincls, Integer maxcls, double eps, double* finest, double* acc,
            Xel_MC_Work* work, XelError* fail)
{
    integrate_by_sampling({"d01gbc", fail},
                          {.ndim = ndim, .a = a, .b = b, .maxcls = maxcls, .eps = eps, .finest = finest, .acc = acc},
                          mincls, functn, method, cont, work);
}
