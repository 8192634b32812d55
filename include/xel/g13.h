/* Time series: autocorrelations, seasonal and transfer-function models, spectra, Kalman filters, changing variance. */
#ifndef XEL_G13_H
#define XEL_G13_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Infinities and NaNs in a series are refused (XE_REAL_ARRAY_CONS, XE_2D_REAL_ARRAY_CONS), but for g13aac. */

/* A seasonal model of a series, which is first differenced as by g13aac: d times, and bigd times with the period s.
   With B the step back in time, the differences w and independent errors e,

     (1 - phi_1 B - ... - phi_p B^p) (1 - PHI_1 B^s - ... - PHI_bigp B^(bigp s)) w_t =
     (1 - theta_1 B - ... - theta_q B^q) (1 - THETA_1 B^s - ... - THETA_bigq B^(bigq s)) e_t.

   Its parameters stand in the order phi, theta, PHI, THETA. */
typedef struct Xel_ArimaOrders {
    Integer p, d, q, bigp, bigd, bigq, s;
} Xel_ArimaOrders;

/* ---- Differences and autocorrelations ---- */

/* Takes nd >= 0 differences of lag 1 of the series x, then nds >= 0 of the lag ns of a season, ns > 0 if nds > 0. xd
   receives the nxd = nx - nd - nds ns > 0 values that remain, and after them, up to xd[nx-1], those that undo it: the
   last ns values before the last seasonal difference, and so on, and the last value of the series at the end. */
XEL_API void g13aac(const double x[], Integer nx, Integer nd, Integer nds, Integer ns, double xd[], Integer* nxd,
                    XelError* fail);

/* Mean, variance and the autocorrelations r of lags 1 to nk < nx of a series, and stat = nx (r_1^2 + ... + r_nk^2),
   about chi-square with nk degrees of freedom for independent values.
     XE_TIME_SERIES_IDEN  the values are all equal; mean and var are set, and stat is 0 */
XEL_API void g13abc(const double x[], Integer nx, Integer nk, double* mean, double* var, double r[], double* stat,
                    XelError* fail);

/* Partial autocorrelations p of lags 1 to nl <= nk from the autocorrelations r of lags 1 to nk, by the Durbin-Levinson
   recursion. f[k-1] is the variance of the errors of the best prediction from k values before, relative to that of the
   series; v holds the coefficients of the last of these predictions, and nvl tells its order.
     XE_INVALID_AUTOCO_COEF  |r[0]| >= 1; nvl is 0
     XE_CORR_NOT_POS_DEF     a later one isn't below 1 in size; the results end at the order nvl, with zeros after it */
XEL_API void g13acc(const double r[], Integer nk, Integer nl, double p[], double f[], double v[], Integer* nvl,
                    XelError* fail);

/* Are the n residuals v of a fitted model independent? r receives their autocorrelations of lags 1 to m, narma < m < n,
   rcm (m by m) the standard errors of these on its diagonal and the correlations between them beside it; chi is the
   statistic of Ljung and Box with df = m - narma degrees of freedom, and siglev the probability of one as large if they
   are independent. par holds the model's narma >= 1 parameters. Let m span four seasons or more, or the standard errors
   are too small.
     XE_G13AS_AR        a factor of the model isn't stationary or invertible; there are no results
     XE_G13AS_ZERO_VAR  the residuals are all equal; rcm isn't set
     XE_G13AS_FACT      factors on either side cancel, or a season is longer than m; rcm is that of independent values
     XE_G13AS_DIAG      a standard error is 0, as for a parameter 0, or a season is longer than m / 2; rcm likewise
   After the last two chi and siglev stand. */
XEL_API void g13asc(const Xel_ArimaOrders* arima, Integer n, const double v[], Integer m, const double par[],
                    Integer narma, double r[], double rcm[], Integer tdrc, double* chi, Integer* df, double* siglev,
                    XelError* fail);

