/* Fitting of curves and surfaces: cubic splines and Chebyshev series, and their values, derivatives and integrals.

   The weight of an observation is 1 / sigma, where sigma is its standard deviation: residuals are multiplied by it and
   then squared. (Those of g10.h are 1 / sigma^2.) Without an array of weights, NULL, all are 1. */
#ifndef XEL_E02_H
#define XEL_E02_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A cubic spline on lamda[3] <= x <= lamda[n-4]: the sum of c[i] N_i(x), N_i being the normalised B-spline on the knots
   lamda[i] .. lamda[i+4]. The arrays are the caller's to free, with x04bdc. Begin with Xel_Spline spline = {0}:
   refused arguments may leave the record alone. */
typedef struct Xel_Spline {
    Integer n;     /* knots, at least 8 */
    double* lamda; /* the knots in ascending order, the first four and the last four equal */
    double* c;     /* n-4 coefficients */
    Integer init1; /* of a smoothing fit that can be continued */
    Integer init2;
} Xel_Spline;

/* A bicubic spline on lamda[3] <= x <= lamda[nx-4], mu[3] <= y <= mu[ny-4]: the sum of c[(ny-4) i + j] M_i(x) N_j(y),
   M_i and N_j being the normalised B-splines on the knots lamda[i] .. lamda[i+4] and mu[j] .. mu[j+4]. The arrays are
   the caller's to free, with x04bdc. */
typedef struct Xel_2dSpline {
    Integer nx;    /* knots in x, at least 8 */
    double* lamda; /* in ascending order */
    Integer ny;    /* and in y */
    double* mu;
    double* c;     /* (nx-4) (ny-4) coefficients */
    Integer init1; /* of a smoothing fit that can be continued */
    Integer init2;
} Xel_2dSpline;

/* ---- Cubic splines ---- */

/* The spline with given knots that fits m points best in the sense of least squares. x is in ascending order (equal
   abscissae are allowed), the weights are positive. The caller sets spline->n and the interior knots
   lamda[4] .. lamda[n-5], in an array of n; the others are set here, and c is allocated. ss receives the sum of
   (weights[i] (y[i] - s(x[i])))^2. Refuses knots that the data can't determine a spline for (XE_SW_COND_FAIL,
   XE_KNOTS_DISTINCT_ABSCI_CONS); c is NULL after a fit that failed, and the functions that follow refuse the
   spline then. */
XEL_API void e02bac(Integer m, const double x[], const double y[], const double weights[], double* ss,
                    Xel_Spline* spline, XelError* fail);

/* The value of a spline. Outside its range (XE_ABSCI_OUTSIDE_KNOT_INTVL) s is 0. The last point of a plot may lie a
   rounding error beyond the end: take fmin(x, end), here and in the functions that follow. */
XEL_API void e02bbc(double x, double* s, const Xel_Spline* spline, XelError* fail);

/* The value and the first three derivatives. Where x is an interior knot (take it from lamda), they may differ on its
   two sides: derivs is Xel_LeftDerivs or Xel_RightDerivs. */
XEL_API void e02bcc(Xel_DerivType derivs, double x, double s[4], const Xel_Spline* spline, XelError* fail);

/* The integral of a spline over its whole range. */
XEL_API void e02bdc(const Xel_Spline* spline, double* integral, XelError* fail);

/* A smoothing spline, with knots of its own choice: the sum fp of the squares of its weighted residuals is s, to 1 part
   in 1000, and its third derivative jumps as little as that allows. s = 0 gives the interpolating spline, a large s the
   cubic that fits best; with true standard deviations in the weights, s near m is natural. x is strictly increasing,
   the weights are positive. At most nest >= 8 knots are placed, for which m / 2 is often enough, and m + 4 always.

   Measurements in any order, and with abscissae that are equal but for rounding errors, are sorted and merged by
   g10zac; the weights for here are then the roots of those that it returns. With s near 0 the spline may lead anywhere
   between abscissae that should have been merged, here and in e02dcc.

   Xel_Cold allocates the spline's arrays, and the two of warm, never NULL, that a further fit needs (work_real,
   work_int). With Xel_Warm, the records of the last fit of the same data are given again, and it goes on from its knots
   with another s or nest; in between, no other function may have used warm. Free all four arrays with x04bdc.

     XE_NUM_KNOTS_1D_GT     nest knots are not enough
     XE_SPLINE_COEFF_CONV   no spline was found that meets s, or a value isn't finite
   After these two, the spline is the last one that was tried. */
XEL_API void e02bec(Xel_StartKind start, Integer m, const double x[], const double y[], const double weights[],
                    double s, Integer nest, double* fp, Xel_Comm* warm, Xel_Spline* spline, XelError* fail);

/* ---- Bicubic splines ---- */

/* The values ff of a bicubic spline at m points. Refuses points outside its rectangle (XE_POINT_OUTSIDE_RECT): one is
   enough for no values at all. To trim a grid that reaches beyond the data, leave out what isn't in
   lamda[3] <= x <= lamda[nx-4], mu[3] <= y <= mu[ny-4]; or move it there, which continues the values at the edge:

       x = fmin(fmax(x, spline.lamda[3]), spline.lamda[spline.nx - 4]); */
