/* Workers of the dense matrix operations: transformations that eigenvalue solvers stand on. Matrices are row-major with
   a trailing dimension, the distance between rows. Nothing is checked. */
#ifndef XEL_INTERNAL_F01_H
#define XEL_INTERNAL_F01_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Orthogonal factorisations, besides those of f01.h ---- */

/* The operations of f01qcc and f01qdc on column-major matrices with the leading dimensions lda and ldb. trans begins
   with N, T or C, wheret with I (the scalars are on the diagonal of a) or S. work is not used. ifail: 0, or -1 when an
   argument was refused or there is no memory. The lengths of the texts come last. */
XEL_API void f01qcf_f(Integer m, Integer n, double a[], Integer lda, double zeta[], Integer* ifail);
XEL_API void f01qdf_f(const char* trans, const char* wheret, Integer m, Integer n, const double a[], Integer lda,
                      const double zeta[], Integer ncolb, double b[], Integer ldb, double work[], Integer* ifail,
                      Integer trans_len, Integer wheret_len);

/* The factorisation of f01qcc, for any m and n, with interchanges of columns: before step k, from 0 on, the columns k
   and perm[k] - 1 change places. That one is chosen whose rows k, ..., m-1 have the largest norm ("C"), or the largest
   relative to the whole column ("S"). zeta: min(m, n) scalars, and n elements of room. work: 2 n elements. ifail: 0, or
   -1 when an argument was refused. */
XEL_API void f01qfc(const char* pivot, Integer m, Integer n, double a[], Integer tda, double zeta[], Integer perm[],
                    double work[], Integer* ifail);

/* A = Q (R; 0) for m >= n >= 1 by reflections P = I - u u'/zeta, u = (zeta, z), 1 <= zeta <= 2, whose tiny elements are
   zeros. c receives R and beneath it each z; it may be a. zeta has n elements; the last one is 0 when m = n. A success
   is not reported. */
XEL_API void f01qac(Integer m, Integer n, const double a[], Integer tda, double c[], Integer tdc, double zeta[],
                    XelError* fail);
/* Such a reflection for x of length n: x[0] becomes its value there, the rest z. A zero x has zeta = 2. tol: elements
   below it count as zeros, relative to a norm above 1. With havenorm, zeta brings the norm of x. big is the largest
   norm that counts as such. Nothing happens for n = 1. */
XEL_API void f01qay(Integer n, double x[], Boolean havenorm, double* zeta, double tol, double rtsmall, double big);
/* y := P y; u holds z from u[1] on. */
XEL_API void f01qaz(Integer n, const double u[], double zeta, double y[]);
/* beta + x'y, or beta - x'y unless add; x := x - alpha y. With check, products that would underflow are left out. nn is
   not used. */
XEL_API double f01qax(Integer nn, Integer n, double beta, Boolean add, const double x[], const double y[],
                      Boolean check);
XEL_API void f01qaw(Integer n, double x[], double alpha, const double y[], Boolean check);
XEL_API void f01qaw_f(Integer n, double x[], double alpha, const double y[], Boolean check);

/* ---- Reductions by plane rotations, each kept as its tangent t = s/c in the place of the element it removed ---- */

/* A = (R 0) P' for 1 <= m <= n. c receives R; it may be a. The element (k, j) outside of R was removed by a rotation of
   the columns k and j; work is not used. */
XEL_API void f01qbc(Integer m, Integer n, const double a[], Integer tda, double c[], Integer tdc, double work[],
                    XelError* fail);

/* B = Q' A P for an upper triangular A of order n and an upper bidiagonal B, whose diagonal goes to d and the one above
   it to e[1], ..., e[n-1]. c receives B and above it the rotations of the columns, with wantq also those of the rows
   beneath it; it may be a. wantb: b := Q' b. wanty: Y := Y Q for a Y with ly rows. wantz: Z := P' Z for a Z with ncz
   columns. What is not wanted is not touched. For n = 1 a success is not reported. */