/* ---- Transfer-function and seasonal models ----

   A series explained by others and by noise that follows a seasonal model with a constant c, which is the mean of its
   differences. The response z to one of the other series, x, is omega x_t (a simple input), or with a delay b

     z_t = delta_1 z_{t-1} + ... + delta_p z_{t-p} + omega_0 x_{t-b} - omega_1 x_{t-b-1} - ... - omega_q x_{t-b-q}.

   With one series there are no inputs, and the model is the seasonal one alone. */

/* How the inputs act: set it up with g13byc for nseries series, which are the inputs and the one explained, fill it in
   and free it with g13bzc. Each array has one element for each input, that is nseries - 1. r is 1 for a simple input,
   whose b, q and p don't count, 2 for one that is 0 before the first observation (so subtract its first value), 3 for
   one whose values before that are estimated as well. The twins are the library's own. */
typedef struct Xel_TransfOrders {
    Integer marker;
    Integer *b, *b_twin, *q, *q_twin, *p, *p_twin, *r, *r_twin;
} Xel_TransfOrders;

/* What the print function of a fit is given. */
typedef struct Xel_G13_Report {
    Integer iter;         /* -1 for a first pass that fits what is linear */
    double rss, objf;     /* sum of squares and objective */
    double *para, *sd;    /* the parameters and, in the final report, their standard deviations */
    double df;            /* degrees of freedom */
    Integer npara, nfree; /* parameters, and those estimated; in the final report the number of series */
    /* For each estimated parameter, NULL in the final report: its kind (1 phi, 2 theta, 3 PHI, 4 THETA, 5 a simple
       input's, 6 omega, 7 delta, 8 the constant), and the number of its input series, from 1 on, or 0. */
    Integer *kind, *series;
} Xel_G13_Report;

/* Options and results; initialise it with g13bxc, and free the arrays in it with g13xzc. Results go into the caller's
   arrays where these are set, and else into new ones; a twin marks these as the library's. A res of the caller's has
   nxxy - d - bigd s elements, a noise nxxy, a zt as many rows, and a sttf d + q + max(p, bigq s) + (bigd + bigp) s,
   with b + q + p more for each input that isn't simple. lensttf is only returned, and so is lenres for a res of the
   library's. In seasonal models the first p + bigp s - q - bigq s elements of res, where that is positive, mostly
   are larger than the others, since they lack a past. */
typedef struct Xel_G13_Opt {
    Boolean arrays_alloc;
    char* routine;
    Integer marker1, marker2;
    Boolean cfixed;                   /* TRUE: the constant stays as it is */
    Xel_LikelihoodCriterion criteria; /* Xel_LeastSquares, Xel_Exact (likelihood; the default), Xel_Marginal */
    Integer max_iter;                 /* 50; 0 keeps the parameters, but for c and the omega of simple inputs */
    double alpha, beta;               /* damping of the steps at the start, 0.01, and the factor it changes by, 10 */
    double delta;                     /* 1000: the margin of what counts as stable, in units of the precision */
    double gamma;                     /* 1e-7: the last relative decrease of the objective */
    Integer iter;                     /* out: iterations */
    double* cm;                       /* out: correlations of the parameters, npara by npara */
    Integer tdcm;
    double *cm_twin, *res; /* out: residuals, one for each difference */
    Integer lenres;
    double *res_twin, *zt; /* out: the response to each input, a row for each time */
    Integer tdzt;
    double *zt_twin, *noise, *noise_twin; /* out: what is left of the series */
    Integer lensttf;
    double *sttf, *sttf_twin; /* out: what forecasts need of the past, nsttf values */
    Integer nsttf;
    Xel_PrintLevel print_level; /* Xel_NoPrint, Xel_Soln (the default), Xel_Iter, Xel_Soln_Iter, Xel_Soln_Iter_Full */
    Boolean list;               /* TRUE (the default): the options are printed first */
    void (*print_fun)(const Xel_G13_Report* report, Xel_Comm* comm); /* takes the place of the printout */
    char outfile[512];                                               /* "stdout", "stderr" or a file to append to */
} Xel_G13_Opt;

XEL_API void g13bxc(Xel_G13_Opt* options);
#define xel_tsa_options_init g13bxc
XEL_API void g13xzc(Xel_G13_Opt* options);
XEL_API void g13byc(Integer nseries, Xel_TransfOrders* transfv, XelError* fail);
#define xel_tsa_transf_orders g13byc
XEL_API void g13bzc(Xel_TransfOrders* transfv);

