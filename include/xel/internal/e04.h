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

/* Writes into message, of 512 characters, that the solver doesn't take the named value of this option, and unsets
   it. */
XEL_API void e04xya(Integer option, Xel_Optim_Options* options, char* message);

/* ---- Quadratic programs ---- */

/* A Xel_HessianProduct: what e04nfc does without a function. comm->solver_data tells how h holds H, while e04nfc
   runs. */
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

/* Finds the violated constraints of bl <= (x, A x) <= bu: those with a state up to 0 get the state -2 or -1 if they are
   below or above by more than featol, else 0. ninf: how many; sinf: the sum of the violations, each times wtinf;
   gradient: that of sinf. */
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

/* The largest violation, as e04nmk has it, by reduced costs rc whose sign lets the objective fall, or that aren't
   zero between the bounds. Equal bounds don't count, nor does the variable jobj (0: all do). */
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

/* *vhv := v'H v, where H has the diagonal hesd and, beneath it, the nl = n (n - 1) / 2 elements hesl row by row. y :=
   the product of H's lower triangle with v. */
XEL_API void e04hdz(Integer n, Integer nl, const double hesl[], const double hesd[], const double v[], double y[],
                    double* vhv);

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

   The caller passes f(x), f(x + h) and f(x + 2h) for the h that the last call returned, until done. Before
   the first call: first TRUE, iter, cdest and sdest 0, hopt a first estimate and h a first trial.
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
   iflag: 0 xmin is a lower point with the value fmin; 2 refused; 3 no lower one; 4 step_floor. The other arguments are
   the search's to keep. e04abz_f is the same function as e04abz. */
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

/* ---- Sums of squares ---- */

/* r := y - f, for m residuals. *objf := r'r / 2 unless mode is 1; g := its gradient -J'r unless mode is 0. J stands in
   fjac, m by n. */
XEL_API void e04unp(Integer mode, Integer n, Integer m, const double y[], const double f[], const double fjac[],
                    Integer tdfjac, double* objf, double g[], double r[]);

/* The stages of an iteration of e04gbc. J = U S V' is m by n, m >= n, with the singular values s; the first grade ones
   take part in a Gauss-Newton step, and q = n - grade others don't. Symmetric matrices of order q are given by lower,
   what is beneath the diagonal row by row, and diagonal.

     e04gdx   the decomposition of a: s, v := V', and with want_b TRUE b := U'f, m elements. w has room for n + m n.
              *ifail: 0, XE_ALLOC_FAIL or XE_SVD_FAIL
     e04gdw   *grade := what a gap between the first k singular values suggests
     e04gdu   *grade := fewer than before, without those of the last decade
     e04gdv   a := a', n by n
     e04hey   B := V2'H V2 and r := V2'H p, where V2 are the columns of v from number grade on, and h has the upper
              triangle of H row by row. w has room for n
     e04gds   adds the squares of the other singular values to B, which becomes L D L' with elements of D that are at
              least eps times its size, and makes r the right-hand side s b - r, where b is -U'f
     e04gdr   y := y + A z, where A is n by q
     e04gbz   H := what the change of the gradient from g_old to g over the step alpha p tells of it, given J at the new
              point. w has room for m + 2 n */
XEL_API void e04gdx(Integer* ifail, Integer m, Integer n, const double a[], Integer tda, double v[], Integer tdv,
                    const double f[], double s[], Boolean want_b, double b[], double w[]);
XEL_API void e04gdw(Integer k, const double s[], Integer* grade);
XEL_API void e04gdu(const double s[], Integer* grade);
XEL_API void e04gdv(Integer n, double a[], Integer tda);
XEL_API void e04hey(Integer n, Integer q, Integer grade, const double v[], Integer tdv, const double p[],
                    double lower[], double diagonal[], double r[], const double h[], double w[]);
XEL_API void e04gds(Integer q, Integer grade, double eps, const double b[], const double s[], double lower[],
                    double diagonal[], double r[]);
XEL_API void e04gdr(Integer n, Integer q, const double a[], Integer tda, const double z[], double y[]);
XEL_API void e04gbz(Integer m, Integer n, double h[], double alpha, const double p[], const double g[],
                    const double g_old[], const double fjac[], Integer tdfjac, double w[]);

/* ---- Simple bounds ----

   state tells of each variable: from 1 on it is free, and this is its place among the nf free ones; -1 and -2: at its
   upper and its lower bound, -3: fixed, as its bounds are equal. A variable is at a bound b when it is no farther than
   tol (1 + |b|) from it.

     e04lbz   bl and bu for the kind of bounds: 2 x >= 0, 3 the first ones for all, else none, which is *bigbnd
     e04lby   moves x onto its bounds and sets all states, *nf and *nfix, how many variables are fixed
     e04jbz   whether given states suit x: *mode stays 2 or 3 then, and *nf and *nfix are set. -1: x is outside its
              bounds. -2 (for 2 alone): a fixed variable was free, and its state is set right. -3: they don't
     e04lbl   holds the free variables that have reached the bound that they move to along d. *moved: x is another point
              now
     e04lbm   *alphamax := the longest step along d within the bounds, if that is less. Elements of d below eps don't
              count
     e04kbx   *jrel := the held variable, from 1, that should be free by the gradient g, or 0. Then the states of the
              *nmark variables that are held for no clear reason are lowered by 3. *none: no variable should be free
     e04lbu   takes that back
     e04lbh   variable k, from 1, becomes free, and *conv FALSE
     e04jby   z := the elements of g for the free variables, *gz2 := z'z
     e04lbv   p := alpha v for the free variables, 0 for the others */
