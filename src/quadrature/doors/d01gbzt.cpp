// d01gbz, d01xbz: Monte Carlo integration on the caller's arrays.
#include "quadrature/monte_carlo.hpp"
#include "xel/internal/d01.h"

using namespace xel::quadrature;

namespace {

// Runs Monte Carlo sampling whose state between calls lives in the caller's arrays. Both entry
// points wrap those arrays in a MonteCarloMemory and differ only in how the integrand is given;
// integrate then starts or restores the progress, samples, and saves the progress again. On entry
// the sign of *mincls tells whether to resume, and on return it holds the number of evaluations.
void integrate(const MonteCarloProblem& problem, Integer* mincls, PointIntegrand f, const MonteCarloMemory& memory,
               Integer* status)
{
    MonteCarloProgress progress;
    // A negative *mincls resumes from what an earlier call kept in the arrays; zero or more starts
    // afresh. As the count replaces it below, the caller must make it negative again before each
    // resumed call.
    if (*mincls < 0) progress = memory.progress();
    const MonteCarloOutcome outcome = integrate_by_sampling(problem, *mincls, f, memory, progress);
    // Saved whether or not the accuracy was reached, so a run that ends with status 2 can be
    // resumed.
    memory.keep(progress);
    *mincls = outcome.evaluations;
    *status = outcome.accurate ? 0 : 2;
}

}  // namespace

void d01gbz(Integer ndim, const double a[], const double b[], Integer* mincls, Integer maxcls,
            Xel_PointIntegrand functn, double eps, double* acc, double count[], double place[], double edge[],
            double first[], double range[], double width[], double point[], Integer lrest, double rest[],
            double* finest, Integer* status)
{
    integrate({.ndim = ndim, .a = a, .b = b, .maxcls = maxcls, .eps = eps, .finest = finest, .acc = acc}, mincls,
              functn,
              {.count = count,
               .place = place,
               .edge = edge,
               .first = first,
               .range = range,
               .width = width,
               .point = point,
               .table_size = lrest,
               .table = rest},
              status);
}

void d01xbz(Integer ndim, const double a[], const double b[], Integer* mincls, Integer maxcls,
            Xel_PointIntegrandWithComm functn, double eps, double* acc, double count[], double place[], double edge[],
            double first[], double range[], double width[], double point[], Integer lrest, double rest[],
            double* finest, Integer* status, Xel_Comm* comm)
{
    integrate({.ndim = ndim, .a = a, .b = b, .maxcls = maxcls, .eps = eps, .finest = finest, .acc = acc}, mincls,
              {functn, comm},
              {.count = count,
               .place = place,
               .edge = edge,
               .first = first,
               .range = range,
               .width = width,
               .point = point,
               .table_size = lrest,
               .table = rest},
              status);
}