XEL_API void f01lzc(Integer n, const double a[], Integer tda, double c[], Integer tdc, Boolean wantb, double b[],
                    Boolean wantq, Boolean wanty, double y[], Integer tdy, Integer ly, Boolean wantz, double z[],
                    Integer tdz, Integer ncz, double d[], double e[], XelError* fail);

/* The rotation (c, s) of a tangent, which counts as s itself below sqteps, and as 1/c above rsqtps; from big on c =
   0. */
XEL_API void f01lzw(double t, double* c, double* s, double sqteps, double rsqtps, double big);
/* Applies a rotation to each pair (x[j-1], x[j]), the last one first; c[0] and s[0] are not read. */
XEL_API void f01lzx(Integer n, const double c[], const double s[], double x[]);
/* (x, y) := (c x + s y, c y - s x) */
XEL_API void f01lzy(Integer n, double c, double s, double x[], double y[]);
/* b/a: 0 when it would underflow, and big with the sign of b when it would overflow. */
XEL_API double f01lzz(double a, double b, double small, double big);

/* ---- Reduction to a symmetric tridiagonal matrix T: d receives its diagonal, e[1], ..., e[n-1] what is beneath it,
   and e[0] = 0. The lower triangle of A is read ---- */

/* A real symmetric A. f01agc leaves the vectors of the reflections beneath the diagonal of a and returns the squares of
   e in e2, unless that is e itself. f01ajc leaves a alone and returns in z the orthogonal Q with T = Q' A Q. */
XEL_API void f01agc(Integer n, double a[], Integer tda, double d[], double e[], double e2[]);
XEL_API void f01ajc(Integer n, const double a[], Integer tda, double d[], double e[], double z[], Integer tdz);

/* A Hermitian A, replaced by the unitary Z with T = Z' A Z. tr and ti are not used. Without memory for 2 n complex
   numbers d becomes NaN. */
XEL_API void f01bcc(Integer n, Complex a[], Integer tda, double d[], double e[], double tr[], double ti[]);

/* (pr, pi) := A (ur, ui) for a Hermitian matrix of order l, whose diagonal is used as it is stored. */
XEL_API void f01bcz(Integer l, const Complex a[], Integer tda, const double ur[], const double ui[], double pr[],
                    double pi[]);
/* (yr, yi) := (yr, yi) + A' x, where A has m rows and ncol columns and its elements are conjugated. */
XEL_API void f01bcy(Integer m, Integer ncol, const Complex a[], Integer tda, const Complex x[], Integer incx,
                    double yr[], double yi[]);

/* ---- Reduction of a general matrix to upper Hessenberg form H by elimination. Rows and columns count from 1; those
   before low and after high hold isolated eigenvalues, where the matrix is upper triangular. What ends in _f takes
   column-major matrices ---- */

/* Balances A. Exchanges isolate eigenvalues, then powers of ib make the rows low, ..., high as large as their columns;
   high is less than low when all are isolated. d: the factors for these rows, elsewhere the row and column that changed
   places with this one. */
XEL_API void f01atc(Integer n, Integer ib, double a[], Integer tda, Integer* low, Integer* high, double d[]);
XEL_API void f01aty_f(Integer n, Integer ib, double a[], Integer lda, Integer* low, Integer* high, double d[]);
/* One exchange: d[m-1] = j, and the columns j and m change places in the rows 1, ..., l, the rows j and m in the
   columns k, ..., n. */
XEL_API void f01atz(Integer m, double a[], Integer tda, double d[], Integer l, Integer k, Integer n, Integer j);
XEL_API void f01atz_f(Integer m, double a[], Integer lda, double d[], Integer l, Integer k, Integer n, Integer j);
/* Turns the m eigenvectors in z, whose rows belong to the balanced matrix, into those of the original one. */
XEL_API void f01auc(Integer n, Integer low, Integer high, Integer m, const double d[], double z[], Integer tdz);

