/* The workers under the interpolants: pieces of curves and of surfaces, the search for knots and the values of
   B-splines. They check nothing but what is said. Positions are numbered from 1. */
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

/* ---- Surfaces through scattered points, as in e01sac and e01sbc ----

   A triangulation lists the neighbours of each node counterclockwise in adj, which has room for 6 m elements; adj_end
   is the position of the last one. The list of a node on the border begins with the next node on it, and ends with the
   one before it and a 0. e01say makes such lists; the others take them as they are, without a check. */

/* Triangulates the points. status: 0; 1 fewer than 3, 2 all on one line, 3 two are the same, 4 no memory, 5 a
   coordinate is infinite or not a number. */
XEL_API void e01say(Integer m, const double x[], const double y[], Integer adj[], Integer adj_end[], Integer* status);

/* Whether the edge from io1 to io2, which in1 and in2 lie on either side of, has to give way to one between these. */
XEL_API Boolean e01sat(Integer in1, Integer in2, Integer io1, Integer io2, const double x[], const double y[]);

/* Improves the gradients of the surface at the nodes: zxzy has the derivatives with respect to x, then those with
   respect to y. It takes at most nit + 1 sweeps, until none changes by more than eps (1 + the largest one at the
   beginning), or, while the largest one is below ten times that, by more than a hundredth of it; nit returns their
   number. status: 0; 2 n < 3, eps < 0 or nit < 0; 3 the neighbours k1 and k2 are the same point. */
XEL_API void e01saz(Integer n, const double x[], const double y[], const double z[], const Integer adj[],
                    const Integer adj_end[], double eps, Integer* nit, double zxzy[], Integer* k1, Integer* k2,
                    Integer* status);

/* The value pz of the surface at one point, and for flag = 1 its derivatives. ist is the node at which the search for
   the triangle begins, and returns one near the point. status: 0; 1 n < 3; 2 no triangle was found, or derivatives are
   asked for in one thinner than 1e-15 of its length, where they aren't known and only pz is set; 3 the point lies
   outside, where the value is extended, and the derivatives are 0. */
XEL_API void e01sbz(Integer n, double px, double py, const double x[], const double y[], const double z[],
                    const Integer adj[], const Integer adj_end[], const double zxzy[], Integer* ist, Integer flag,
                    double* pz, double* pzx, double* pzy, Integer* status);

/* The value of the surface in one triangle, from the values and the gradients at its corners; beyond its edges the
   cubics go on. status 1: it has no area, or is thinner than 1e-15 of its length; then all results are 0. */
XEL_API void e01sby(double px, double py, double x1, double x2, double x3, double y1, double y2, double y3, double z1,
                    double z2, double z3, double zx1, double zx2, double zx3, double zy1, double zy2, double zy3,
                    Integer flag, double* w, double* wx, double* wy, Integer* status);

/* The five coefficients of each point's quadratic, from the others within rnq. nq_min returns the smallest number of
   these, or -1 without memory. work and rhs are not used. */
XEL_API void e01sez(Integer m, const double x[], const double y[], const double f[], double rnq, double coef[],
                    Integer* nq_min, double work[], double rhs[]);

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
