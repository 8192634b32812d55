/* Workers of the sparse solvers. Matrices are listed as in xel/f11.h; entries are numbered from 1 where their numbers
   are stored. */
#ifndef XEL_INTERNAL_F11_H
#define XEL_INTERNAL_F11_H

#include "xel/f11.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Lists of entries ---- */

/* Sort by columns (f11zby) or by rows (f11zbz); entries with the same one keep their order. istr receives where each
   begins, as n + 1 numbers; iwork has n elements. ierr: 0, or 222 when there is no memory and nothing has changed. */
XEL_API void f11zby(Integer n, Integer nnz, double a[], Integer irow[], Integer icol[], Integer istr[], Integer iwork[],
                    Integer* ierr);
XEL_API void f11zbz(Integer n, Integer nnz, double a[], Integer irow[], Integer icol[], Integer istr[], Integer iwork[],
                    Integer* ierr);

/* Checks a list; sym TRUE: the lower triangle of a symmetric matrix. code: 0; 1, n < 1; 2, nnz < 1; 3, more entries
   than places; else that of the first bad entry, whose number is ipos: 4, its row is out of range; 5, its column; 6, it
   is out of order; 7, a duplicate. */
XEL_API void f11jaz(Integer n, Integer nnz, const Integer irow[], const Integer icol[], Boolean sym, Integer* ipos,
                    Integer* code);

/* Link the entries with the same key, from kmin to kmax: head receives the first of each key, or 0, next the one after
   each entry, and minus the key for the last. tail is scratch. f11jax: keys from 1 to n, replaced by the links. */
XEL_API void f11daz(Integer m, const Integer key[], Integer kmin, Integer kmax, Integer head[], Integer next[],
                    Integer tail[]);
XEL_API void f11jax(Integer nnz, Integer n, Integer ichain[], Integer ifirst[], Integer ilast[]);

/* The row of entry p, where rs are the row starts of f11zac. */
XEL_API void f11dax(Integer n, const Integer rs[], Integer p, Integer* row);

/* Brings the diagonal elements of the first count entries to the front, in order, adds those that are missing as zeros
   and multiplies all by 1 + dscale. iwork has n elements. ierr 1: they would be more than limit; nothing has
   changed. */
XEL_API void f11jaw(Integer n, Integer* count, double a[], Integer limit, Integer irow[], Integer icol[], double dscale,
                    Integer iwork[], Integer* ierr);

/* ---- Products ---- */

/* y := A x for trans "N", A' x for "T"; f11xec: A x for the lower triangle of a symmetric matrix. check "C": looks at
   the list first; "N": not, and its order doesn't matter. ierr: 0; 1, an option is unknown; 2, n or nnz is impossible;
   3, the list is invalid. */
XEL_API void f11xaf(const char* trans, Integer n, Integer nnz, const double a[], const Integer irow[],
                    const Integer icol[], const char* check, const double x[], double y[], Integer* ierr);
XEL_API void f11xec(Integer n, Integer nnz, const double a[], const Integer irow[], const Integer icol[],
                    Xel_SparseSym_CheckType check, const double x[], double y[], Integer* ierr);

/* ---- Preconditioners: x solves M x = y, and is another array ---- */

/* Precondition by the factors of f11dac, where trans "T" solves M' x = y, and by that of f11jac. The check covers
   all that is used as an index. ierr: 0; 1, an option is unknown; 2, n < 1; 3, the factors are damaged; no memory,
   222 for f11dbf and 4 for f11jbc. */
XEL_API void f11dbf(const char* trans, Integer n, const double a[], Integer la, const Integer irow[],
                    const Integer icol[], const Integer ipivp[], const Integer ipivq[], const Integer istr[],
                    const Integer idiag[], const char* check, const double y[], double x[], Integer* ierr);
XEL_API void f11jbc(Integer n, const double a[], Integer la, const Integer irow[], const Integer icol[],
                    const Integer ipiv[], const Integer istr[], Xel_SparseSym_CheckType check, const double y[],
                    double x[], Integer* ierr);

/* Precondition by symmetric successive over-relaxation. istr: the row starts of f11zac or f11zbc; idiag: the numbers
   of the diagonal elements; rdiag: their reciprocals. trans 0: M x = y; 1: M' x = y. nnz and irow are not used. */
XEL_API void f11ddz(Integer trans, Integer n, Integer nnz, const double a[], const Integer irow[], const Integer icol[],
                    const Integer istr[], const Integer idiag[], const double rdiag[], double omega, const double y[],
                    double x[]);
XEL_API void f11jdz(Integer n, Integer nnz, const double a[], const Integer icol[], const Integer istr[],
                    const double rdiag[], double omega, const double u[], double v[]);

/* ---- Solvers for general matrices that only the caller knows ---- */