/* Leaves H in a, and beneath its subdiagonal the multipliers. intch[j-1] is the row that changed places with row j, for
   j = low + 1, ..., high. f01apc makes of them, given as h, the V with A V = V H. */
XEL_API void f01akc(Integer n, Integer low, Integer high, double a[], Integer tda, Integer intch[]);
XEL_API void f01akz_f(Integer n, Integer low, Integer high, double a[], Integer lda, Integer intch[]);
XEL_API void f01apc(Integer n, Integer low, Integer high, const Integer intch[], const double h[], Integer tdh,
                    double v[], Integer tdv);

/* ---- Reduction of A x = lambda B x, with a symmetric A and a symmetric positive-definite B = L L', whose upper
   triangles are read ---- */

/* Leaves L beneath the diagonal of b and its diagonal in dl, and the lower triangle of L^-1 A L^-T in a.
   XE_NOT_POS_DEF: B is not positive-definite. */
XEL_API void f01aec(Integer n, double a[], Integer tda, double b[], Integer tdb, double dl[], XelError* fail);
/* Multiplies the columns m1, ..., m2 of z, counted from 1, by L^-T. */
XEL_API void f01afc(Integer n, Integer m1, Integer m2, double b[], Integer tdb, double dl[], double z[], Integer tdz);

/* ---- Symmetric matrices ---- */

/* The refined inverse of f01acc (xel/f01.h), to 2 eps. ifail: 1, not positive-definite; 2, the refinement diverges. */
XEL_API void f01acz(Integer n, double eps, double a[], Integer tda, double b[], Integer tdb, double z[], Integer* iter,
                    Integer* ifail);
/* f01adc for a column-major array with n columns, ia > n apart; returns ifail. 1: not positive-definite; 2: an illegal
   argument. */
XEL_API Integer f01adf_f(Integer n, double a[], Integer ia, Integer* ifail);
/* f01bqc (xel/f01.h), where k or ifail is the row, from 1 on, or 0. The fourth argument is not used. */
XEL_API void f01bqz(Integer n, double* eps, double l[], Integer lh, double d[], Integer* k);
XEL_API void f01bqz_f(Integer n, double* eps, double l[], Integer lh, double d[], Integer* ifail);

/* ---- Copies ---- */

/* b receives len elements of a column-major array with columns ld apart: the first m of row start (from 1 on), then
   those of the next row, and so on. f01brh takes them back, f01brk and f01brl do the same with integers. */
XEL_API void f01brg(const double a[], Integer start, Integer m, Integer ld, double b[], Integer len);
XEL_API void f01brh(double a[], Integer start, Integer m, Integer ld, const double b[], Integer len);
XEL_API void f01brk(const Integer a[], Integer start, Integer m, Integer ld, Integer b[], Integer len);
XEL_API void f01brl(Integer a[], Integer start, Integer m, Integer ld, const Integer b[], Integer len);
/* The row-major matrix a with rows ld apart receives b, whose rows have no gaps; f01brj does the reverse. The fifth
   argument is not used. */
XEL_API void f01bri(const double b[], double a[], Integer rows, Integer cols, Integer spare, Integer ld);
XEL_API void f01brj(double b[], const double a[], Integer rows, Integer cols, Integer spare, Integer ld);

/* ---- Tridiagonal matrices ---- */

/* P (T - lambda I) = L U for a general tridiagonal T of order n with the diagonal a; b holds what is above it and c
   what is beneath it, each from its second element on. U takes a, b and, from the third element on, d; L takes c. in[k]
   tells whether the rows k and k + 1 changed places; in[n-1] is the first step, from 1 on, with a pivot that tol (or
   the machine precision) makes negligible, or 0. ifail is 1 for n < 1. f04lef solves with it. */
XEL_API void f01lef(Integer n, double a[], double lambda, double b[], double c[], double tol, double d[], Integer in[],
                    Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
