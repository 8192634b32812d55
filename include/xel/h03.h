/* Transportation: the simplex method. */
#ifndef XEL_H03_H
#define XEL_H03_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Finds the cheapest way to bring avail[i] from each of navail sources, in all, and req[j] to each of nreq
   destinations, when the way from i to j costs cost[i * tdcost + j] for a unit: INFINITY where there is none, since a
   number as large as 1e15 may hide cheaper plans. No amount may be negative, and both must have the same sum.

     maxit      the most iterations; some tens of navail + nreq are plenty
     iters      returns their number
     cell_...   return the navail + nreq - 1 routes of the solution: the quantity, which may be 0 or a rounding error,
                the source and the destination (from 1), and what a unit costs. cell_flow has room for one element more
     total_cost returns the cost of it all; INFINITY where there is no plan

   XE_NEG_ELEMENT: an amount is negative. XE_REQ_AVAIL: the sums differ by more than rounding errors, so that
   a source or destination for the rest is missing, at no cost; a basis for amounts that are cut to fit is returned all
   the same. XE_TOO_MANY: the solution may not be the cheapest one. */
XEL_API void h03abc(const double cost[], Integer tdcost, const double avail[], Integer navail, const double req[],
                    Integer nreq, Integer maxit, Integer* iters, double cell_flow[], Integer cell_row[],
                    Integer cell_col[], double* total_cost, double cell_cost[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
