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
/* Makes a reflection of f01qac for x of length n: x[0] becomes its value there, the rest z. A zero x has zeta = 2.
   tol: elements below it count as zeros, relative to a norm above 1. With havenorm, zeta brings the norm of x. big
   is the largest norm that counts as such. Nothing happens for n = 1. */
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
XEL_API double f01lzz(double a, double b, double least, double big);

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
/* Makes one exchange of f01atc: d[m-1] = j, and the columns j and m change places in the rows 1, ..., l, the rows j
   and m in the columns k, ..., n. */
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

/* ---- Sparse factors whose columns can be replaced ----

   A = L U for a sparse m by n matrix of nnz elements, which stand in val, rowidx and colidx in any order. Rows, columns
   and places are counted from 1 in all of these arrays. val, rowidx and colidx have la elements; fill-in and later
   replacements use what nnz leaves of them. rowperm, rowcount, rowstart, collist and rowpos have m elements, colperm,
   colcount, colstart, rowlist, colpos and colmax n. All but the last five keep the factors from call to call.

   What goes in, counted from 0 here:
     iparm[2]     columns looked at for each pivot (5)
     iparm[7]     not 0: keep the factors; 0: only find the pivots' order and the rank
     rparm[0]     the largest multiplier in L (100)           rparm[1]  the same for replacements (10)
     rparm[2]     elements up to this size count as zero      rparm[3]  the smallest pivot
     rparm[4]     the smallest pivot relative to its column   rparm[5]  growth before the arrays are compressed (3)
     rparm[6], rparm[7]  the densities at which only columns are searched (0.3) and the rest is dense (0.6)
   What comes out:
     iparm[9]     info again                                  iparm[10], [11]  columns found singular; the last of them
     iparm[12]    the la needed                               iparm[14]  replacements so far
     iparm[15]    rank                                        iparm[16], [17]  columns left at the two densities
     iparm[18]    the column with the smallest pivot          iparm[19]  columns of L
     iparm[20], [21]  elements of L and U when factorised     iparm[22], [23]  and now
     iparm[24]    the last place of U                         iparm[25]  compressions
     iparm[26]    sum of the merits                           iparm[27], [28]  columns, then rows, with one element
     rparm[9]     the largest element of A                    rparm[10], [11]  of L and U
     rparm[12], [13]  the largest and the smallest pivot      rparm[19]  the residual of the last solve

   info: 0 done; 1 singular; 3 an element outside the matrix; 4 two in one place; 7 la is too small. */
XEL_API void f01say(Integer m, Integer n, Integer* nnz, Integer la, Integer iparm[], double rparm[], double val[],
                    Integer rowidx[], Integer colidx[], Integer rowperm[], Integer colperm[], Integer colcount[],
                    Integer rowcount[], Integer colstart[], Integer rowstart[], Integer rowlist[], Integer collist[],
                    Integer rowpos[], Integer colpos[], double colmax[], Integer* info);

/* Solves with these factors, for v of m and w of n elements. mode: 1 v := L^-1 v; 2 v := L^-T v; 3 w := U^-1 v;
   4 v := U^-T w; 5 w := A^-1 v, leaving L^-1 v in v; 6 v := A^-T w. 4 and 6 use w up. info: 1 for a system without a
   solution, else 0. */
XEL_API void f01sag(Integer mode, Integer m, Integer n, double v[], double w[], Integer la, Integer iparm[],
                    double rparm[], const double val[], const Integer rowidx[], const Integer colidx[],
                    const Integer rowperm[], const Integer colperm[], const Integer colcount[],
                    const Integer rowcount[], const Integer colstart[], const Integer rowstart[], Integer* info);

/* Replaces column jrep of A. mode1: 0 if the old column is zero. mode2: 0 for a zero column; 1 for v, which becomes
   L^-1 v; 2 if v has been through that already. w is not used. info: -1, 0, 1 as the rank fell, stayed or rose; 7 la is
   too small, and the factors are lost; 8 jrep is no column. diag: the pivot looked at last; vnorm: the sum of the new
   column's elements in U. */
XEL_API void f01sbt(Integer mode1, Integer mode2, Integer m, Integer n, Integer jrep, double v[], double w[],
                    Integer la, Integer iparm[], double rparm[], double val[], Integer rowidx[], Integer colidx[],
                    Integer rowperm[], Integer colperm[], const Integer colcount[], Integer rowcount[],
                    Integer colstart[], Integer rowstart[], Integer* info, double* diag, double* vnorm);

/* Looks for a row that occurs twice in a column. Column j has colcount[j] elements from rowidx[colstart[j]-1] on;
   lastcol: m elements. info: 1 if there is one, and lerr is then its second place, lastcol[0] the column. */
XEL_API void f01saq(Integer m, Integer n, Integer nnz, const Integer rowidx[], const Integer colcount[],
                    const Integer colstart[], Integer lastcol[], Integer* lerr, Integer* info);

#ifdef __cplusplus
}
#endif

#endif