/* Prepares a solve, as f11gac does for a symmetric matrix. Of the texts the first letter counts.
     method  "R" GMRES, restarted after m <= min(n, 50) iterations; "C" CGS, without m; "B" Bi-CGSTAB of degree m <=
             min(n, 10)
     precon  "P" with a preconditioner, "N" without
     norm    "1", "I" for the maximum norm, "2"; weight: "W", the first n elements of work are weights, or "N"
     iterm   1: |b - A x| <= tol (|b| + |A| |x|), where anorm is |A|, or not positive to have it estimated, but for the
             2-norm. 2: by sigmax, the largest singular value of the preconditioned matrix, instead; norm "2" without
             weights, and only GMRES estimates it
     lwreq   returns how many elements work needs
     ifail   0, or minus the number of the argument that is invalid or doesn't go with the others */
XEL_API void f11baf(const char* method, const char* precon, const char* norm, const char* weight, Integer iterm,
                    Integer n, Integer m, double tol, Integer maxitn, double anorm, double sigmax, Integer monit,
                    Integer* lwreq, Xel_Sparse_Comm* comm, Integer* ifail);

/* Goes on with it, as f11gbc does. irevcm may also be -1: v = A' u. ifail 6: the method broke down. */
XEL_API void f11bbf(Integer* irevcm, double u[], double v[], double work[], Integer lwork, Xel_Sparse_Comm* comm,
                    Integer* ifail);

/* The figures of a solve that has ended or pauses, as f11gcc. */
XEL_API void f11bcf(Integer* itn, double* stplhs, double* stprhs, double* anorm, double* sigmax, Xel_Sparse_Comm* comm,
                    Integer* ifail);

/* ---- Pieces of the solvers ---- */

/* Keeps the settings of a solve, 20 numbers of each kind, in its record. job 1: stores them for a solve to begin; 2:
   returns them, and begins; 3: stores them after a step; 4: returns them if there are figures to be had. ierr 1: the
   record isn't ready for that. */
XEL_API void f11baz(Integer job, Integer isave[], double rsave[], Xel_Sparse_Comm* comm, Integer* ierr);

/* The methods: GMRES, CGS, Bi-CGSTAB; conjugate gradients, Lanczos. The settings are those of f11baz, and the other
   arguments those of f11bbf; to end a solve, irevcm is 10 times the last request, or 100 times to end it at once. */
XEL_API void f11bbz(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[],
                    Integer lwork, Xel_Sparse_Comm* comm, Integer* ierr);
XEL_API void f11bbt(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[],
                    Integer lwork, Xel_Sparse_Comm* comm, Integer* ierr);
XEL_API void f11bbp(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[],
                    Integer lwork, Xel_Sparse_Comm* comm, Integer* ierr);
XEL_API void f11gbz(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[],
                    Integer lwork, Xel_Sparse_Comm* comm, Integer* ierr);
XEL_API void f11gby(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[],
                    Integer lwork, Xel_Sparse_Comm* comm, Integer* ierr);

/* A norm of x. inorm 0: the sum of the magnitudes; 1: the largest one; 2: the 2-norm; 3, 4, 5: the same of the products
   with w. comm is not used. */
XEL_API double f11bbu(Integer inorm, Integer n, const double x[], const double w[], Xel_Sparse_Comm* comm);

/* Estimates the norm of a matrix that is known by its products: the largest column sum, or the largest row sum unless
   inorm is 0 or 3. Call it with idle TRUE first; as long as that comes back as FALSE, put A x into v if kase is 1, A' x
   if it is -1, and call it again with all else unchanged. isgn has n elements. */
XEL_API void f11bby(Boolean* idle, Integer* kase, Integer inorm, double* est, Integer n, double isgn[], double x[],
                    double v[], Xel_Sparse_Comm* comm);

/* Follows the largest magnitude among the eigenvalues of a tridiagonal matrix that grows. To start, mode is -1 (a
   bound) or -2 (by bisection), its how often it will grow at most, alpha its first diagonal element and beta the
   relative error allowed. Then alpha is the next one and beta the element beside it. mode comes back as 1 or 2, 0 when
   sigmax is final, -1 when the estimate failed; its counts the updates by bisection, and sigerr is the relative error.
   d has one element more than its, e2 as many. */
XEL_API void f11gbw(Integer* mode, Integer* its, double alpha, double beta, double d[], double e2[], double* sigmax,
                    Xel_Sparse_Comm* comm, double* sigerr);
/* How many of its eigenvalues lie below x, for an order m, the diagonal d and the squares e2 beside it. pivmin replaces
   a pivot of zero. */
XEL_API Integer f11gbt(Integer m, double pivmin, const double d[], const double e2[], double x);

#ifdef __cplusplus
}
#endif

#endif