XEL_API void e02dec(Integer m, const double x[], const double y[], double ff[], const Xel_2dSpline* spline,
                    XelError* fail);

/* The values of a bicubic spline at all points of a grid: ff[my i + j] at (x[i], y[j]). x and y are strictly
   increasing, and inside its rectangle as well: leave out the lines of a grid that reach beyond it, or take e02dec. */
XEL_API void e02dfc(Integer mx, Integer my, const double x[], const double y[], double ff[], const Xel_2dSpline* spline,
                    XelError* fail);

/* Sorts m points into the (nx-7) (ny-7) panels between the knots, which are numbered from 1, those with the same x side
   by side: point[m+p-1] is the first point of panel p, point[i-1] the one that follows point i in its panel, and
   tail[p-1] the last one. Points are numbered from 1, 0 is none; where a panel is empty, tail[p-1] = m + p. point has m
   more elements than tail. */
XEL_API void e02zac(Integer nx, Integer ny, const double lamda[], const double mu[], Integer m, const double x[],
                    const double y[], Integer point[], Integer tail[], XelError* fail);

/* The values ff of a bicubic spline at m points that e02zac has sorted into its panels. */
XEL_API void e02dbc(Integer m, const double x[], const double y[], double ff[], const Integer point[],
                    const Xel_2dSpline* spline, XelError* fail);

/* A smoothing spline for the values f[my i + j] on a grid, with knots of its own choice: the sum fp of the squares of
   its residuals is s, to 1 part in 1000. s = 0 gives the interpolating spline, a large s the bicubic polynomial that
   fits best. x and y are strictly increasing. At most nxest and nyest knots are placed, for which mx / 2 and my / 2 are
   often enough, and mx + 4 and my + 4 always. A direction that gets all of these has the knots of interpolation. start,
   warm and what the failures mean are as in e02bec.

     XE_NUM_KNOTS_2D_GT_RECT   nxest and nyest knots are not enough
     XE_SPLINE_COEFF_CONV      no spline was found that meets s, or a value isn't finite */
XEL_API void e02dcc(Xel_StartKind start, Integer mx, const double x[], Integer my, const double y[], const double f[],
                    double s, Integer nxest, Integer nyest, double* fp, Xel_Comm* warm, Xel_2dSpline* spline,
                    XelError* fail);

/* A smoothing spline for the values f[i] at m scattered points, with knots of its own choice: the sum fp of the squares
   of its weighted residuals is s > 0, to 1 part in 1000, or less where the best bicubic polynomial gives less. Points
   with the weight 0 take no part; at least 16 others are needed. At most nxest and nyest >= 8 knots are placed, for
   which 4 + sqrt(m / 2) is often enough. rank is that of the last system solved: below (nx-4) (ny-4), parts of the
   spline are undetermined and get the smallest coefficients. Where knots were added it is nearly always full after a
   success, gaps or not. Between points that stand in lines or leave gaps the spline may run far beyond their values,
   after a success too: look at it there.

   Xel_Cold allocates the spline's arrays, and sets the number *warm (never NULL). With Xel_Warm, this and the record of
   the last fit of the same data are given again, and it goes on from its knots with another s, nxest or nyest.

     XE_NUM_KNOTS_2D_GT_SCAT   nxest and nyest knots are not enough
     XE_NUM_COEFF_GT           there are more coefficients than points already
     XE_NO_ADDITIONAL_KNOTS    a further knot would fall on an old one
     XE_SPLINE_COEFF_CONV      no spline was found that meets s, or a value isn't finite
   After these, the spline is the last one that was tried. It may be far worse than the best polynomial, whose sum is in
   *warm: where fp is larger, fit again with s = *warm. */
XEL_API void e02ddc(Xel_StartKind start, Integer m, const double x[], const double y[], const double f[],
                    const double weights[], double s, Integer nxest, Integer nyest, double* fp, Integer* rank,
                    double* warm, Xel_2dSpline* spline, XelError* fail);

/* ---- Chebyshev series ----

   a[0] .. a[n] stand for a[0]/2 + a[1] T_1(xcap) + ... + a[n] T_n(xcap), with xcap from -1 to 1. */

/* The polynomials of all degrees below kplus1 that fit m points best in the sense of least squares. x is in ascending
   order with at least kplus1 different abscissae, the weights are positive. Row i of a, with trailing dimension
   tda >= kplus1, receives the series of degree i in xcap = ((x - x[0]) - (x[m-1] - x)) / (x[m-1] - x[0]), and s[i] the
   standard deviation of its residuals, with the divisor m - i - 1. */
XEL_API void e02adc(Integer m, Integer kplus1, Integer tda, const double x[], const double y[], const double w[],
                    double a[], double s[], XelError* fail);

/* The value of the series a[0] .. a[nplus1-1], by Clenshaw's sum. Outside -1 <= xcap <= 1 (XE_INVALID_XCAP) p is 0:
   take fmax(-1, fmin(xcap, 1)). */
XEL_API void e02aec(Integer nplus1, const double a[], double xcap, double* p, XelError* fail);

/* The series of degree n = nplus1 - 1 that has the values f[r] at cos(pi r / n), r = 0 .. n. */
XEL_API void e02afc(Integer nplus1, const double f[], double a[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
