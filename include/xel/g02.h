/* Correlation, regression and generalised linear models.

   Data are matrices with a row for each of n observations and a column for each of m variables. Symmetric matrices
   named cov and c are packed: element (i, j), i <= j, is at [j (j + 1) / 2 + i]. The weights wt may be NULL, for ones.
   What has the weight 0 takes no part, whatever it holds; a negative weight is refused. When a function refuses an
   argument, no result has changed. */
#ifndef XEL_G02_H
#define XEL_G02_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Correlation ---- */

/* Means wmean and sums of squares and cross-products c of m variables: of the deviations from the means for
   mean = Xel_MeanInclude, of the variables themselves for Xel_MeanZero. sw receives the sum of the weights. If all are
   0, wmean is the first observation and c is 0. */
XEL_API void g02buc(Xel_IncludeMean mean, Integer n, Integer m, const double x[], Integer tdx, const double wt[],
                    double* sw, double wmean[], double c[], XelError* fail);

/* Means, standard deviations std, correlations r and covariances v (with the divisor sw - 1) of the k variables with
   sx[j] > 0; the others have sx[j] = 0, and NULL stands for all. r and v are k by k with trailing dimensions of at
   least m. Weights say how often an observation was made.
     XE_SW_LT_ONE     sw <= 1; only sw and wmean were found
     XE_2D_REAL_ARRAY_CONS   the data hold infinities or NaNs
     XE_VAR_EQ_ZERO   a variable is constant; its correlations are 0, and all results are complete
     XE_NEG_WEIGHT, XE_NEG_SX, XE_POS_SX (no variable is selected), XE_ALLOC_FAIL */
XEL_API void g02bxc(Integer n, Integer m, const double x[], Integer tdx, const Integer sx[], const double wt[],
                    double* sw, double wmean[], double std[], double r[], Integer tdr, double v[], Integer tdv,
                    XelError* fail);

/* Partial variances and correlations of the ny variables with isz[j] < 0, given the nx with isz[j] > 0; those with 0
   play no part. r: the m by m correlations or covariances, whose upper triangle is read. p is ny by ny, with
   correlations above the diagonal, variances on it and covariances beneath it. m >= 3, ny >= 2, nx >= 1.
     XE_COR_MAT_RANK     the given variables depend on each other; there are no results
     XE_COR_MAT_POSDEF   a variable is explained in full: its variance is 0, and its correlations mean nothing; or a
                         correlation beyond 1 was cut to 1. All results are complete
     XE_BAD_NY_SET, XE_BAD_NX_SET: ny or nx doesn't match isz; XE_ALLOC_FAIL */
XEL_API void g02byc(Integer m, Integer ny, Integer nx, const Integer isz[], const double r[], Integer tdr, double p[],
                    Integer tdp, XelError* fail);

/* Rank correlations of the k variables with svar[j] > 0 over the observations with sobs[i] > 0; others have 0, and NULL
   stands for all. corr is k by k with tdc >= m: Spearman's coefficients above the diagonal, Kendall's tau-b beneath it.
   Both allow for ties, and are 0 for a variable that is constant. Round x first where only rounding errors tell values
   apart. XE_INT_ARRAY_1: a negative selection; XE_SOBS_LOW: fewer than two observations; XE_SVAR_LOW: no variable;
   XE_ALLOC_FAIL. */
XEL_API void g02brc(Integer n, Integer m, const double x[], Integer tdx, const Integer svar[], const Integer sobs[],
                    double corr[], Integer tdc, XelError* fail);

/* ---- A line y = a + b x for mean = Xel_AboutMean, y = b x for Xel_AboutZero ----

   Weights say how often an observation was made, so that their sum takes the place of n.
     XE_NEG_WEIGHT; XE_WT_LOW: fewer than two positive weights, or one for y = b x
     XE_SW_LOW           their sum leaves no degrees of freedom; the line is found, but no error: only a, b and df, or
                         yhat and res, are set
     XE_ZERO_DOF_RESID   the same without weights */

/* The coefficients, their standard errors, the coefficient of determination rsq, and the residual sum of squares rss
   with its degrees of freedom df. a and err_a are not touched for Xel_AboutZero. XE_X_OR_Y_IDEN: all x or all y are the
   same; XW_RSS_EQ_ZERO: the fit is exact, and all results are complete. */
