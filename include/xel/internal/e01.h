/* The workers under the interpolants: pieces of curves, and the search for knots and the values of B-splines. They check
   nothing. Positions are numbered from 1. */
#ifndef XEL_INTERNAL_E01_H
#define XEL_INTERNAL_E01_H

#include "xel/e01.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Piecewise cubics, as in e01bec to e01bhc ---- */

/* 1 where a and b have the same sign, -1 where they have opposite ones, 0 where one is 0. */
XEL_API double e01bey(double a, double b);

/* The slopes of e01bec. */
XEL_API void e01bez(Integer n, const double x[], const double f[], double d[]);

/* The values of e01bfc, and with the slopes those of e01bgc. Both return how many points lie beyond the ends. */
XEL_API Integer e01bfz(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[],
                       double pf[]);
XEL_API Integer e01bgz(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[],
                       double pf[], double pd[]);

/* Integrals: of the cubic between x1 and x2 with the values f1, f2 and the slopes d1, d2, from a to b; of the curve
   between the points ia and ib; and of all of it from a to b, where outside tells whether one of them lies beyond the
   ends. */
XEL_API double e01bhx(double x1, double x2, double f1, double f2, double d1, double d2, double a, double b);
XEL_API double e01bhy(Integer n, const double x[], const double f[], const double d[], Integer ia, Integer ib);
XEL_API double e01bhz(Integer n, const double x[], const double f[], const double d[], double a, double b,
                      Integer* outside);

/* ---- Knots ---- */

/* The interval l with t(l) <= x < t(l+1): by halving, and from the one that l tells, both for t(1) <= x < t(n); and for
   any x, with 0 before t(1) and n from t(n) on. */
XEL_API void e01dau(Integer n, const double t[], double x, Integer* l);
XEL_API void e01dap(Integer n, const double t[], double x, Integer* l);
XEL_API void e01dan(Integer n, const double t[], double x, Integer* l);

/* The k B-splines of order k that aren't zero between u(k) and u(k+1), from the 2 k knots u; and the step that makes
   those of order j from those of order j - 1, with the 2 j knots around the interval. */
XEL_API void e01dav(Integer k, const double u[], double x, double b[]);
XEL_API void e01dat(Integer j, const double u[], double x, double b[]);

/* Looks at the abscissae whose weight w((i-1) incw + 1) isn't 0: first is the first of them, count their number, and
   ndist that of different ones. ifail is 1 where one lies outside a <= x <= b, 2 where they don't ascend. */
XEL_API void e01dax(double a, double b, Integer n, const double x[], const double w[], Integer incw, Integer* first,
                    Integer* count, Integer* ndist, Integer* ifail);

/* Spreads nint interior knots for splines of the even order k over the ndist different abscissae from first on. */
XEL_API void e01day(Integer k, Integer nint, Integer m, const double x[], const double w[], Integer incw, Integer first,
                    Integer ndist, double knots[]);

#ifdef __cplusplus
}
#endif

#endif
