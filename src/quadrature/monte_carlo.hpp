// Monte Carlo integration over a box, in cells that become small where the integrand varies (G. P. Lepage, A new
// algorithm for adaptive multidimensional integration, 1978), with pairs of points opposite each other in their cell.
#pragma once

#include "frame/report.hpp"
#include "quadrature/integrand.hpp"

namespace xel::quadrature {

// What a later call continues with, beside the cells.
struct MonteCarloProgress {
    double least_count = 0.0;    // of subintervals on an axis: 1 or 2; else there is nothing to continue with
    double weight = 0.0;         // of the estimate so far: the inverse of its variance
    double estimate_cost = 0.0;  // the evaluations behind it
};

// The caller's work array, whose layout is an interface: a later call continues with the cells that it holds. It has
// seven blocks with an entry for each axis, and the tables. Between calls, blocks that only a sweep needs hold the
// progress.
struct MonteCarloMemory {
    double* count;       // the subintervals of the axis
    double* place;       // which of them the current cell is in, from 1
    double* edge;        // the cell's lower edge, as a part of the range
    double* first;       // the axis's first entry in each table
    double* range;       // b - a
    double* width;       // the cell's width, as a part of the range
    double* point;       // what the integrand receives
    Integer table_size;  // three times the number of axes if there is only one cell, else more
    double* table;       // three tables with an entry for each subinterval

    MonteCarloProgress progress() const
    {
        return {.least_count = table[table_size - 2], .weight = table[table_size - 1], .estimate_cost = edge[0]};
    }
    void keep(const MonteCarloProgress& progress) const
    {
        table[table_size - 2] = progress.least_count;
        table[table_size - 1] = progress.weight;
        edge[0] = progress.estimate_cost;
    }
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

// mincls: the least number of evaluations, or -1 to continue with the cells in memory. progress is that of the call
// before, and becomes that of this one.
MonteCarloOutcome integrate_by_sampling(const MonteCarloProblem& problem, Integer mincls, PointIntegrand f,
                                        const MonteCarloMemory& memory, MonteCarloProgress& progress);

// The whole of d01gbc.
void integrate_by_sampling(const Report& report, const MonteCarloProblem& problem, Integer* mincls, PointIntegrand f,
                           Xel_MCMethod method, Xel_StartKind start, Xel_MC_Work* work);

}  // namespace xel::quadrature