XEL_API void g02cac(Xel_RegressionMean mean, Integer n, const double x[], const double y[], const double wt[],
                    double* a, double* b, double* err_a, double* err_b, double* rsq, double* rss, double* df,
                    XelError* fail);

/* For each observation the fitted value yhat, the residual res, the leverage h, and limits that hold the mean response
   at its x (yml, ymu) with the probability clm and a new observation there (yl, yu) with clp, 0 < clm, clp < 1. rms:
   the residual mean square. At least one degree of freedom is needed, also with weights. XE_X_IDEN: all x are the same;
   XW_RMS_EQ_ZERO: the fit is exact, and all results are complete. */
XEL_API void g02cbc(Xel_RegressionMean mean, Integer n, const double x[], const double y[], const double wt[],
                    double clm, double clp, double yhat[], double yml[], double ymu[], double yl[], double yu[],
                    double h[], double res[], double* rms, XelError* fail);

/* ---- Linear regression: y = X b + errors ----

   X has a column of ones for mean = Xel_MeanInclude, none for Xel_MeanZero, and the variables with sx[j] > 0 in their
   order; the others have sx[j] = 0. ip is the number of its columns and of the parameters b, the constant first.

   A fit leaves what the functions after it build on: in column 0 of q the vector Q' y, in the other columns R and the
   reflections of X = Q R, and in p the scalars of those. When R is nearly singular svd is TRUE, and p and work hold its
   singular value decomposition as well: b is then the shortest of many solutions, and rank says how many of its ip
   directions the data determine. */

/* The fit. df: the degrees of freedom of the residual sum of squares rss; se: the standard errors of b, and cov its
   covariances; res: the residuals times the roots of the weights; h: the leverages.
   se and cov take the variance of the errors from the residuals, as rss / df. Where the weights are 1/sigma^2 of known
   sigmas, divide cov by that, and se by its root.
   tol decides about the rank: take 1e-12, whatever the units of the variables, such as dates written yyyymmdd. The
   condition of R above which singular values are computed is 1/tol, and those below tol times the largest don't count,
   both for columns of equal length; values that differ by less than that part of their size count as constant. With 0
   nothing but an exactly singular R is noticed: one dummy variable too many gives estimates of 1e14 and no failure.
   A rank below ip is no failure: look at rank after each fit, and leave a variable out or call g02dkc.
   Give a model its constant where variables lie far from 0, such as times since 1970: then the fit keeps all digits.
   n >= 2, ip <= n, tdq >= ip + 1. p has 2 ip + ip * ip elements, work ip * ip + 5 (ip - 1) and at least 1.
     XE_BAD_SX_OR_IP     ip is another number than that of the columns of X
     XE_ZERO_DOF_RESID   no degrees of freedom: rss and res are 0, se and cov belong to errors of variance 1
     XE_SVD_NOT_CONV     no singular values, as with infinities and NaNs; there are no results
     XE_ALLOC_FAIL */
XEL_API void g02dac(Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m, const Integer sx[],
                    Integer ip, const double y[], const double wt[], double* rss, double* df, double b[], double se[],
                    double cov[], double res[], double h[], double q[], Integer tdq, Boolean* svd, Integer* rank,
                    double p[], double tol, double work[], XelError* fail);

/* Fits the model of g02dac to other values y. cov, q, svd, rank, p and work are those of g02dac, and so is rss > 0
   on entry. cov, q and rss belong to the new values afterwards. XE_SVD_RANK_NE_IP, XE_SVD_RANK_GT_IP: rank can't
   belong to this fit; XE_ALLOC_FAIL. */
XEL_API void g02dgc(Integer n, const double wt[], double* rss, Integer ip, Integer rank, double cov[], double q[],
                    Integer tdq, Boolean svd, const double p[], const double y[], double b[], double se[], double res[],
                    const double work[], XelError* fail);

/* Standardised residuals for nres <= n of the residuals res and leverages h of g02dac, where rms = rss / df > 0 and
   n > ip + 1. Row i of sres (nres by 4) receives the internally and the externally studentised residual, Cook's
   distance and the externally studentised residual times the root of h / (1 - h) (n - ip) / ip; zeros for a residual of
   0, or where the leverage is 1: the model follows such an observation wherever it goes. Observations of weight 0 don't
   count in n. XE_RESID_LARG: a residual can't belong to rms, or the others fit exactly without that observation (where
   rounding errors hide this, its externally studentised residual is huge). After a failure the rows before that one are
   filled. */
