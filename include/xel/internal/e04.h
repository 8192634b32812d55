/* The workers under the optimisers. Where nothing else is said they check nothing and report nothing. */
#ifndef XEL_INTERNAL_E04_H
#define XEL_INTERNAL_E04_H

#include "xel/e04.h"
#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Options from files ----

   Each solver has a pair: one function tells whether a word of length characters is an option that a file can set, and
   stores its number (0: unknown); the other one looks at the value that a file gave to the option with that number. It
   lists it through outrec as printctl says, or reports it to fail, if given, and unsets the option. */
#define XEL_OPTION_FILE_WORKERS(match, assign)                                           \
    XEL_API Boolean match(const char* token, Integer length, Integer* option);           \
    XEL_API void assign(Integer option, Xel_Optim_Options* options, Xel_OutFile* outrec, \
                        const Xel_PrintControl* printctl, XelError* fail);
XEL_OPTION_FILE_WORKERS(e04xxp, e04xyp) /* e04ccc */
XEL_OPTION_FILE_WORKERS(e04xxs, e04xys) /* e04dgc */
XEL_OPTION_FILE_WORKERS(e04xxt, e04xyt) /* e04fcc */
XEL_OPTION_FILE_WORKERS(e04xxu, e04xyu) /* e04gbc */
XEL_OPTION_FILE_WORKERS(e04xxv, e04xyv) /* e04jbc */
XEL_OPTION_FILE_WORKERS(e04xxw, e04xyw) /* e04kbc */
XEL_OPTION_FILE_WORKERS(e04xxm, e04xym) /* e04lbc */
XEL_OPTION_FILE_WORKERS(e04xxx, e04xyx) /* e04mfc */
XEL_OPTION_FILE_WORKERS(e04xxj, e04xyj) /* e04mzc */
XEL_OPTION_FILE_WORKERS(e04xxq, e04xyq) /* e04ncc */
XEL_OPTION_FILE_WORKERS(e04xxy, e04xyy) /* e04nfc */
XEL_OPTION_FILE_WORKERS(e04xxk, e04xyk) /* e04nkc */
XEL_OPTION_FILE_WORKERS(e04xxr, e04xyr) /* e04ucc */
XEL_OPTION_FILE_WORKERS(e04xxn, e04xyn) /* e04unc */
XEL_OPTION_FILE_WORKERS(e04xxo, e04xyo) /* e04ugc */
XEL_OPTION_FILE_WORKERS(e04xxl, e04xyl) /* e04xac */
#undef XEL_OPTION_FILE_WORKERS

/* Writes into message, of 512 characters, that the solver doesn't take the named value of this option, and unsets it. */
XEL_API void e04xya(Integer option, Xel_Optim_Options* options, char* message);

/* ---- Quadratic programs ---- */

/* A Xel_HessianProduct: what e04nfc does without a function. comm->solver_data tells how h holds H, while e04nfc runs. */
XEL_API void e04nfu(Integer n, Integer jthcol, const double h[], Integer tdh, const double x[], double hx[],
                    Xel_Comm* comm);

/* ---- The factors of a working set ----

   kx numbers the variables from 1, the nfree free ones first. Q, nfree by nfree, belongs to these in this order; its
   first nz columns are Z, the others Y. It is the identity, and not read, where unitq is TRUE. Matrices are by rows. */

/* v := a product with Q. In the natural order of the variables, from coordinates that v holds in the order of the
   columns, with those of fixed variables behind them: 1, Z v and 0 for fixed variables; 2, Y v; 3, Q v. The way back:
   4, Z'v; 5, Y'v; 6, Q'v; 7 and 8, as 5 and 6 without the fixed variables. What a mode doesn't name stays. w: n
   elements to work with. */
XEL_API void e04nbw(Integer mode, Integer n, Integer nz, Integer nfree, Integer ldq, Boolean unitq, const Integer kx[],
                    double v[], const double q[], double w[]);

/* Solves T z = x (mode 1) or T'z = x, where T of order n has zeros above the diagonal from its lower left to its upper
   right corner. */
XEL_API void e04nbt(Integer mode, Integer ldt, Integer n, const double t[], double x[]);

/* R, of nrank rows and n columns, is upper triangular. It becomes the triangular factor for its columns i and j > i,
   counted from 1, exchanged; or for R + v w', where v and w have lenv and lenw elements, and v is used up. The
   rotations of its rows are applied to the nu columns of u, n elements apart. c and s: n elements each to work with. */
XEL_API void e04nbu(Integer n, Integer nu, Integer nrank, Integer ldr, Integer i, Integer j, double r[], double u[],
                    double c[], double s[]);
