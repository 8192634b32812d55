/* Sparse linear systems: A X = b for a large matrix A of which few elements differ from zero.

   A matrix of order n is a list of nnz entries: element (irow[k], icol[k]) is a[k], rows and columns counted from 1.
   Elements that aren't listed are zero. All functions but the first two expect the list in ascending order of rows, and
   of columns within a row, without duplicates. Of a symmetric matrix only the lower triangle is listed, icol[k] <=
   irow[k].

       f11zac(n, &nnz, a, irow, icol, Xel_SparseNsym_SumDups, Xel_SparseNsym_KeepZeros, istr, &fail);
       f11dec(Xel_SparseNsym_BiCGSTAB, Xel_SparseNsym_JacPrec, n, nnz, a, irow, icol, 0.0, b, 1, 1e-10, 1000, x, &rnorm,
              &itn, &comm, &fail);

   Hard systems converge much faster with an incomplete factorisation: f11dac, then f11dcc; for a symmetric matrix
   f11jac, then f11jcc. */
#ifndef XEL_F11_H
#define XEL_F11_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* What a solver remembers from call to call. The caller declares one for each solve and leaves it alone, but for lwreq.
   It holds no addresses, and so it may be copied. */
typedef struct Xel_Sparse_Comm {
    Integer lwreq; /* f11gac: how many elements work needs */
    Integer kind;  /* of the matrix */
    struct {
        Integer integers[20];
        double reals[20];
    } settings; /* and figures of the solve */
    struct {
        double room[80];
    } gmres, cgs, bicgstab, conjugate_gradients, lanczos, estimates;
} Xel_Sparse_Comm;

/* ---- Order ---- */

/* Sort the entries. Duplicates are added up (Xel_SparseNsym_SumDups), or all but the first removed
   (Xel_SparseNsym_RemoveDups); after that, zeros are kept (Xel_SparseNsym_KeepZeros) or removed
   (Xel_SparseNsym_RemoveZeros), and nnz >= 0 returns how many entries remain: set it before each call. istr, with n + 1
   elements, receives the number of each row's first entry, counted from 1, and nnz + 1.
     XE_NONSYMM_MATRIX, XE_SYMM_MATRIX  an entry lies outside of the matrix, or of its lower triangle
     XE_NON_ZERO_DUP                    there are duplicates, and dup is Xel_SparseNsym_FailDups. The entries are sorted
     XE_ZERO_COEFF                      there are zeros, and zero is Xel_SparseNsym_FailZeros. The entries are sorted,
                                        and duplicates treated */
XEL_API void f11zac(Integer n, Integer* nnz, double a[], Integer irow[], Integer icol[], Xel_SparseNsym_Dups dup,
                    Xel_SparseNsym_Zeros zero, Integer istr[], XelError* fail);
/* Sorts the entries as f11zac does, for the lower triangle of a symmetric matrix, with Xel_SparseSym_SumDups,
   Xel_SparseSym_RemoveDups, Xel_SparseSym_KeepZeros and Xel_SparseSym_RemoveZeros. */
XEL_API void f11zbc(Integer n, Integer* nnz, double a[], Integer irow[], Integer icol[], Xel_SparseSym_Dups dup,
                    Xel_SparseSym_Zeros zero, Integer istr[], XelError* fail);