XEL_API void g02fac(Integer n, Integer ip, Integer nres, const double res[], const double h[], double rms,
                    double sres[], XelError* fail);

/* ---- Changes to a linear model: q and rss change, and g02ddc finds the new estimates ----

   g02dcc and g02dfc change R and the first ip elements of Q' y only. So the reflections of Q no longer belong to R
   afterwards, and g02dec must not follow them; and g02ddc must then be given the rss that they return, or 1e-300 where
   that is 0. */

/* Adds (Xel_ObservAdd) or removes (Xel_ObservDel) the observation in row ix, counted from 1, of the nr by m matrix x,
   with the value y and the weight *wt, or 1 for NULL. mean and sx are those of the fit.
     XE_IP_INCOMP_WITH_SX   ip doesn't match them
     XE_MAT_NOT_UPD         there is no such observation in the model, or R is singular, or would be without it;
                            nothing has changed
     XE_RSS_NOT_UPD         rss would fall below 0, and is 0; that may be rounding errors only
     XE_ALLOC_FAIL */
XEL_API void g02dcc(Xel_UpdateObserv update, Xel_IncludeMean mean, Integer m, const Integer sx[], double q[],
                    Integer tdq, Integer ip, const double x[], Integer nr, Integer tdx, Integer ix, double y,
                    const double* wt, double* rss, XelError* fail);

/* Adds the variable x as the last one to a model with ip >= 0 parameters, ip < n, which then has ip + 1. wt: the
   weights of the fit; tdq >= ip + 2, and p is as long as g02dac wants it for ip + 1. A model can begin so, with y in
   column 0 of q and ip = 0. tol > 0: elements up to it count as rounding errors, as does what is negligible beside x:
   1e-300 will do.
     XE_NVAR_NOT_IND     x depends on the variables in the model, and adds nothing; or ip + 1 = n, which would leave no
                         degrees of freedom
     XE_REAL_ARRAY_CONS  it holds infinities or NaNs
     XE_ALLOC_FAIL */
XEL_API void g02dec(Integer n, Integer ip, double q[], Integer tdq, double p[], const double wt[], const double x[],
                    double* rss, double tol, XelError* fail);

/* Removes parameter indx, counted from 1. The model has ip - 1 afterwards. XE_DIAG_ELEM_ZERO: R is singular, and
   nothing has changed; XE_ALLOC_FAIL. */
XEL_API void g02dfc(Integer ip, double q[], Integer tdq, Integer indx, double* rss, XelError* fail);

/* The estimates of a changed model with n observations and ip parameters, as those of g02dac. A positive rss is taken
   as it is; otherwise it is found from column 0 of q, and returned: set it before each call. Observations of weight 0
   don't count in n, and where there are any, rss must be given. XE_DOF_LE_ZERO: no degrees of freedom; XE_SVD_NOT_CONV,
   XE_ALLOC_FAIL. */
XEL_API void g02ddc(Integer n, Integer ip, double q[], Integer tdq, double* rss, double* df, double b[], double se[],
                    double cov[], Boolean* svd, Integer* rank, double p[], double tol, XelError* fail);

