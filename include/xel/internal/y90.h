/* The aids for test programs in the forms that take option letters by address. */
#ifndef XEL_INTERNAL_Y90_H
#define XEL_INTERNAL_Y90_H

#include "xel/y90.h"

#ifdef __cplusplus
extern "C" {
#endif

/* 1 if two characters are equal or 32 places apart, as the cases of a letter are; else 0. */
XEL_API Integer y90waf_f(const char* a, const char* b);

/* As y90shc, y90rgc and y90rdc. */
XEL_API void y90shf(const char* trans, Integer m, Integer n, const double a[], Integer tda, double b[], Integer tdb);
XEL_API void y90rgf(const char* detreq, Integer mode, Integer n, double d[], const double range[], double cond,
                    double scale, double* det, Integer* dete, Integer dist, Integer seed[]);
XEL_API void y90rdf(const char* side, const char* init, Integer m, Integer n, double a[], Integer tda, double v[],
                    double sgn[], Integer seed[]);

/* As y90rac and y90rec; as y90rbc, but column-major: element (i, j), from 0, is a[j * lda + ku + i - j]. */
XEL_API void y90raf(char kind, Integer mode, Integer intflag, Integer m, Integer n, Integer kl, Integer ku, double a[],
                    Integer tda, double d[], const double rdiag[], const double roff[], double cond, double scale,
                    double* det, Integer* dete, Integer dist, Integer seed[]);
XEL_API void y90ref(char uplo, Integer n, Integer k, Integer seed[], const double d[], double a[], Integer tda);
XEL_API void y90rbf(Integer m, Integer n, Integer kl, Integer ku, Integer seed[], const double d[], double a[],
                    Integer lda);

/* ---- Sparse matrices ---- */

/* As y90ruc, for a general matrix with singular values d: for mode 1 scale times numbers drawn from range, normal
   ones with the mean range[0] and the standard deviation range[1] - range[0]; for 2 falling from scale to scale/cond
   geometrically; else given. Rows and columns are permuted alike, or each in an order of its own for perm "R". Does
   nothing but print a line if idima is less than 2n. */
XEL_API void y90rvf(Integer mode, const char* perm, Integer n, double* dens, Integer* nnz, double a[], Integer irow[],
                    Integer icol[], Integer idima, double d[], const double range[], double cond, double scale,
                    Integer dist, Integer seed[], Integer iw[], double work[]);

/* Fill a symmetric or a general list up to dens percent by random rotations that keep its eigenvalues or singular
   values, and sort it. */
XEL_API void y90ruz(Integer n, double dens, Integer* nnz, double a[], Integer irow[], Integer icol[], Integer idima,
                    Integer seed[], double work[], Integer iw[]);
XEL_API void y90rvw(Integer n, double dens, Integer* nnz, double a[], Integer irow[], Integer icol[], Integer idima,
                    Integer seed[], double work[], Integer iw[]);

/* Parts of the filling, on entries chained by rows and columns: irow[k] is the number of the next entry in its row,
   counted from 1, or minus the row for the last one, and firstr has the first entry of each row; so do icol and
   firstc for columns. They turn lines i and j, y90rvx rows for "R" and columns for "C"; gather one in w; and store it
   again, which clears w. */
XEL_API void y90ruy(Integer n, Integer* nnz, Integer i, Integer j, double c, double s, double a[], Integer irow[],
                    Integer icol[], Integer idima, Integer firstr[], Integer firstc[], double w1[], double w2[]);
XEL_API void y90rvx(Integer n, Integer* nnz, Integer i, Integer j, double c, double s, const char* rowflag, double a[],
                    Integer irow[], Integer icol[], Integer idima, Integer firstr[], Integer firstc[], double w1[],
                    double w2[]);
XEL_API void y90rux(Integer n, Integer i, double a[], Integer irow[], Integer icol[], Integer idima, Integer firstr[],
                    Integer firstc[], double w[]);
XEL_API void y90rvy(Integer n, Integer k, const char* which, double a[], Integer irow[], Integer icol[], Integer idima,
                    Integer firstr[], Integer firstc[], double w[]);
XEL_API void y90ruw(Integer n, Integer i, Integer* nnz, double a[], Integer irow[], Integer icol[], Integer idima,
                    Integer firstr[], Integer firstc[], double w[]);
XEL_API void y90rvz(Integer n, Integer k, const char* which, Integer* nnz, double a[], Integer irow[], Integer icol[],
                    Integer idima, Integer firstr[], Integer firstc[], double w[]);

/* -1, 0 or 1 as the number at x is less than that at y, equal or neither. */
XEL_API Integer compare_ruf(const void* x, const void* y);

/* ---- Reports and printed data in other layouts, or with the arguments in another order ---- */

/* As y90hbc and y90hdc, in a second layout; y90hdf_f in capitals on standard output, with len characters of the
   title. */
XEL_API void y90hbf(const char* outfile, const char* name, Integer spare, Integer mode);
XEL_API void y90hdf(const char* outfile, Integer testno, Boolean passed, Boolean nowarn, const char* title);
XEL_API void y90hdf_f(Integer testno, Boolean passed, Boolean nowarn, const char* title, Integer len);

/* As y90prc, y90pnc, y90psc, y90ppc, y90pdc and y90pec. spare is not read. */
XEL_API void y90prf(const char* outfile, const char* title, Integer n, const double x[]);
XEL_API void y90pnf(const char* outfile, const char* title, Integer n, const Integer ix[]);
XEL_API void y90psf(const char* outfile, const char* title, const char* head1, const char* head2, Integer n,
                    const double x[], Integer spare, const double y[]);
XEL_API void y90ppf(const char* outfile, const char* title, const char* head1, const char* head2, Integer n,
                    const Integer ix[], Integer spare, const Integer iy[]);
XEL_API void y90pdf(const char* outfile, const char* form, const char* title, Integer m, Integer n, const double a[],
                    Integer tda);
XEL_API void y90pef(const char* outfile, const char* form, const char* title, const char* head1, const char* head2,
                    Integer m, Integer n, const double a[], Integer tda, const double b[], Integer tdb);

/* Column-major matrices, and two vectors, on standard output, in layouts of their own. Titles have at most 76
   characters, but 156 for y90pdf_f; the lengths of the texts follow at the end where they are taken. */
XEL_API void y90pdf_f(const char* form, const char* title, Integer m, Integer n, const double a[], Integer lda,
                      Integer spare, Integer titlelen);
XEL_API void y90pvf_f(const char* form, const char* title, Integer m, Integer n, const Integer ia[], Integer lda);
XEL_API void y90pef_f(const char* form, const char* title, const char* head1, const char* head2, Integer m, Integer n,
                      const double a[], Integer lda, const double b[], Integer ldb, Integer spare, Integer titlelen,
                      Integer head1len, Integer head2len);
XEL_API void y90pwf_f(const char* form, const char* title, const char* head1, const char* head2, Integer m, Integer n,
                      const Integer ia[], Integer lda, const Integer ib[], Integer ldb);
XEL_API void y90pmf_f(const char* title, const char* head1, const char* head2, Integer n, const Complex x[],
                      Integer incx, const Complex y[], Integer incy);

/* Do nothing. */
XEL_API void y90aaf_f(void);
XEL_API void y90abf_f(void);

#ifdef __cplusplus
}
#endif

#endif