XEL_API void e04nbv(Integer n, Integer nu, Integer nrank, Integer ldr, Integer lenv, Integer lenw, double r[],
                    double u[], double v[], const double w[], double c[], double s[]);

/* The factor of Q'HQ becomes that of H, for the variables in their natural order (mode H) or in that of kx (P). wrk: n
   elements to work with; zeta isn't used. err: XE_ALLOC_FAIL without memory. */
XEL_API void e04ncg(const char* mode, Boolean unitq, Integer nfree, Integer n, Integer nrank, Integer ldq, Integer ldr,
                    const Integer kx[], double r[], const double zy[], double wrk[], double zeta[], XelError* err);

/* ---- Violated constraints ---- */

/* Of bl <= (x, A x) <= bu, those with a state up to 0 get the state -2 or -1 if they are below or above by more than
   featol, else 0. ninf: how many; sinf: the sum of the violations, each times wtinf; gradient: that of sinf. */
XEL_API void e04mfh(Integer n, Integer nclin, Integer tda, Integer state[], double inf_bound, Integer* ninf,
                    double* sinf, const double bl[], const double bu[], const double a[], const double featol[],
                    double gradient[], const double x[], const double wtinf[]);

/* ---- Sparse programs ----

   The variables are the n columns of A and then, for each of the m rows A x - s = 0, its slack s, whose column is that
   of -I. Rows, columns and variables are numbered from 1, as are the ne places in a and ha: column j has the elements a
   and the rows ha from ka[j - 1] up to the place before ka[j]; nka is n + 1. States: 0 nonbasic at the lower bound, 1
   at the upper one, 2 superbasic, 3 basic; inside the solvers also 4 nonbasic with equal bounds, -1 nonbasic between
   them. */

/* The states of nb variables: for Xel_StatesInternal those of the nonbasic ones are found from x; for
   Xel_StatesExternal 4 and -1 become 0. */
XEL_API void e04nlu(Integer job, Integer nb, const double bl[], const double bu[], Integer vstate[], const double x[]);

/* The largest distance from x to a bound that it violates, and the first of the nv variables with it; 0 if there is
   none. */
XEL_API void e04nmk(Integer nv, const double bl[], const double bu[], const double x[], double* viol, Integer* jviol);

/* The same for reduced costs rc whose sign lets the objective fall, or that aren't zero between the bounds. Equal
   bounds don't count, nor does the variable jobj (0: all do). */
XEL_API void e04nms(Integer nv, Integer jobj, const double bl[], const double bu[], const double rc[], const double x[],
                    double* dinf, Integer* jdinf);

/* Puts the nbs variables of bslist, m basic and then the superbasic ones, into the order of pivots perm: the first m
   become basic, the others superbasic. nswap: how many of these weren't; if none, they keep their order. bswork: nbs
   elements to work with; nb and ssave aren't used. */
XEL_API void e04nmt(Integer nbs, Integer m, Integer nb, Integer vstate[], const Integer perm[], Integer bslist[],
                    Integer ssave[], Integer bswork[], Integer* nswap);

/* y, of m elements, := the column of variable j. */
XEL_API void e04nmy(Integer j, Integer m, Integer n, Integer ne, Integer nka, const double a[], const Integer ha[],
                    const Integer ka[], double y[]);

/* Copies the k elements of packed to those of full that list numbers; with scatter FALSE, back. nfull isn't used. */
XEL_API void e04nmz(Boolean scatter, Integer k, Integer nfull, const Integer list[], double packed[], double full[]);

/* name := that of variable j in listings: its first 8 characters in crnames, or if that is NULL one made from its
   number; the row iobj is the objective, 0: none. */
XEL_API void e04nkk(Integer j, Integer iobj, Integer n, char* const crnames[], char name[9]);

/* text := how listings call the outcome k: 0 proceeding, 1 optimal, 2 weak, 3 unbounded, 4 infeasible, 5 too many
   iterations, 6 an error. kind: Xel_SparseFP, Xel_SparseLP or Xel_SparseQP. */
XEL_API void e04nkn(Integer kind, Integer k, char text[13]);

/* y := beta y + alpha A x ("No transpose") or beta y + alpha A'x ("Transpose"), with the rows and columns for which x
   and y have elements. In A x, factors alpha x_j up to tolz count as zero. */
XEL_API void e04ugv(const char* trans, double tolz, Integer ne, Integer nka, const double a[], const Integer ha[],
                    const Integer ka[], double alpha, const double x[], Integer lenx, double beta, double y[],
                    Integer leny);