/* Estimates a model by Levenberg-Marquardt steps from nxxy rows of nseries values, the series to be explained last.
   para holds the noise's parameters phi, theta, PHI and THETA, for each input its omega and delta, and c: npara values
   to start from, and then the estimates, with the standard deviations sd. rss is the sum of squares, objf what was
   minimised, df the degrees of freedom. options may be NULL for the defaults, with which the results are printed;
   transfv is read for several series alone.
     XE_ARIMA_TEST_FAILED, XE_DELTA_TEST_FAILED  the model to start from isn't stationary, invertible or stable, or the
                            best one wouldn't be, as often with Xel_LeastSquares
     XE_ITER_FAIL_NIT       max_iter iterations weren't enough, as where the autoregression and the moving average
                            nearly cancel; the results are those of the last
     XE_SOLUTION_FAIL_CONV  the data don't determine the parameters, as where an input is a sum of others, or the sum of
                            squares is out of range
     XE_MAT_NOT_POS_DEF     the results stand, but the data don't tell their errors, and sd and cm are 0: with df < 1,
                            for an input whose differences are 0 or, beside a constant, all the same, as those of
                            dates are, mostly where phi and theta cancel, or where the differences are no longer than
                            bigp + bigq seasons, so that PHI and THETA could be anything

   For each missing value put in any number, and add a simple input that is 1 there and 0 elsewhere, with Xel_Marginal:
   to leave it out would shift the season. The number less its omega is the value to be expected there; fsd of g13bjc
   takes that for exact.

   The search may end at a local optimum, most often with p and q above 0 and from zeros. Start with 0.1 for phi, theta,
   PHI, THETA and delta (less where a kind has ten or more: their sum has to stay below 1), 0 for omega and the mean of
   the differences for c. Then try 0.8, and after that -0.8, for phi_1, theta_1, PHI_1, THETA_1 and delta_1, with 0 for
   those behind them, and keep the smallest objf. With the default criterion and n differences of the series the
   logarithm of the likelihood is -n/2 (log(2 pi objf / n) + 1); with k for the parameters estimated and one for the
   variance, -2 times that + 2 k is Akaike's criterion, which compares models with the same differences. */
XEL_API void g13bec(const Xel_ArimaOrders* arimav, Integer nseries, const Xel_TransfOrders* transfv, double para[],
                    Integer npara, Integer nxxy, const double xxy[], Integer tdxxy, double sd[], double* rss,
                    double* objf, double* df, Xel_G13_Opt* options, XelError* fail);

/* Forecasts fva of the nfv values after those observed, with their standard deviations fsd, from a model that g13bec
   has estimated; only the parameters of simple inputs are fitted anew. xxy has nfv more rows, with the inputs to come.
   Of these, rmsxy[i] > 0 tells that input i is itself a forecast, from a seasonal model whose errors have this
   variance; its orders p, d, q, bigp, bigd, bigq, s stand in column i of mrx and its parameters in column i of parx,
   which has ldparx rows. Where none is, both may be NULL, but for several series ldparx >= 1 and tdmrx, tdparx >=
   nseries - 1 are checked all the same. rmsxy[nseries-1] receives the variance of the noise's errors. options may be
   NULL, but then the settings are printed; its cfixed tells whether the constant was fixed, and zt and noise receive
   what belongs to the forecasts as well, so that arrays of yours need nfv more rows and elements than for g13bec.
     XE_MAT_NOT_POS_DEF  there are no more observations than parameters, so that nothing tells the variance */
XEL_API void g13bjc(const Xel_ArimaOrders* arimav, Integer nseries, const Xel_TransfOrders* transfv, double para[],
                    Integer npara, Integer nxxy, Integer nfv, const double xxy[], Integer tdxxy, double rmsxy[],
                    const Integer mrx[], Integer tdmrx, const double parx[], Integer ldparx, Integer tdparx,
                    double fva[], double fsd[], Xel_G13_Opt* options, XelError* fail);