/* ---- Solving in one call ----

   x holds a first guess, such as zeros, and returns the solution. The iteration ends as soon as the residual
   r = b - A x fulfils |r| <= tol (|b| + |A| |x|), in the maximum norm, for tol < 1; 0 stands for 1e-8, and what the
   rounding errors don't allow for as little as they do. With a singular matrix x may grow until any residual is small
   beside it. So |r| <= max(tol, 0.001) |b| is asked for as well, or within the first 20 iterations up to 0.01 |b|
   where rounding errors are as large, as in beams of a thousand elements, and |r| <= tol |b| where |A| |x| exceeds |b|
   by a factor of 1e16. A singular system whose loads don't balance may still seem solved. Leave unknowns out whose
   values are given: held by a huge diagonal element instead, they may make |b| so large that any x seems right.
   Equations in small units count little in this norm: multiply each by a factor that makes its elements as large as
   those of the others, and of a symmetric matrix row and column i, b[i], and in the end x[i] by the reciprocal root of
   element (i, i). rnorm is |r| and itn the number of iterations.
     XE_NOT_REQ_ACC     not so accurate within maxitn iterations; or nothing more to be gained by iterating, as for some
                        singular matrices. x is the last iterate, from which a second call may lead on
     XE_ACC_LIMIT       tol is out of reach, though x is reasonably accurate
     XE_INTERNAL_ERROR  the iteration broke down; another method may not

   Methods for any matrix: Xel_SparseNsym_RGMRES, restarted after m <= min(n, 50) iterations; Xel_SparseNsym_CGS, which
   doesn't use m; Xel_SparseNsym_BiCGSTAB of degree m <= min(n, 10), usually 1 to 4. */

/* Preconditioned by Xel_SparseNsym_JacPrec, by Xel_SparseNsym_SSORPrec with 0 < omega < 2, or by
   Xel_SparseNsym_NoPrec. XE_ZERO_DIAGONAL_ELEM: the first two need a diagonal without zeros. */
XEL_API void f11dec(Xel_SparseNsym_Method method, Xel_SparseNsym_PrecType precon, Integer n, Integer nnz,
                    const double a[], const Integer irow[], const Integer icol[], double omega, const double b[],
                    Integer m, double tol, Integer maxitn, double x[], double* rnorm, Integer* itn,
                    Xel_Sparse_Comm* comm, XelError* fail);
/* Preconditioned by the factors of f11dac, whose arrays are passed on as it left them; XE_INVALID_CS and
   XE_INVALID_CS_PRECOND tell that they aren't. */
XEL_API void f11dcc(Xel_SparseNsym_Method method, Integer n, Integer nnz, const double a[], Integer la,
                    const Integer irow[], const Integer icol[], const Integer ipivp[], const Integer ipivq[],
                    const Integer istr[], const Integer idiag[], const double b[], Integer m, double tol,
                    Integer maxitn, double x[], double* rnorm, Integer* itn, Xel_Sparse_Comm* comm, XelError* fail);

/* Symmetric matrices: Xel_SparseSym_CG for positive-definite ones, Xel_SparseSym_Lanczos for all.
     XE_COEFF_NOT_POS_DEF    A is not positive definite, as conjugate gradients need it
     XE_PRECOND_NOT_POS_DEF  the preconditioner is not, as both methods need it
   precon: Xel_SparseSym_JacPrec, Xel_SparseSym_SSORPrec with 0 < omega < 2 (with 0 and 2 it fails), or
   Xel_SparseSym_NoPrec. */
XEL_API void f11jec(Xel_SparseSym_Method method, Xel_SparseSym_PrecType precon, Integer n, Integer nnz,
                    const double a[], const Integer irow[], const Integer icol[], double omega, const double b[],
                    double tol, Integer maxitn, double x[], double* rnorm, Integer* itn, Xel_Sparse_Comm* comm,
                    XelError* fail);
/* With the factor of f11jac; XE_INVALID_SCS, XE_INVALID_SCS_PRECOND. */
XEL_API void f11jcc(Xel_SparseSym_Method method, Integer n, Integer nnz, const double a[], Integer la,
                    const Integer irow[], const Integer icol[], const Integer ipiv[], const Integer istr[],
                    const double b[], double tol, Integer maxitn, double x[], double* rnorm, Integer* itn,
                    Xel_Sparse_Comm* comm, XelError* fail);
#define xel_sparse_sym_chol_sol f11jcc

