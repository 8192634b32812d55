// d01xbc: d01gbc for a function that takes the caller's record.
#include "quadrature/monte_carlo.hpp"

using namespace xel::quadrature;

// Joins functn and comm into one point integrand and calls integrate_by_sampling.
void d01xbc(Integer ndim, Xel_PointIntegrandWithComm functn, Xel_MCMethod method, Xel_StartKind cont, const double a[],
            const double b[], Integer* mincls, Integer maxcls, double eps, double* finest, double* acc,
            Xel_MC_Work* work, Xel_Comm* comm, XelError* fail)
{
    // mincls stays outside the problem record and goes in by pointer, so the callee can change it;
    // work is passed on likewise.
    integrate_by_sampling({"d01xbc", fail},
                          {.ndim = ndim, .a = a, .b = b, .maxcls = maxcls, .eps = eps, .finest = finest, .acc = acc},
                          mincls, {functn, comm}, method, cont, work);
}
