// d01gbz, d01xbz: Monte Carlo integration on the caller's arrays.
#include "quadrature/monte_carlo.hpp"
#include "xel/internal/d01.h"

using namespace xel::quadrature;

namespace {

void integrate(const MonteCarloProblem& problem, Integer* mincls, PointIntegrand f, const MonteCarloMemory& memory,
               Integer* status)
{
    const MonteCarloOutcome outcome = integrate_by_sampling(problem, *mincls, f, memory);
    *mincls = outcome.evaluations;
    *status = outcome.accurate ? 0 : 2;
}

}  // namespace

void d01gbz(Integer ndim, const double a[], const double b[], Integer* mincls, Integer maxcls,
            Xel_PointIntegrand functn, double eps, double* acc, double count[], double place[], double edge[],
            double first[], double range[], double width[], double point[], Integer lrest, double rest[],
            double* finest, Integer* status)
{
    integrate({ndim, a, b, maxcls, eps, finest, acc}, mincls, functn,
              {count, place, edge, first, range, width, point, lrest, rest}, status);
}

void d01xbz(Integer ndim, const double a[], const double b[], Integer* mincls, Integer maxcls,
            Xel_PointIntegrandWithComm functn, double eps, double* acc, double count[], double place[], double edge[],
            double first[], double range[], double width[], double point[], Integer lrest, double rest[],
            double* finest, Integer* status, Xel_Comm* comm)
{
    integrate({ndim, a, b, maxcls, eps, finest, acc}, mincls, {functn, comm},
              {count, place, edge, first, range, width, point, lrest, rest}, status);
}