/* Makes a direction dx keep within the bounds of x with a step of h > 0: where it leaves them it turns round, or
   becomes zero, as it does between equal bounds. count: its elements that aren't zero. */
XEL_API void e04ukg(Integer n, const double bl[], const double bu[], const double x[], double h, double dx[],
                    Integer* count);

/* Solves R z = x ("R ") or R'z = x ("Rt") into x, for an upper triangle R of order ns, packed by columns. */
XEL_API void e04uks(const char* kind, const double r[], Integer ns, double x[]);

/* ---- Checks of derivatives ---- */

/* a and b := the two directions of n elements along which derivatives are checked. They are the same at each call,
   orthogonal, and b has no zero element; a is zero for n = 1. */
XEL_API void e04hcz(Integer n, double a[], double b[]);

/* g := the gradient 2 J' f of the sum of squares f' f, where J, m by n with rows tdfjac apart, is the Jacobian of f. */
XEL_API void e04hez(Integer m, Integer n, const double f[], const double fjac[], Integer tdfjac, double g[]);

/* Initialise a derivative-check record with its arrays: for n variables, ncnlin nonlinear constraints and one objective
   or m residuals. FALSE: no memory. e04xcp frees the arrays. */
XEL_API Boolean e04xbp(Integer n, Integer ncnlin, Xel_Deriv_Check* chk);
XEL_API Boolean e04xbq(Integer m, Integer n, Integer ncnlin, Xel_Deriv_Check* chk);
XEL_API void e04xcp(Xel_Deriv_Check* chk);

/* Print what is in such a record. g or fjac, and conjac: the caller's derivatives at x. */
XEL_API void e04xap(Xel_CheckSpec spec, Integer n, const double x[], const double g[], Integer ncnlin,
                    const double conjac[], Integer tdconjac, const Xel_Deriv_Check* chk, Xel_OutFile* outfile);
XEL_API void e04upg(Xel_CheckSpec spec, Integer m, Integer n, const double x[], const double fjac[], Integer tdfjac,
                    Integer ncnlin, const double conjac[], Integer tdconjac, const Xel_Deriv_Check* chk,
                    Xel_OutFile* outfile);

/* ---- The search for a difference interval, one call after the other ----

   The caller passes f(x), f(x + h) and f(x + 2h) for the h that he is given, until done. Before the first call: first
   TRUE, iter, cdest and sdest 0, hopt a first estimate and h a first trial.
     abs_err, rel_prec  the errors of f
     cdest, fdest       the derivative by central and by forward differences; sdest: the second derivative
     hopt, h_central    the intervals for them; errbnd: the error of fdest
     inform             0 fine, or f seems to be: 1 constant, 2 linear or odd, 3 too nonlinear, 4 nearly flat */
typedef struct Xel_FD_State {
    double cd_keep, fd_keep, h_keep, h_prev, h_factor, sd_keep, ce1big, ce2big, te2big;
} Xel_FD_State;
XEL_API void e04xaz(Boolean debug, Boolean* done, Boolean* first, double abs_err, double rel_prec, double fx,
                    Integer* inform, Integer* iter, Integer iter_limit, double* cdest, double* fdest, double* sdest,
                    double* errbnd, double f1, double f2, double* h, double* hopt, double* h_central, Xel_FD_State* st);

/* ---- Searches for a step along a direction, one call after the other ----

   The caller passes the function's value at alfa as ftry (and its slope as gtry), starting with first TRUE and alfa a
   first estimate, until done. imprvd: that value is the best so far; it is kept in alfbst, fbest (and gbest).
     alfmax, alfsml     the longest step, and the shortest of interest
     epsaf              the error of f
     tolabs, tolrel     steps are evaluated tolrel * alfa + tolabs apart; tolabs shrinks as far as toltny
   e04ucj and e04uck search a function that is 0 at 0, has the slope g0 there, and whose sufficient fall is subtracted
   already; a slope up to targtg will do. maxf: the most values, numf counts them. inform: 1 found; 2 found at alfmax;
   3 a better step only; 4 no room; 5 below alfsml; 6 nothing better; 7 too many values; 8 alfmax or g0 is refused.
   e04uc0 and e04uc1 search the objective itself, which is oldf with the slope oldg at 0; a slope up to eta * |oldg|
   will do. xtry is theirs to keep. inform: the same but for 7, a refusal. */