/* ---- Spectra ----

   The estimates belong to the frequencies 2 pi k / l, k = 0, ..., l/2, in radians for each step in time. From a series,
   the first nx elements of x, mt_correction subtracts nothing (Xel_NoCorrection), the mean (Xel_Mean) or a straight
   line (Xel_Trend); a cosine bell tapers the share px of it, half at either end, 0 <= px <= 1. Its transform has the
   length kc >= 2 nx, a multiple of l without prime factors above 19. Ordinates up to pi / mw away are averaged, 1 <= mw
   <= nx, with equal weights up to the share pw of that distance and then falling to 0, 0 <= pw <= 1; with mw = nx there
   is no smoothing. */

/* The spectrum of a series: *g receives an array of *ng = l/2 + 1 estimates (Xel_Unlogged) or of their logarithms
   (Xel_Logged), which the caller frees with x04bdc. stats receives the degrees of freedom, the factors (logged:
   summands) from an estimate to its lower and upper 95 % confidence limit, and the bandwidth. A flat spectrum is
   variance / (2 pi) high.
     XE_FACTOR_GT, XE_TOO_MANY_FACTORS  of kc; *g holds nothing of use, but must be freed
     XE_CONFID_LIMIT_FACT               there are no confidence limits; all else is right */
XEL_API void g13cbc(Integer nx, Xel_TrendCorrection mt_correction, double px, Integer mw, double pw, Integer l,
                    Integer kc, Xel_SpectrumScale lg_spect, const double x[], double** g, Integer* ng, double stats[4],
                    XelError* fail);

/* The cross spectrum of two series of nxy values: with the other arguments as above, and is, |is| < l, by how many
   steps y follows x, about; the smoothing allows for it. *g is freed with x04bdc, also after a transform has failed.
   */
XEL_API void g13cdc(Integer nxy, Xel_TrendCorrection mt_correction, double pxy, Integer mw, Integer is, double pw,
                    Integer l, Integer kc, const double x[], const double y[], Complex** g, Integer* ng,
                    XelError* fail);

/* Three views of how two series belong together, from their spectra (not logged), their cross spectrum and the stats of
   a spectrum, all computed with the same smoothing; stats[0] >= 3. Limits are at 95 %. A frequency at which a spectrum
   is of no use gets zeros, and the first such fault is told when all else is done:
     XE_BIVAR_SPECTRAL_ESTIM_ZERO, XE_UNIVAR_SPECTRAL_ESTIM_NEG, XE_UNIVAR_SPECTRAL_ESTIM_ZERO
     XE_SQUARED_FREQ_GT_ONE  the cross spectrum is larger than the others allow; the coherency there counts as 1 */

/* Amplitude of the cross spectrum and squared coherency. Above coh_test the latter isn't 0, at a level of 5 %. */
XEL_API void g13cec(const double spec_x[], const double spec_y[], const Complex cross_spec[], Integer ng,
                    const double stats[], double amplitude[], double amplitude_lower[], double amplitude_upper[],
                    double* coh_test, double coherency[], double coherency_lower[], double coherency_upper[],
                    XelError* fail);

/* Gain from x to y, and the phase from 0 to 2 pi by which x is ahead of y. */
XEL_API void g13cfc(const double spec_x[], const double spec_y[], const Complex cross_spec[], Integer ng,
                    const double stats[], double gain[], double gain_lower[], double gain_upper[], double phase[],
                    double phase_lower[], double phase_upper[], XelError* fail);

/* The spectrum of what is left of y without its response to x, with the factors to its limits, and that response, of l
   weights for x now, one step ago, ... (the last ones stand for x still to come), with their standard error, which is
   too small for l <= mw. n is the length of the series, and ng = l/2 + 1. XE_SQUARED_FREQ_GT_ONE also comes where
   nothing is left of y. */
XEL_API void g13cgc(const double spec_x[], const double spec_y[], const Complex cross_spec[], Integer ng,
                    const double stats[], Integer l, Integer n, double noise[], double* noise_lower,
                    double* noise_upper, double impulse[], double* impulse_se, XelError* fail);