/* ---- Generalised linear models ----

   The mean mu of an observation is tied to a linear predictor eta = offset + X b by a link, where X is as above and
   offset may be NULL. b comes from iteratively reweighted least squares.

       Xel_Expo   eta = mu^ex_power, not 0     Xel_Sqrt   eta = sqrt(mu)     Xel_Logistic   eta = ln(p / (1 - p))
       Xel_Iden   eta = mu                     Xel_Reci   eta = 1 / mu       Xel_Probit     p = P(X <= eta), X normal
       Xel_Log    eta = ln mu                                                Xel_Compl      eta = ln(-ln(1 - p))

   The iteration ends when the deviance dev changes by less than tol (1 + |dev|), and at the latest after max_iter
   passes; 0 stands for 10. Where the observations amount to less than 1, with their weights and as far as the deviance
   can tell, that takes the place of the 1: the sum of y^2 for normal errors, of y for Poisson errors, of the trials for
   binomial ones, and their number for gamma errors. eps decides about the rank as tol does for g02dac. 0 stands for a
   value near the machine precision for tol, and for n times that for eps. In ten passes one fit in seven misses the
   last digit: take 1e-12 for tol and 50 for max_iter. Every print_iter passes, if that is positive, a report is
   appended to the file outfile, or to standard output for NULL or "".

   df: the degrees of freedom of dev; rank, se, cov: as for g02dac. Row i of v, which is n by ip + 6, receives eta, mu,
   the reciprocal root of the variance at mu, the root of the working weight, a residual and the leverage; then follows
   what g02gkc and g02gnc go on from.

   To predict for a new row x of X, take eta = offset + x b, its standard error, the root of x cov x', and mu from the
   link. dev + 2 rank is Akaike's criterion for Poisson and binomial errors, but for a constant that models of the same
   y have in common; for normal errors it is n log(dev / n) + 2 rank, as n log(rss / n) + 2 rank after g02dac.

     XE_VALUE_AT_BOUNDARY_A   and _B, _C, _D: a fitted value left the range of the link or of the errors, as a
                              probability does within 1e-16 of 0 or 1 (Xel_Compl: from eta = 3.6 on); there are no
                              results. g02gbc and g02gdc have then begun twice, with max_iter passes each time; what
                              helps for _B stands at g02gbc
     XE_SVD_NOT_CONV          no singular values, as with infinities and NaNs; there are no results
     XE_LSQ_ITER_NOT_CONV     max_iter passes were too few; all results belong to the last one
     XE_RANK_CHANGED          between passes; all results belong to the last one that was completed
     XE_ZERO_DOF_ERROR        no degrees of freedom; se, cov, residuals and leverages are not set
     XE_IP_INCOMP_SX          ip is another number than that of the columns of X
     XE_IP_GT_OBSERV          there are fewer observations than parameters
     XE_NOT_APPEND_FILE, XE_NOT_CLOSE_FILE, XE_ALLOC_FAIL */

/* Normal errors. dev is the residual sum of squares, and scale the variance: 0 has it estimated and returned; set
   it to 0 before each fit, or the next takes the estimate as given. Residuals: y - mu, times the root of the weight.
   XE_REAL_ARRAY_CONS: y is not finite. */
XEL_API void g02gac(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
                    const Integer sx[], Integer ip, const double y[], const double wt[], const double offset[],
                    double* scale, double ex_power, double* dev, double* df, double b[], Integer* rank, double se[],
                    double cov[], double v[], Integer tdv, double tol, Integer max_iter, Integer print_iter,
                    const char* outfile, double eps, XelError* fail);

/* Binomial errors: y successes, 0 <= y <= binom_t, in binom_t trials with the probability p = mu / binom_t. The links
   are Xel_Logistic, Xel_Probit and Xel_Compl; an observation without trials takes no part. Deviance residuals.
   XE_VALUE_AT_BOUNDARY_B also comes for good models, mostly with the last two links, where an outcome is beyond doubt.
   Column 0 of v, eta, tells which: give the weight 0 to observations with y = binom_t and an eta above 8 (Xel_Logistic:
   36, Xel_Compl: 3.6) and to those with y = 0 and one below -8 (the others: -36), and fit again until it succeeds or
   fails otherwise (XE_ZERO_DOF_ERROR), or none of these is left. They have no say in the estimates, though df lacks
   them; but if offset + x b of one is within its limit in the end, the estimates are wrong. */
XEL_API void g02gbc(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
                    const Integer sx[], Integer ip, const double y[], const double binom_t[], const double wt[],
                    const double offset[], double* dev, double* df, double b[], Integer* rank, double se[],
                    double cov[], double v[], Integer tdv, double tol, Integer max_iter, Integer print_iter,
                    const char* outfile, double eps, XelError* fail);

/* Poisson errors, y >= 0. Deviance residuals. */
XEL_API void g02gcc(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
                    const Integer sx[], Integer ip, const double y[], const double wt[], const double offset[],
                    double ex_power, double* dev, double* df, double b[], Integer* rank, double se[], double cov[],
                    double v[], Integer tdv, double tol, Integer max_iter, Integer print_iter, const char* outfile,
                    double eps, XelError* fail);

/* Gamma errors, y >= 0, of variance scale mu^2; a scale of 0 is estimated, and returned as by g02gac. dev is
   2 (ln mu + y / mu), summed up: the deviance without what depends on y alone, so that it may be negative. Anscombe's
   residuals. A fit must not end with an eta below 0, but for Xel_Log: XE_VALUE_AT_BOUNDARY_D. */
