/* Interpolation: curves and surfaces through given points.

   Where only rounding errors tell points apart, as 0.3 and 3 * 0.1 in joined series, the curve may lead anywhere: merge
   them first, by g10zac. So may a surface: round x and y there, and keep one of the points that are equal then. */
#ifndef XEL_E01_H
#define XEL_E01_H

#include "xel/e02.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The cubic spline through m >= 4 points with strictly increasing x. It has no break at x[1] and x[m-2]. lamda and c
   are allocated. Its values, derivatives and integral are those of e02bbc, e02bcc and e02bdc. */
XEL_API void e01bac(Integer m, const double x[], const double y[], Xel_Spline* spline, XelError* fail);
#define xel_1d_spline_interpolant e01bac

/* The bicubic spline that has the values f[my i + j] on the grid of mx, my >= 4 lines (x[i], y[j]), x and y strictly
   increasing. lamda, mu and c are allocated. Its values are those of e02dec and e02dfc. */
XEL_API void e01dac(Integer mx, Integer my, const double x[], const double y[], const double f[], Xel_2dSpline* spline,
                    XelError* fail);

/* ---- Piecewise cubic Hermite interpolation ----

   The curve through n >= 2 points (x[i], f[i]) with the slopes d[i], one cubic between each two of them; x is strictly
   increasing (else XE_NOT_MONOTONIC). Beyond the ends, the first and the last cubic are extended, with a warning: for a
   computed end take fmin(x, end). */

/* Slopes with which the curve rises and falls only where the data do (Fritsch and Butland). */
XEL_API void e01bec(Integer n, const double x[], const double f[], double d[], XelError* fail);

/* The values pf of the curve at m points px in any order; ascending ones are the quickest. */
XEL_API void e01bfc(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[],
                    double pf[], XelError* fail);

/* The values of the curve as by e01bfc, with the first derivatives pd. */
XEL_API void e01bgc(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[],
                    double pf[], double pd[], XelError* fail);

/* The integral of the curve from a to b, negative for a > b when the curve is positive. */
XEL_API void e01bhc(Integer n, const double x[], const double f[], const double d[], double a, double b, double* pint,
                    XelError* fail);

/* ---- Scattered points ---- */

/* A surface through scattered points, as e01sac leaves it. It is only read by e01sbc, in any number of threads. */
typedef struct Xel_E01_Comm {
    Integer init1; /* marks of a record that e01sac has seen */
    Integer init2;
    Integer status; /* whether it succeeded */
    Xel_2dScatMethod method;
    Integer m;
    double rnw; /* Xel_Shep: a point counts up to this distance */
    Boolean allocated;
    double *x, *y, *f; /* copies of the data */
    double* shep_coef; /* Xel_Shep: five coefficients of each point's quadratic */
    Integer* triang;   /* Xel_RC: the neighbours of each point, and where its list ends. Xel_Shep: the points by cells,
                          or NULL in a copy of the record with arrays of its own: each call sorts them then */
    double* grads;     /* Xel_RC: the derivatives with respect to x, and those with respect to y */
} Xel_E01_Comm;

/* How far the points count with Xel_Shep. */
typedef struct Xel_E01_Opt {
    double rnw;     /* in a value of the surface; given with rnq > 0, else set */
    double rnq;     /* in the quadratic about a point; if set to 0 before each call, both follow from nw and nq */
    Integer nw;     /* points within rnw, on average */
    Integer nq;     /* and within rnq; unless it is positive, nw = 9 and nq = 18 */
    Integer nq_min; /* set: the fewest points within rnq of another one */
} Xel_E01_Opt;

/* Prepares a surface through m >= 3 scattered points with the values f.
     Xel_RC     smooth cubics (Clough and Tocher) on a Delaunay triangulation of the points
     Xel_Shep   weighted means of quadratics (Shepard), one about each point; optional may be NULL, for the defaults
   Both go by distances: x and y have the same unit, and f changes over like lengths in both.
   For Xel_RC shuffle points that come in long lines, as from ships and aircraft: 20 lines of 10,000 take half a minute,
   and less than a second when shuffled.
   Refuses equal points (XE_DATA_NOT_UNIQUE), coordinates that are no finite numbers (XE_BAD_PARAM), and with Xel_RC
   points that all lie on one line (XE_ALL_DATA_COLLINEAR); where rounding has moved them off it, the surface follows
   them only roughly, and e01bac is the better choice. With Xel_Shep it warns where points have fewer than 6 others
   within rnq; by default this is usual for scattered stations, and with 30 or more the surface can be used; with fewer
   take Xel_RC. Where points stand in lines, nq has to be at least 4 times the distance between the lines over that of
   neighbours in them, and nw half of that, or the surface is wrong between the lines. Release comm with e01szc, after a
   failure too. */
XEL_API void e01sac(Xel_2dScatMethod method, Integer m, const double x[], const double y[], const double f[],
                    Xel_E01_Comm* comm, Xel_E01_Opt* optional, XelError* fail);
#define xel_2d_scat_interpolant e01sac

/* The values pf of the surface at n points. Xel_RC extends it beyond the triangles, with a warning
   (XW_VALUE_EXTRAPOLATED, which names the last such point). Xel_Shep ends at the first point without any data within
   rnw (XE_BAD_INTERPOLANT): its value is 0, and the rest of pf isn't set. Where points may lie that far out, evaluate
   them one by one, n = 1, and leave out those that fail; or prepare the surface with a larger rnw. */
XEL_API void e01sbc(const Xel_E01_Comm* comm, Integer n, const double px[], const double py[], double pf[],
                    XelError* fail);

/* Releases the arrays of a record that e01sac has seen. */
XEL_API void e01szc(Xel_E01_Comm* comm);

#ifdef __cplusplus
}
#endif

#endif