/* ---- Kalman filters ----

   For the system x' = A x + B w, y = C x + v, with n states, m noises w and p observations. All matrices are row-major,
   each with its trailing dimension behind it. The filters carry square roots of covariances on by orthogonal
   transformations, which keeps the digits that the covariances themselves would lose; the signs of their diagonals are
   free. tol > 0 raises the tolerance from which on a triangle counts as singular (XE_MAT_SINGULAR). Where an
   observation is missing, take the step with zeros for its row of C and any number for it, and with an error that isn't
   correlated with those of the others. */

/* One step of the covariance filter. s, lower triangular, with s s' the covariance of the predicted state, becomes that
   of the next prediction. q and r are lower triangular square roots of the covariances of w and v; q may be NULL for
   the identity. Unless k is NULL it receives the gain, n by p, which turns the error of the predicted observation into
   the correction of the next state, A times the usual gain, and h the lower triangular square root of that error's
   covariance, p by p. What s and h hold above the diagonal stays. */
XEL_API void g13eac(Integer n, Integer m, Integer p, double s[], Integer tds, const double a[], Integer tda,
                    const double b[], Integer tdb, const double q[], Integer tdq, const double c[], Integer tdc,
                    const double r[], Integer tdr, double k[], Integer tdk, double h[], Integer tdh, double tol,
                    XelError* fail);

/* One step of the covariance filter as by g13eac, with less work, for a system in lower observer Hessenberg form, as
   g13ewc makes it. */
XEL_API void g13ebc(Integer n, Integer m, Integer p, double s[], Integer tds, const double a[], Integer tda,
                    const double b[], Integer tdb, const double q[], Integer tdq, const double c[], Integer tdc,
                    const double r[], Integer tdr, double k[], Integer tdk, double h[], Integer tdh, double tol,
                    XelError* fail);

/* One step of the information filter. t, upper triangular, with t' t the inverse covariance of the state estimate x;
   both move on to the next state. a_inv is the inverse of A, and b is B (inp_ab = Xel_ab_sep) or a_inv B (Xel_ab_prod).
   r_inv and q_inv are upper triangular, with r_inv' r_inv and q_inv' q_inv the inverse covariances of v and w; r_inv
   may be NULL for the identity. r_inv_y is r_inv times the observation y of the next state, and z the mean of w times
   -1. If the new t is singular, x stays. */
XEL_API void g13ecc(Integer n, Integer m, Integer p, Xel_KalmanInputForm inp_ab, double t[], Integer tdt,
                    const double a_inv[], Integer tda, const double b[], Integer tdb, const double r_inv[], Integer tdr,
                    const double c[], Integer tdc, const double q_inv[], Integer tdq, double x[],
                    const double r_inv_y[], const double z[], double tol, XelError* fail);

/* One step of the information filter as by g13ecc, with less work, for a_inv and a_inv_b = a_inv B in upper controller
   Hessenberg form, as g13exc makes it. */
XEL_API void g13edc(Integer n, Integer m, Integer p, double t[], Integer tdt, const double a_inv[], Integer tda,
                    const double a_inv_b[], Integer tdai, const double r_inv[], Integer tdr, const double c[],
                    Integer tdc, const double q_inv[], Integer tdq, double x[], const double r_inv_y[],
                    const double z[], double tol, XelError* fail);

/* Turn the states of a system by an orthogonal U, A becoming U A U' and C becoming C U' (B becoming U B), so that many
   elements are zero:
     Xel_LH_Observer    C(i, j) for j > i          A(i, j) for j > i + p
     Xel_UH_Observer    C(i, j) for j < n - p + i  A(i, j) for j < i - p
     Xel_UH_Controller  B(i, j) for i > j          A(i, j) for i > j + m
     Xel_LH_Controller  B(i, j) for i < n - m + j  A(i, j) for i < j - m
   u, unless NULL, is multiplied by U from the left: begin with the identity to get U itself. */
XEL_API void g13ewc(Integer n, Integer p, Xel_ObserverForm reduceto, double a[], Integer tda, double c[], Integer tdc,
                    double u[], Integer tdu, XelError* fail);