XEL_API void g02gdc(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
                    const Integer sx[], Integer ip, const double y[], const double wt[], const double offset[],
                    double* scale, double ex_power, double* dev, double* df, double b[], Integer* rank, double se[],
                    double cov[], double v[], Integer tdv, double tol, Integer max_iter, Integer print_iter,
                    const char* outfile, double eps, XelError* fail);

/* ---- Models short of full rank, svd TRUE and rank < ip. g02dkc and g02dnc go on from g02dac and its p, g02gkc and
   g02gnc from a generalised linear model and its v ---- */

/* The estimates under ip - rank linear constraints, exactly as many as needed: column j of c holds the coefficients of
   one, c' b = 0. b, se and cov change from those of the fit to those under the constraints. scale: that of the fit, 1
   where it has none. XE_MAT_NOT_FULL_RANK: the constraints don't make the model one of full rank, at least not beyond
   rounding errors, and nothing has changed; XE_ALLOC_FAIL. */
XEL_API void g02dkc(Integer ip, Integer iconst, const double p[], const double c[], Integer tdc, double b[], double rss,
                    double df, double se[], double cov[], XelError* fail);
XEL_API void g02gkc(Integer ip, Integer nclin, const double v[], Integer tdv, const double c[], Integer tdc, double b[],
                    double scale, double se[], double cov[], XelError* fail);

/* Whether the linear function f' b is the same for all solutions; then est is TRUE, stat is its value, sestat its
   standard error and t their quotient, else they are 0. tol: how long the part of f may be that the data don't
   determine; for 0, no more than rounding errors.
     XE_RANK_EQ_IP   a note: with full rank every function is estimable; all results are there
     XE_STDES_ZERO   the standard error is 0, and t is unset
     XE_ALLOC_FAIL */
XEL_API void g02dnc(Integer ip, Integer rank, const double b[], const double cov[], const double p[], const double f[],
                    Boolean* est, double* stat, double* sestat, double* t, double tol, XelError* fail);
XEL_API void g02gnc(Integer ip, Integer rank, const double b[], const double cov[], const double v[], Integer tdv,
                    const double f[], Boolean* est, double* stat, double* sestat, double* t, double tol,
                    XelError* fail);

/* ---- Robust regression and covariances (M-estimates), which outlying observations hardly influence ---- */

/* y = X theta + errors, where X is x itself: a constant is a column of ones. theta and sigma > 0, the scale of the
   errors, are starting values on entry: take those of least squares.

   psifun bounds the influence of a residual r, divided by sigma: Xel_HuberFun at cpsi > 0 (1.345 is a good choice);
   Xel_HampelFun with the break points 0 <= hpsi[0] <= hpsi[1] <= hpsi[2]; Xel_AndrewFun, sin r; Xel_TukeyFun,
   r (1 - r^2)^2, both of which leave out what is far away; Xel_Lsq bounds nothing. Xel_TukeyFun and Xel_AndrewFun are
   narrow, and the first leaves out a third of good data. So fit with Xel_HuberFun, then go on from its theta with
   Xel_SigmaConst and 6.95 times the median of |rs|, or 1.99 times for Xel_AndrewFun, again and again until theta stays,
   some 50 times at most; for Xel_SchweppeReg divide by the mean of wt.
   regtype: Xel_HuberReg stops there; Xel_MallowsReg and Xel_SchweppeReg also give weights to the rows of x by their
   distance from the others, with the constant cucv: >= m for the first, >= sqrt(m) for the second, and where a dummy
   variable differs from its usual value in the part f of the rows, also > 1 / f or > 1 / sqrt(f). Take 1.5 times that,
   since near it the weights hardly converge. wt receives the weights, or ones.
   sigma_est: Xel_SigmaRes, by the median of the residuals; Xel_SigmaChi, by the sum of their squares, each cut at dchi
   > 0; Xel_SigmaConst, sigma stays. covmat_est: whether the covariances of the last two types use averages
   (Xel_CovMatAve) or the values of each observation (Xel_CovMatObs).

   c (m by m) receives the standard errors of theta on the diagonal, their correlations above it and covariances
   beneath; rs the residuals; info the constant behind sigma, the iterations for the weights and for theta, and the
   rank. tol: the relative accuracy of all iterations, with at most max_iter steps each. Every
   |print_iter| steps, unless that is 0, theta is reported to the file outfile, or to standard output for NULL and ""; a
   positive print_iter also reports on the weights.

     XE_WT_ITER_EXCEEDED      no weights in max_iter steps, and no results
     XE_BETA1_ITER_EXCEEDED   the constant behind sigma isn't accurate
     XE_THETA_ITER_EXCEEDED   no convergence; theta, sigma and rs belong to the last step
     XE_WT_LSQ_NOT_FULL_RANK  X is short of rank; theta is the shortest solution, and there is no c
     XE_ESTIM_SIGMA_ZERO      half of the data or more fit exactly; theta holds, and there is no c
     XE_ERR_DOF_LEQ_ZERO, XE_LSQ_FAIL_CONV, XE_INTERNAL_ERROR            the iteration had to end
     XE_REG_MAT_SINGULAR, XE_COV_MAT_FACTOR_ZERO, XE_VAR_THETA_LEQ_ZERO  c is missing or incomplete
     XE_INVALID_...           a constant is out of range
     XE_REAL_ARRAY_CONS (y), XE_2D_REAL_ARRAY_CONS (x): infinities or NaNs; XE_NOT_APPEND_FILE, XE_NOT_CLOSE_FILE,
     XE_ALLOC_FAIL */