XEL_API void e04lbz(Integer n, Integer kind, double* bigbnd, double bl[], double bu[]);
XEL_API void e04lby(Integer n, double tol, double x[], const double bl[], const double bu[], Integer* nf,
                    Integer state[], Integer* nfix);
XEL_API void e04jbz(Integer n, double tol, const double x[], const double bl[], const double bu[], Integer* nf,
                    Integer* nfix, Integer state[], Integer* mode);
XEL_API void e04lbl(Integer n, Integer* nfree, double tol, Integer state[], double x[], const double bl[],
                    const double bu[], const double d[], Boolean* moved);
XEL_API void e04lbm(Integer n, double* alphamax, double eps, const double x[], const double bl[], const double bu[],
                    const double d[]);
XEL_API void e04kbx(Integer n, Integer nf, double tol, Integer state[], const double g[], Boolean* none, Integer* jrel,
                    Integer* nmark);
XEL_API void e04lbu(Integer n, Integer* nmark, Integer state[]);
XEL_API void e04lbh(Integer n, Integer k, Boolean* conv, Integer state[], Integer* nfree);
XEL_API void e04jby(Integer n, Integer nf, const Integer state[], const double g[], double z[], double* gz2);
XEL_API void e04lbv(Integer n, const Integer state[], const double v[], double alpha, double p[]);

/* The Hessian over the free variables is L D L': the diagonal D, and what is beneath that of the unit lower triangle L,
   row by row.

     e04jbw   the largest ratio of D's elements that solvers begin with, for nf variables
     e04jbx   the identity of order k, with zeros in the rest of hesd and hesl, which have room for n variables; *cond
              := 1
     e04kbz   *cond := that ratio; where it is more than bound, D's elements are drawn together
     e04lbw   *cond := that ratio; *fail: an element is hardly positive, or the ratio is more than bound
     e04lbx   the free variables get their places in order, and g, dfull and lfull, the gradient and the Hessian of all
              variables, become z, d and l for these; *nlen elements of l. d and l may be dfull and lfull
     e04kby   the update of Broyden, Fletcher, Goldfarb and Shanno for a step alpha p, where L D L'p = -z_old: the
              gradient z_old becomes z_new, and the slope along p gp_old becomes gp_new. w1 and w2 have room for nf.
              *result: 1; 0: the function doesn't curve upwards, and nothing has changed; -1: out of range, or no memory
     e04jbu   the variable at place k, from 1, is free no more, which leaves nf, and *nlen elements of hesl. w isn't
              used. *fail: 1 as -1 above
     e04lbk   *corr := s times the change of element i of the gradient, from 1, over the step d of the free variables,
              where i isn't free and hlow is the Hessian of all variables beneath its diagonal hdiag
     e04lbn   variable k, from 1, whose state is nf already, joins: L D L' gets a row more, and gfree its element of g.
              *delta: the least element of D that is let stand; *kneg: nf if the new one had to be raised, else 0.
              scratch has room for nf, and *lh_out becomes the number of elements of hesl
     e04lbb   z := the solution of L'z = column k, from 1, of the identity
     e04lbd   y := the solution of L y = b, for order m */
XEL_API double e04jbw(Integer nf);
XEL_API void e04jbx(Integer k, double hesd[], Integer n, double hesl[], double* cond);
XEL_API void e04kbz(Integer nf, double bound, double hesd[], double* cond);
XEL_API void e04lbw(const double hesd[], Integer nf, double bound, Integer* fail, double* cond);
XEL_API void e04lbx(Integer n, Integer state[], const double g[], const double dfull[], const double lfull[],
                    double z[], double d[], double l[], Integer* nlen);
XEL_API void e04kby(Integer nf, double alpha, double gp_old, const double z_old[], double gp_new, const double z_new[],
                    double w1[], double w2[], double hesd[], double hesl[], Integer* result);
XEL_API void e04jbu(Integer nf, Integer k, double hesl[], double hesd[], Integer* nlen, double w[], Integer* fail);
XEL_API void e04lbk(Integer n, Integer i, double* corr, double s, const Integer state[], const double hlow[],
                    Integer lh, const double d[]);
XEL_API void e04lbn(Integer n, Integer nf, Integer k, const Integer state[], const double g[], const double hdiag[],
                    const double hlow[], Integer lh, double gfree[], double hesd[], double hesl[], double* delta,
                    Integer* kneg, Integer* lh_out, double scratch[]);
XEL_API void e04lbb(Integer nf, Integer lh, Integer k, const double l[], double z[]);
XEL_API void e04lbd(Integer m, Integer lh, const double l[], const double b[], double y[]);

/* The first step to try along a direction with the slope gp: 1, or the one that would take a quadratic function from f
   to fest if that is shorter (never for fest = -11111), and amax at most. They are the same. */
XEL_API double e04jbt(double f, double fest, double gp, double amax);
XEL_API double e04dgw(double f, double f_est, double gtp, double amax);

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
