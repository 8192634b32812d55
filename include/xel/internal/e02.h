/* The workers under the smoothing fits, and the search among the knots of splines. They check nothing. Positions are
   numbered from 1. */
#ifndef XEL_INTERNAL_E02_H
#define XEL_INTERNAL_E02_H

#include "xel/e02.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The k+1 B-splines of degree k, from 1 to 5, that aren't zero for t(l) <= x < t(l+1). */
XEL_API void e02bev(const double t[], Integer k, double x, Integer l, double h[]);

/* The jumps of the highest derivative at each interior knot of splines of degree k2 - 2, from 1 to 5: a row of k2
   numbers for each, scaled so that they don't depend on the unit of x. */
XEL_API void e02bew(const double t[], Integer n, Integer k2, double b[]);

/* The zero of the rational function (u p + v) / (p + w) with the values f1 > 0, f2 and f3 < 0 at p1, p2 and p3, which
   is infinite where it isn't positive. The nearer two then stand in p1 and p3. */
XEL_API double e02bex(double* p1, double* f1, double p2, double f2, double* p3, double* f3);

/* Adds a knot on the middle one of the abscissae that lie inside the interval with the largest squares, but never,
   for cubics, on the second one of all or the last but one. Without any such interval, nothing changes. */
XEL_API void e02bey(const double x[], double t[], Integer* n, double ivl_ssq[], Integer ivl_npts[], Integer* n_ivl);

/* What is wrong with the n knots of a cubic spline from a to b: 1 the number, the range or the room nmax, -1 and -2 a
   knot on the first or the last end, j > 0 that t(j+1) < t(j), 0 nothing. */
XEL_API void e02dfw(Integer n, double a, double b, const double t[], Integer nmax, Integer* ifail);

/* The interval of x among n interior knots, from 0; the end of the range, tmax, belongs to the last one that isn't
   empty. */
XEL_API void e02dfv(Integer n, const double t[], double tmax, double x, Integer* l);

/* The panel of x among those between n knots, from 1. */
XEL_API Integer e02zaz(Integer n, const double t[], double x);

#ifdef __cplusplus
}
#endif

#endif