XEL_API void g02hac(Xel_RegType regtype, Xel_PsiFun psifun, Xel_SigmaEst sigma_est, Xel_CovMatEst covmat_est, Integer n,
                    Integer m, const double x[], Integer tdx, const double y[], double cpsi, const double hpsi[],
                    double cucv, double dchi, double theta[], double* sigma, double c[], Integer tdc, double rs[],
                    double wt[], double tol, Integer max_iter, Integer print_iter, const char* outfile, double info[],
                    XelError* fail);

/* The location theta and the covariances cov of m variables, of whose observations the part eps, 0 <= eps < 1, may be
   contaminated; right for normal data without any. eps = 0 gives means and covariances with the divisor n, and leaves
   niter unset; else niter receives the iterations, at most max_iter, until nothing changes by more than tol. Where they
   fail they begin once more from another start, and count anew. Reports as of g02gcc.
     XE_TOO_MANY   max_iter was too small, or there is no estimate: variables depend on each other, or one has the same
                   value in nearly all rows; the results belong to the last step
     XE_CONST_COL  a variable is constant; XE_C_ITER_UNSTABLE: the iteration broke down; XE_2D_REAL_ARRAY_CONS: the data
     hold infinities or NaNs; XE_ALLOC_FAIL */
XEL_API void g02hkc(Integer n, Integer m, const double x[], Integer tdx, double eps, double cov[], double theta[],
                    Integer max_iter, Integer print_iter, const char* outfile, double tol, Integer* niter,
                    XelError* fail);

/* Weights for an observation at the distance t: u >= 0 for the covariances, w >= 0 for the location, and their
   derivatives. */
typedef void (*Xel_RobustWeights)(double t, double ucv_param[], double* u, double* ud, double* w, double* wd);

/* Robust covariances as by g02hkc, but with the caller's weights. t is the length of A (x - theta); the lower
   triangular A, packed row by row in a, and theta are starting values on entry, and cov becomes the inverse of A' A.
   uform 1: the sum of the weights u takes the place of n. No step changes A by more than bl beside its diagonal and
   bd on it, both relative; 0.9 is a good choice. wt receives the weights u; wk has 2 m elements; outrec may be NULL
   for no reports. errnum of fail numbers the kinds of failures from 1 to 6.
     XE_UCV       a weight is negative
     XE_SUM_ZERO  the weights leave nothing to go on from
     XE_DIAG_ELEM_ZERO: on the diagonal of A; XE_CONST_COL, XE_TOO_MANY: as for g02hkc */
XEL_API void g02hlc(Xel_RobustWeights ucv, double ucv_param[], Integer uform, Integer n, Integer m, const double x[],
                    Integer tdx, double cov[], double a[], double wt[], double theta[], double bl, double bd,
                    Integer maxit, Integer print_iter, double tol, Integer* niter, double wk[], Xel_OutFile* outrec,
                    XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
