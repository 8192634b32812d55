/* Workers of the multivariate methods. Each does what the public function named does, with letters of either case for
   its options; arrays called work and iwk are not used. The result is 0 for success, and 1 for an argument or where no
   other number is told. */
#ifndef XEL_INTERNAL_G03_H
#define XEL_INTERNAL_G03_H

#include "xel/g03.h"

#ifdef __cplusplus
extern "C" {
#endif

/* g03aac. matrix C, S, U or V; scores S, U, Z or E. result: 2, a negative weight; 3, nvar; 4, s; 5, no singular values;
   6, all constant; 7, no memory; 8, no significance. */
XEL_API void g03aaf(const char* matrix, const char* scores, const char* weight, Integer n, Integer m, const double x[],
                    Integer tdx, const Integer isx[], double s[], const double wt[], Integer nvar, double e[],
                    Integer tde, double p[], Integer tdp, double v[], Integer tdv, double work[], Integer* result);

/* The data for a matrix: v, n by nvar, receives the variables less their means, which go to mean, times the roots of
   the weights; for C divided by their lengths, which go to s, and for S by s. N takes the variables for which isx is
   negative. count is the sum of the weights; sqrtw isn't used. */
XEL_API void g03aaz(const char* matrix, const char* weight, Integer n, const double x[], Integer tdx, Integer m,
                    const Integer isx[], Integer nvar, const double wt[], double count, double v[], Integer tdv,
                    double s[], double mean[], const double sqrtw[]);

/* g03acc. weight U, or W for frequencies and V for variances. result: 2, a negative weight; 3, a group; 4, nx; 5, no
   singular values; 6, a correlation of 1; 7, too few groups or observations; 8, rank 0; 9, no significance; 10, no
   memory. */
XEL_API void g03acf(const char* weight, Integer n, Integer m, const double x[], Integer tdx, const Integer isx[],
                    Integer nx, const Integer ing[], Integer ng, const double wt[], Integer nig[], double cvm[],
                    Integer tdcvm, double e[], Integer tde, Integer* ncv, double cvx[], Integer tdcvx, double tol,
                    Integer* irankx, double work[], Integer length, Integer* result);

/* Fills in the columns of e from the second on for the first ncv correlations in its first one, as g03acc does, given
   the number of observations, the rank of the variables and the other dimension q. flag: 0; 1, a correlation of 1; 2,
   no significance. */
XEL_API void g03acz(double e[], Integer tde, double count, Integer ncv, Integer irankx, Integer q, Integer* flag);

/* g03adc. weight W or U; mcv is the number of columns of cvx and cvy; nx and ny become the ranks of the sets. result:
   2, a negative weight; 3, nx or ny; 4, too few observations; 5, no singular values; 6, a correlation of 1; 7, rank 0;
   8, no significance; 9, no memory. */
XEL_API void g03adf(const char* weight, Integer n, Integer m, const double z[], Integer tdz, const Integer isz[],
                    Integer* nx, Integer* ny, const double wt[], double e[], Integer tde, Integer* ncv, double cvx[],
                    Integer tdcvx, Integer mcv, double cvy[], Integer tdcvy, double tol, double work[], Integer length,
                    Integer* result);

/* The canonical correlations sv, and the loadings a and b of ncv variates of length s, between centred data x, n by p,
   and y, n by q. tau is tol. flag: 1, no singular values; 2 and 3, rank 0 of x and of y; 4, no memory. */
XEL_API void g03adz(Integer n, Integer p, Integer q, double a[], Integer tda, double b[], Integer tdb, const double x[],
                    const double y[], double s, double tau, Integer* rankp, Integer* rankq, Integer* ncv, double sv[],
                    double wk[], Integer* flag);

/* g03bac. stand S or U. result: 2, no memory; 3, maxit. */
XEL_API void g03baf(const char* stand, double g, Integer nvar, Integer k, const double fl[], Integer tdf, double flr[],
                    double r[], Integer tdr, double acc, Integer maxit, Integer* iter, double work[], Integer* result);

/* g03bcc. stand N, Z, C, U, S or M, in the order of the options; pscale S or U. result: 2, no length; 3, no scale; 4,
   no singular values. */
XEL_API void g03bcf(const char* stand, const char* pscale, Integer n, Integer m, double x[], Integer tdx, double y[],
                    Integer tdy, double yhat[], double r[], Integer tdr, double* alpha, double* rss, double res[],
                    double work[], Integer* result);

/* g03cac. matrix D or S for data, C for a matrix; weight W or U. err receives the code and the message. result: 2, a
   negative weight; 3, nvar or the weights; 4, the rank; 5, no singular values; 6, max_iter; 7, no minimum; 9, no
   memory; 10, no significance. */
XEL_API void g03caf(const char* matrix, const char* weight, Integer n, Integer m, const double x[], Integer tdx,
                    Integer nvar, const Integer isx[], Integer nfac, const double wt[], double e[], double stat[],
                    double com[], double psi[], double res[], double fl[], Integer tdfl, Xel_Optim_Options* options,
                    double eps, Integer iwk[], double work[], Integer length, XelError* err, Integer* result);

/* The data for correlations: v, n by nvar, receives the variables less their means, which go to mean, times the roots
   of the weights, brought to the length 1; ss their sums of squares before that. count is the sum of the weights. */
XEL_API void g03caw(const char* weight, Integer n, const double x[], Integer tdx, Integer m, const Integer isx[],
                    Integer nvar, const double wt[], double count, double v[], Integer tdv, double ss[], double mean[]);

/* What g03caf minimises, f with the gradient g at the uniquenesses psi; its second derivatives, hesl beneath the
   diagonal row by row and hesd on it; and its printing. They stop a search with comm->flag: -1, a factor can't be
   told from the rest; -2, no singular values; -3, no memory. comm->int_data: the number of factors. comm->user_data:
   an Xel_FactorSearch. comm->real_data: 2 n + 2 rows of n; R, upper triangular, with R'R the matrix analysed; the
   eigenvectors at the last psi, a row for each variable; their eigenvalues; the diagonal of the matrix. */
typedef struct Xel_FactorSearch {
    double* psi;         /* the last one; 0 in front where there is none */
    const char* outfile; /* the destination of the printing; "" stands for stdout */
} Xel_FactorSearch;
XEL_API void g03cax(Integer n, const double psi[], double* f, double g[], Xel_Comm* comm);
XEL_API void g03cay(Integer n, const double psi[], double hesl[], double hesd[], Xel_Comm* comm);
XEL_API void g03caz(const Xel_Search_Report* st, Xel_Comm* comm);

/* g03ccc. method R or B, rotate R or U. result: 2, e or psi. */
XEL_API void g03ccf(const char* method, const char* rotate, Integer nvar, Integer nfac, const double fl[], Integer tdfl,
                    const double psi[], const double e[], const double r[], Integer tdr, double fs[], Integer tdfs,
                    double work[], Integer* result);

/* g03dac. weight W or U. ifail: 2, a negative weight; 3, nvar, a group or its size; 4, a singular matrix: singular[0]
   is 0 for all groups together and 1 for the group singular[1]; 5, no significance. */
XEL_API void g03daf(const char* weight, Integer n, Integer m, const double x[], Integer ldx, const Integer isx[],
                    Integer nvar, const Integer ing[], Integer ng, const double wt[], Integer nig[], double gmeans[],
                    Integer ldg, double logdet[], double r[], double* chisq, double* dof, double* prob, double work[],
                    Integer singular[], Integer* ifail);

/* Merges upper triangles of order nvar, which begin in row 0 and in the rows ipos[0], ipos[1], ... of a, into the
   first: R'R is the sum of theirs. */
XEL_API void g03daz(Integer ng, const Integer ipos[], Integer nvar, double a[], Integer lda);

/* g03dbc. equal E or U, mode S or M. ifail: 2, nvar or a singular factor. */
XEL_API void g03dbf(const char* equal, const char* mode, Integer nvar, Integer ng, const double gmeans[], Integer ldg,
                    const double r[], Integer nobs, Integer m, const Integer isx[], const double x[], Integer ldx,
                    double d[], Integer ldd, double work[], Integer* ifail);

/* g03dcc. type E or P, equal E or U, priors E, P or I. ifail: 2, nvar or the sizes; 3, the priors; 4, a singular
   factor; 5, no atypicality. */
XEL_API void g03dcf(const char* type, const char* equal, const char* priors, Integer nvar, Integer ng,
                    const Integer nig[], const double gmeans[], Integer ldg, const double r[], const double logdet[],
                    Integer nobs, Integer m, const Integer isx[], const double x[], Integer ldx, double prior[],
                    double p[], Integer ldp, Integer igrp[], Integer atypical, double atyp[], double work[],
                    Integer* ifail);

/* g03eac. update U, or I to begin anew; dist A, E or S; scale S, R, G for given ones or U for none. ifail: 2, the data.
   */
XEL_API void g03eaf(const char* update, const char* dist, const char* scale, Integer n, Integer m, const double x[],
                    Integer ldx, const Integer isx[], double s[], double d[], Integer* ifail);

/* g03ecc. method: 1 to 6 in the order of the options. ifail: 2, a negative distance; 3, the distances of the merges
   decrease. g03ecw: the distance of a cluster of nk objects from two of ni and nj that have merged, before that d1 and
   d2, theirs d3. g03ecz: the order of the dendrogram; ierr: 1, no memory. */
XEL_API void g03ecf(Integer method, Integer n, double d[], Integer ilow[], Integer ihigh[], double cd[],
                    Integer iorder[], double dord[], Integer iwk[], Integer* ifail);
XEL_API double g03ecw(Integer method, double d1, double d2, double d3, Integer ni, Integer nj, Integer nk);
typedef double (*Xel_MergeRule)(Integer method, double d1, double d2, double d3, Integer ni, Integer nj, Integer nk);
XEL_API void g03ecz(Integer n, const Integer ilow[], const Integer ihigh[], const double cd[], Integer iorder[],
                    double dord[], Integer iwk[], Integer* ierr);

/* A step of the same: g03ecx finds the closest clusters i > j, counted from 1, among those whose label isn't 0, and
   g03ecy merges them: the label of the later one becomes 0, the sizes and distances those of the new clusters. */
XEL_API void g03ecx(Integer n, const double d[], const Integer label[], Integer* i, Integer* j, double* dmin);
XEL_API void g03ecy(Integer method, Xel_MergeRule rule, Integer n, double d[], Integer label[], Integer size[],
                    Integer i, Integer j, double dmin);

/* g03efc. weight W or U. ifail: 2, the weights; 3, nvar; 4, an empty cluster; 5, maxit. */
XEL_API void g03eff(const char* weight, Integer n, Integer m, const double x[], Integer ldx, const Integer isx[],
                    Integer nvar, Integer k, double centre[], Integer ldc, const double wt[], Integer iclus[],
                    Integer csize[], double csumsq[], double cwsum[], Integer maxit, Integer iwk[], double work[],
                    Integer* ifail);

/* g03ehc. orient N, S, E or W. ifail: 2, dord. */
XEL_API void g03ehf(const char* orient, Integer n, const double dord[], double dmin, double dstep, Integer nsym,
                    char*** rows, Integer* ifail);

/* g03ejc. ifail: 2, arrays that are no tree; 3, one cluster, or one for each object; 4, equal distances. */
XEL_API void g03ejf(Integer n, const double cd[], const Integer iorder[], const double dord[], Integer* k,
                    double* dlevel, Integer iclass[], Integer* ifail);

/* g03fac. roots A or L. ifail: 2, the distances; 3, too few dimensions; 4, no eigenvalues. */
XEL_API void g03faf(const char* roots, Integer n, const double d[], Integer ndim, double x[], Integer ldx,
                    double eval[], double work[], Integer iwk[], Integer* ifail);

/* g03fcc. type T for the distances, S for their squares. err receives the code and the message. ifail: 2, no positive
   element of d; 3, max_iter; 5, no gradient; 6, another failure of the solver; 7, no memory. */
XEL_API void g03fcf(const char* type, Integer n, Integer ndim, const double d[], double x[], Integer ldx,
                    double* stress, double fit[], double wk[], Integer iwk[], Xel_Optim_Options* options, XelError* err,
                    Integer* ifail);

/* What g03fcf minimises: the stress objf of the points xv, which hold the first coordinate of all, then the second
   one and so on, and for mode 2 its gradient g. fit is that of g03fcc. idata: n, ndim, the number of missing pairs,
   1 for squares, and the rank of each pair, from 1. comm->int_data is idata, comm->real_data fit; nvar, first and
   rank aren't used. */
XEL_API void g03fcw(Integer nvar, const double xv[], double* objf, double g[], Xel_Comm* comm);
XEL_API void g03fcz_(Integer mode, Integer nvar, const double xv[], double* objf, double g[], Integer first,
                     const Integer idata[], double fit[], Integer rank[]);
/* The distances of such points in the order of g03eac, or their squares where root is false. */
XEL_API void g03fcx_(Integer n, Integer ndim, const double xv[], double dist[], Integer root);
/* The ascending numbers f closest to y; w has m elements, eps isn't used. */
XEL_API void g03fcy_(Integer m, const double y[], double f[], double eps, double w[]);

/* Takes the means of its rows and columns, which go to rowmean, from a symmetric matrix packed row by row up to the
   diagonal; mean is that of all. */
XEL_API void g03faz(Integer n, double a[], double rowmean[], double* mean);

/* The m largest eigenvalues of such a matrix, the largest first: all for roots A and ndim for L. x receives the vectors
   of ndim. flag: 3, none found. */
XEL_API void g03fay(const char* roots, const double a[], Integer n, Integer ndim, double eval[], Integer* m,
                    double diag[], double offdiag[], double tau[], Integer iblock[], Integer isplit[], double x[],
                    Integer ldx, double work[], Integer iwork[], Integer* flag);

/* g03zac. ifail: 2, nvar; 3, a scale. */
XEL_API void g03zaf(Integer n, Integer m, const double x[], Integer ldx, Integer nvar, const Integer isx[],
                    const double s[], const double loc[], double z[], Integer ldz, Integer* ifail);
/* g03zaf for column-major matrices, with the failure indicator. */
XEL_API void g03zaf_f(const Integer* n, const Integer* m, const double x[], const Integer* ldx, const Integer* nvar,
                      const Integer isx[], const double s[], const double loc[], double z[], const Integer* ldz,
                      Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