/* ---- Incomplete factorisations (LU, Cholesky) ----

   The factors are stored behind the entries of A. The arrays a, irow and icol come from x04bbc, and x04bdc releases
   them. They have la >= 2 nnz elements; where that isn't enough they are replaced by larger ones, and la is updated:
   set it anew for new arrays. nnzc receives the number of entries of the factors, and npivm how many pivots were too
   small and were changed: if they are many, the factors are of little use.

   lfill >= 0 keeps fill-in up to that level: 0 none, 1 what the entries of A bring about, and so on. lfill < 0 keeps
   the elements of at least dtol >= 0, relative to those of A: 0 all of them. A modified factorisation
   (Xel_SparseNsym_ModFact, Xel_SparseSym_ModFact) adds what it drops to the diagonal, which suits equations of
   diffusion, but no symmetric matrix scaled as above; an ordinary one (Xel_SparseNsym_UnModFact,
   Xel_SparseSym_UnModFact) forgets it. */

/* A = L D U for the rows ipivp and the columns ipivq of A. pstrat: they are in their own order (Xel_SparseNsym_NoPiv;
   the one for Xel_SparseNsym_ModFact), the caller's (Xel_SparseNsym_UserPiv; XE_INVALID_ROWCOL_PIVOT), the columns by
   their size (Xel_SparseNsym_PartialPiv; for unknowns in like units) or also the rows by their length
   (Xel_SparseNsym_CompletePiv). ipivp, ipivq and idiag have n elements, istr n + 1. npivm is -1 if no pivot was
   changed, but fill-in kept in some rows to avoid it; complete pivoting only.
   With lfill = -1, dtol = 0 and Xel_SparseNsym_CompletePiv this is a direct solver, whatever the units: f11dcc ends
   at once. A dtol above 0 is relative to the largest element of all of A. So first divide each row, with its element of
   b, then each column by its largest element, and in the end each x by the divisor of its column: plain matrices fail
   otherwise that converge in a few steps then.
   XE_NONSYMM_MATRIX_DUP: the entries are out of order, or duplicate. */
XEL_API void f11dac(Integer n, Integer nnz, double** a, Integer* la, Integer** irow, Integer** icol, Integer lfill,
                    double dtol, Xel_SparseNsym_Piv pstrat, Xel_SparseNsym_Fact milu, Integer ipivp[], Integer ipivq[],
                    Integer istr[], Integer idiag[], Integer* nnzc, Integer* npivm, XelError* fail);

/* A = L D L' for a symmetric matrix, whose diagonal is multiplied by 1 + dscale before. With Xel_SparseSym_ModFact take
   dscale = 0.0001: with 0, Laplace's equation on an irregular region often doesn't converge. pstrat: rows and columns
   are in their own order (Xel_SparseSym_NoPiv), the caller's in ipiv (Xel_SparseSym_UserPiv; XE_INVALID_ROW_PIVOT), or
   in one that keeps fill-in low (Xel_SparseSym_MarkPiv). ipiv has n elements, istr n + 1; comm is not used.
   XE_SYMM_MATRIX_DUP: the entries are out of order, duplicate, or above the diagonal.
   With lfill = -1, dtol = 0 and Xel_SparseSym_MarkPiv this is a direct solver for positive-definite matrices: the
   factor is that of A, and f11jcc ends at once. 250,000 unknowns on a plane grid take about 2 seconds, 25,000 of a frame
   in space about 6. */
XEL_API void f11jac(Integer n, Integer nnz, double** a, Integer* la, Integer** irow, Integer** icol, Integer lfill,
                    double dtol, Xel_SparseSym_Fact mic, double dscale, Xel_SparseSym_Piv pstrat, Integer ipiv[],
                    Integer istr[], Integer* nnzc, Integer* npivm, Xel_Sparse_Comm* comm, XelError* fail);
#define xel_sparse_sym_chol_fac f11jac

