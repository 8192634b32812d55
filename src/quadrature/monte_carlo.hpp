// Monte Carlo integration over a box, in cells that become small where the integrand varies (G. P. Lepage, A new
// algorithm for adaptive multidimensional integration, 1978), with pairs of points opposite each other in their cell.
#pragma once

#include "frame/report.hpp"
#include "quadrature/integrand.hpp"

namespace xel::quadrature {

// The caller's work array, whose layout is an interface: a later call continues with the cells that it holds. It has
// seven blocks with an entry for each axis, and the tables.
struct MonteCarloMemory {
    double* count;       // the subintervals of the axis
    double* place;       // which of them the current cell is in, from 1; between sweeps the next counts
    double* edge;        // the cell's lower edge, as a part of the range; between calls a number in the first place
    double* first;       // the axis's first entry in each table
    double* range;       // b - a
    double* width;       // the cell's width, as a part of the range; between sweeps the importance of the axis
    double* point;       // what the integrand receives
    Integer table_size;  // three times the number of axes if there is only one cell, else more
    double* table;       // three tables with an entry for each subinterval; between calls two numbers at the end
};

struct MonteCarloProblem {
    Integer ndim;
    const double *a, *b;
    Integer maxcls;  // the most evaluations
    double eps;
    double *finest, *acc;  // the estimate and its relative accuracy
};

struct MonteCarloOutcome {
    bool accurate;
    Integer evaluations;
};

// mincls: the least number of evaluations, or -1 to continue with the cells in memory.
MonteCarloOutcome integrate_by_sampling(const MonteCarloProblem& problem, Integer mincls, PointIntegrand f,
                                        const MonteCarloMemory& memory);

// The whole of d01gbc.
void integrate_by_sampling(const Report& report, const MonteCarloProblem& problem, Integer* mincls, PointIntegrand f,
                           Xel_MCMethod method, Xel_StartKind start, Xel_MC_Work* work);

}  // namespace xel::quadrature