typedef struct Xel_StepSearch_Work {
    Boolean braktd, crampd, extrap, moved, wset, vset;
    Integer nsamea, nsameb;
    double a, b, xtry, factor, xw, fw, tolmax, gw, fa, xv, fv;
} Xel_StepSearch_Work;
typedef struct Xel_StepSearch_State {
    Boolean braktd, crampd, extrap, moved, wset, vset;
    Integer numf, nsamea, nsameb;
    double a, b, alfuzz, factor, xw, fw, tolmax, rtmin, gw, fa, xv, fv;
} Xel_StepSearch_State;
XEL_API void e04ucj(Boolean* first, Boolean debug, Boolean* done, Boolean* imprvd, Integer* inform, Integer maxf,
                    Integer* numf, double alfmax, double alfsml, double epsaf, double g0, double targtg, double ftry,
                    double* tolabs, double tolrel, double toltny, double* alfa, double* alfbst, double* fbest,
                    Xel_StepSearch_Work* work);
XEL_API void e04uck(Boolean* first, Boolean debug, Boolean* done, Boolean* imprvd, Integer* inform, Integer maxf,
                    Integer* numf, double alfmax, double epsaf, double g0, double targtg, double ftry, double gtry,
                    double* tolabs, double tolrel, double toltny, double* alfa, double* alfbst, double* fbest,
                    double* gbest, Xel_StepSearch_Work* work);
XEL_API void e04uc0(Boolean debug, Boolean* done, Boolean* first, Boolean* imprvd, Integer* inform, double alfmax,
                    double alfsml, double epsaf, double eta, double* xtry, double ftry, double oldf, double oldg,
                    double* tolabs, double tolrel, double toltny, double* alfa, double* alfbst, double* fbest,
                    Xel_StepSearch_State* st);
XEL_API void e04uc1(Boolean debug, Boolean* done, Boolean* first, Boolean* imprvd, Integer* inform, double alfmax,
                    double epsaf, double eta, double* xtry, double ftry, double gtry, double oldf, double oldg,
                    double* tolabs, double tolrel, double toltny, double* alfa, double* alfbst, double* fbest,
                    double* gbest, Xel_StepSearch_State* st);

/* ---- Minimisation along a line, one call after the other ----

   The caller evaluates the function (e04bbz: and its slope) at xmin + u whenever iflag is 1, stores it in fu (and gu)
   and calls again with everything else untouched. First call: ind 1, u a first step, fu and g0 or gu value and slope at
   the start, from which all lengths are measured.
     rel_tol, abs_tol   points nearer than rel_tol * |xmin| + abs_tol count as one; abs_tol is the shortest step
     eta                a slope up to eta times the first one will do
     step_floor         the search gives up where the minimum lies at or below it
     stepmax            the longest step
   iflag: 0 xmin is a lower point with the value fmin; 2 refused; 3 no lower one; 4 step_floor. The other arguments are the
   search's to keep. e04abz_f is the same function as e04abz. */
XEL_API void e04abz(double rel_tol, double abs_tol, double eta, double step_floor, double stepmax, double* u,
                    double* fu, double g0, double* xmin, double* fmin, double* xw, double* fw, double* xv, double* fv,
                    double* a, double* fa, double* b, double* f0, double* b_prev, double* step_cap, double* e_prev,
                    double* d, double* bracket, double* shrink, double* decrease_coef, double* slope_bound, double* tol,
                    Integer* ind, Integer* iflag);
XEL_API void e04abz_f(double rel_tol, double abs_tol, double eta, double step_floor, double stepmax, double* u,
                      double* fu, double g0, double* xmin, double* fmin, double* xw, double* fw, double* xv, double* fv,
                      double* a, double* fa, double* b, double* f0, double* b_prev, double* step_cap, double* e_prev,
                      double* d, double* bracket, double* shrink, double* decrease_coef, double* slope_bound,
                      double* tol, Integer* ind, Integer* iflag);
XEL_API void e04bbz(double rel_tol, double abs_tol, double eta, double stepmax, double* u, double* fu, double* gu,
                    double* xmin, double* fmin, double* gmin, double* xw, double* fw, double* gw, double* a, double* b,
                    double* f0, double* b_prev, double* step_cap, double* e_prev, double* d, double* bracket,
                    double* shrink, double* decrease_coef, double* slope_bound, double* tol, Integer* ind,
                    Integer* iflag);

/* ---- Texts ---- */

/* Appends v to the file of traces, under the names of a routine and of the vector. */
XEL_API void e04mfn(const char* routine, const char* name, const double v[], Integer n);

/* suffix := "-st", "-nd", "-rd" or "-th", as the ordinal number k ends, in 4 characters; length, the number that count
   without the last one, is not read. For k <= 0 nothing is written. */
XEL_API void e04udn_f(Integer k, char suffix[4], Integer length);

#ifdef __cplusplus
}
#endif

#endif