/* ---- Symmetric systems whose matrix only the caller knows ----

   The solver asks for its products with vectors, and for solutions with the preconditioner M:

       f11gac(Xel_SparseSym_CG, Xel_SparseSym_Prec, Xel_SparseSym_NoBisect, Xel_SparseSym_OneNorm,
              Xel_SparseSym_UnWeighted, Xel_SparseSym_TermLanczosCG, n, tol, maxitn, 0.0, 0.0, 0.0, 0, 0, &comm,
              &ifail);
       double* work = malloc(comm.lwreq * sizeof(double));
       irevcm = 0;                                   ( u is the first guess, v the right-hand side )
       do {
           f11gbc(&irevcm, u, v, work, comm.lwreq, &comm, &ifail);
           if (irevcm == 1) ...                      ( v = A u )
           if (irevcm == 2) ...                      ( v, so that M v = u )
       } while (irevcm != 4);                        ( u is the solution, v its residual )

   u stays as it is until the next call. To end the solve at its next test for convergence, set irevcm to 5 after
   answering; at once, to 6: Xel_SparseSym_Lanczos then returns a far worse u than it has just shown, and v = 0. */

/* Prepares a solve.
     sigcmp  how to estimate the largest eigenvalue of the preconditioned matrix: accurately, for at most maxits <=
             maxitn iterations or until its relative change is sigtol < 1 (Xel_SparseSym_Bisect; its error may be far
             larger), or in passing. sigmax > 0 is that eigenvalue, where it is known
     norm    in which convergence is tested: Xel_SparseSym_OneNorm, Xel_SparseSym_TwoNorm or Xel_SparseSym_InfNorm
     weight  Xel_SparseSym_Weighted: of a vector each of whose elements is multiplied by its weight; the weights are the
             first n elements of work
     iterm   Xel_SparseSym_TermLanczosCG: |b - A x| <= tol (|b| + |A| |x|), with the bounds above. anorm > 0 is |A|;
             otherwise it is estimated, except in the 2-norm. Xel_SparseSym_TermLanczos: by the eigenvalue instead of
             |A|; method Lanczos, 2-norm, not weighted
     tol     below 1; 0 stands for 1e-8
     monit   pauses after every monit <= maxitn iterations, if positive: irevcm is 3, u the iterate and v its residual
     ifail   0; -1 to -6, the argument of this number is invalid, or doesn't go with the others; -7 n, -8 tol, -9
             maxitn, -10 anorm, -12 sigtol, -13 maxits, -14 monit */
XEL_API void f11gac(Xel_SparseSym_Method method, Xel_SparseSym_PrecType precon, Xel_SparseSym_Bisection sigcmp,
                    Xel_SparseSym_Norm norm, Xel_SparseSym_Weight weight, Xel_SparseSym_Term iterm, Integer n,
                    double tol, Integer maxitn, double anorm, double sigmax, double sigtol, Integer maxits,
                    Integer monit, Xel_Sparse_Comm* comm, Integer* ifail);

/* Goes on with it. ifail, once irevcm is 4:
      0  converged                               6  M is not positive definite
      2  tol is out of reach, x is reasonable    7  A is not positive definite
      4  the caller set irevcm to 5              8  the caller set it to 6
      5  as XE_NOT_REQ_ACC above
     -1  irevcm is none of those codes    -5  lwork < lwreq    1  the solve has ended    3  there was no f11gac */
XEL_API void f11gbc(Integer* irevcm, double u[], double v[], double work[], Integer lwork, Xel_Sparse_Comm* comm,
                    Integer* ifail);

/* The figures of a solve that has ended or pauses: its iterations, the two sides of the last test for convergence,
   |A|, and the eigenvalue with the number of iterations behind its estimate and its last relative change. ifail 1: it
   does neither. */
XEL_API void f11gcc(Integer* itn, double* stplhs, double* stprhs, double* anorm, double* sigmax, Integer* its,
                    double* sigerr, Xel_Sparse_Comm* comm, Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