XEL_API void g13exc(Integer n, Integer m, Xel_ControllerForm reduceto, double a[], Integer tda, double b[], Integer tdb,
                    double u[], Integer tdu, XelError* fail);

/* ---- Changing variance ----

   The errors e of a regression y_t = mean + b x_t + e_t are normal with a variance h_t that follows the past, as in the
   series that g05hkc (g13fac, g13fbc), g05hlc (g13fcc, g13fdc) and g05hmc (g13fec, g13ffc) draw. */

/* Fit one to num observations y by maximum likelihood. x has a row of nreg values, which may be 0, for each; mn and
   isym tell whether there are a mean and gamma, 1 or 0 each. theta receives the parameters alpha_0, ..., alpha_q,
   beta_1, ..., beta_p, gamma, mean, b, with q >= 1 and those left out that the model doesn't have; std_err and covar
   their standard errors and covariances, score the derivatives of -log_lik. In g13fec a search keeps gamma at 1e-10 or
   above, so that falls have no less effect than rises. On entry theta holds values to start from, of which, with
   est_opt = Xel_Garch_Est_Initial_True, mean and b are found by least squares, as is h0, the variance that is
   taken to hold before the first observation, from as many first residuals as there are parameters. With
   Xel_Garch_Est_Initial_False it is given: the variance of y leads to the estimates of other programs. resid and
   cond_var receive e and h, and log_lik the logarithm of the likelihood without its constant -num/2 log(2 pi).
   stat_opt = Xel_Garch_Stationary_True keeps the variance from growing without bound, Xel_Garch_Stationary_False
   doesn't. max_iter = 0 evaluates all this at theta and h0 as they are (g13fcc still finds mean, b and h0 if it is to);
   100 iterations are plenty as a rule. tol, from the machine precision to below 1, 1e-8 say, is how far bounds may be
   violated. A search begins with an alpha_0 no higher than a third of the variance of y. It ends at a local optimum, of
   which there may be several: start with alpha 0.1, beta 0.8 and gamma 0, which in g13fac has the unit of y, then with
   beta 0.1, and keep the larger log_lik. A gamma of 1 or -1 in g13fcc, where falls or rises have no effect at all, has
   the standard error 0, and the others are those for a gamma that is given.
     XE_MAT_NOT_FULL_RANK  the regressors depend on each other
     XE_MAT_NOT_POS_DEF    the data don't determine the parameters; only theta and h0 are set
     XW_TOO_MANY_ITER, XW_LIN_NOT_FEASIBLE, XW_KT_CONDITIONS
                           the search ended early; all results are those of its last point */
XEL_API void g13fac(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
                    Integer mn, Integer isym, double theta[], double std_err[], double score[], double covar[],
                    Integer tdc, double* h0, double resid[], double cond_var[], double* log_lik,
                    Xel_GarchStationarity stat_opt, Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol,
                    XelError* fail);
XEL_API void g13fcc(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
                    Integer mn, double theta[], double std_err[], double score[], double covar[], Integer tdc,
                    double* h0, double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
                    Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail);
XEL_API void g13fec(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
                    Integer mn, double theta[], double std_err[], double score[], double covar[], Integer tdc,
                    double* h0, double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
                    Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail);

/* Forecasts of the variance for the nt steps after a series of num >= max(p, q) values resid with the variances
   cond_var, of which the last max(p, q) are read. theta holds alpha_0, ..., alpha_q, beta_1, ..., beta_p, q >= 1; the
   models are those of g05hkc, g05hlc and g05hmc. XE_BAD_PARAM: theta makes a variance that isn't positive;
   XE_OVERFLOW_LIKELY: one is out of range. */
XEL_API void g13fbc(Integer num, Integer nt, Integer p, Integer q, const double theta[], double gamma, double fcast[],
                    const double cond_var[], const double resid[], XelError* fail);
XEL_API void g13fdc(Integer num, Integer nt, Integer p, Integer q, const double theta[], double gamma, double fcast[],
                    const double cond_var[], const double resid[], XelError* fail);
XEL_API void g13ffc(Integer num, Integer nt, Integer p, Integer q, const double theta[], double gamma, double fcast[],
                    const double cond_var[], const double resid[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
