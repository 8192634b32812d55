/* Multivariate methods: components, variates and rotations; discriminant analysis; clusters; points from distances. */
#ifndef XEL_G03_H
#define XEL_G03_H

#include "xel/e04.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Data have a row for each of n observations and a column for each of m variables; those variables take part for which
   isx is positive. Their number, which the caller gives as well, is called nvar or nx. Results have a row or column for
   each of them; but s and loc, like isx, have m elements. wt: NULL, or how often each observation was made, but for
   Xel_Weightsvar; one of weight 0 takes no part. Infinities and NaNs in what takes part are refused
   (XE_2D_REAL_ARRAY_CONS). */

/* ---- Few variables in place of many ----

   The sign of a component, variate or factor is arbitrary: its loadings and scores may all have the opposite one. */

/* z, n by nvar: the variables for which isx isn't 0, less loc and divided by s > 0. */
XEL_API void g03zac(Integer n, Integer m, const double x[], Integer tdx, Integer nvar, const Integer isx[],
                    const double s[], const double loc[], double z[], Integer tdz, XelError* fail);

/* Principal components, nvar < n: otherwise, as for 2,000 cells of a map in 40 years, take f02wec of the centred data.
   pcmatrix tells of which matrix: Xel_MatCorrelation; Xel_MatStandardised, the sums of squares and cross-products of
   centred variables divided by s; Xel_MatSumSq, without s; Xel_MatVarCovar. Neither is formed, so that small components
   keep their digits. For the correlations s receives the variables' lengths, and constant columns count as variation:
   leave them out, or the shares are too small.
     e   nvar by 6: eigenvalue, its share of the variation and the shares so far; the test that all eigenvalues from
         here on are equal: chi-square, degrees of freedom and significance, which is 0 for correlations. An eigenvalue
         that is only rounding errors is 0, and the test leaves it out
     p   nvar by nvar: the loadings, a column for each component
     v   n by nvar: the scores. Their sums of squares are 1 (Xel_ScoresStand) or the eigenvalues (Xel_ScoresNotStand),
         their variances 1 (Xel_ScoresUnitVar) or the eigenvalues (Xel_ScoresEigenval). With wt each row is multiplied
         by the root of its weight
     XE_OBSERV_LT_VAR  the weights add up to less than nvar + 1
     XE_ZERO_EIGVALS   all variables are constant */
XEL_API void g03aac(Xel_PcaMatrix pcmatrix, Xel_PcaScores scores, Integer n, Integer m, const double x[], Integer tdx,
                    const Integer isx[], double s[], const double wt[], Integer nvar, double e[], Integer tde,
                    double p[], Integer tdp, double v[], Integer tdv, XelError* fail);

/* The canonical variates that separate ng >= 2 groups best; ing holds each observation's group, from 1. weight:
   Xel_NoWeights; Xel_Weightsfreq, each observation stands for wt of them; Xel_Weightsvar, its variance is that of the
   others divided by wt. tol >= 0 is for ranks, and correlations up to it count as 0; below the machine precision it
   stands for the root of that.
     nig      how many observations each group has
     cvm      ng by nx: in the first ncv columns the groups' means on the variates, less the overall ones
     e        min(nx, ng - 1) by 6: canonical correlation, its eigenvalue and the share of that; the test that all
              correlations from here on are 0: chi-square, degrees of freedom and significance
     cvx      nx by ng - 1: the loadings of the ncv variates, whose variance within groups is 1
     irankx   the rank of the variables
     XE_GROUPS        fewer than two groups with members, or too few observations
     XE_CANON_CORR_1  the groups don't overlap at all in some direction */
XEL_API void g03acc(Xel_WeightMode weight, Integer n, Integer m, const double x[], Integer tdx, const Integer isx[],
                    Integer nx, const Integer ing[], Integer ng, const double wt[], Integer nig[], double cvm[],
                    Integer tdcvm, double e[], Integer tde, Integer* ncv, double cvx[], Integer tdcvx, double tol,
                    Integer* irankx, XelError* fail);

/* Canonical correlations between the nx variables of z for which isz is positive and the ny for which it is negative;
   n > nx + ny. e is as above, with min(nx, ny) rows; cvx and cvy receive the loadings of the ncv variates, whose
   variance is 1, in as many columns.
     XE_MAT_RANK_ZERO  all variables of a set are constant
     XE_CANON_CORR_1   the sets have a combination in common */
XEL_API void g03adc(Integer n, Integer m, const double z[], Integer tdz, const Integer isz[], Integer nx, Integer ny,
                    const double wt[], double e[], Integer tde, Integer* ncv, double cvx[], Integer tdcvx, double cvy[],
                    Integer tdcvy, double tol, XelError* fail);

/* The orthogonal rotation r of nvar by k loadings fl to simple ones, flr = fl r, 2 <= k <= nvar; tdf is the trailing
   dimension of both. g >= 0: 0 quartimax, 1 varimax, k/2 equamax. Xel_RoLoadStand gives each variable the same say,
   Xel_RoLoadNotStand one by its length. The steps end when the criterion changes by less than acc, relatively; 0 stands
   for the machine precision. iter receives their number.
     XE_ACC_ITER  maxit steps were too few; the results are those of the last one */
XEL_API void g03bac(Xel_LoadingStand stand, double g, Integer nvar, Integer k, const double fl[], Integer tdf,
                    double flr[], double r[], Integer tdr, double acc, Integer maxit, Integer* iter, XelError* fail);

/* Factor analysis by maximum likelihood: nfac factors and a part of its own for each of the nvar variables, nvar < n.
   matrix: Xel_DataCorr and Xel_DataCovar, x are data, and the results in the scale of correlations or of covariances;
   Xel_MatCorr_Covar, x is such a matrix itself, of which the upper triangle is read, m by m, and wt isn't.
     e     nvar eigenvalues, for the scores
     stat  the criterion; the test that so many factors are enough: chi-square, degrees of freedom and significance, all
           0 if there are too few variables for one
     com   the communalities: the share of each variable's variance that the factors explain
     psi   the uniquenesses: variances that they don't explain, at least eps of the whole, precision <= eps < 1
     res   nvar (nvar - 1) / 2 residuals, in the order (1,2), (1,3), (2,3), (1,4), ...: what they don't explain of the
           correlations, or of the elements of a matrix that was given
     fl    nvar by nfac: the loadings
   options are those of e04lbc, which searches for the uniquenesses as shares of the variances; print_fun and
   deriv_check aren't used. With NULL, or unless list is FALSE and print_level Xel_NoPrint, it prints its options and
   the communalities at each step. The condition of data must be below 1/eps. The search may end at a local optimum;
   another order of the variables may lead to a better one.
     XE_MAT_RANK  variables depend on each other, or factors can't be told from the rest
     XW_COND_MIN, XW_TOO_MANY_ITER  the results are those of the point reached */
XEL_API void g03cac(Xel_FactorInput matrix, Integer n, Integer m, const double x[], Integer tdx, Integer nvar,
                    const Integer isx[], Integer nfac, const double wt[], double e[], double stat[], double com[],
                    double psi[], double res[], double fl[], Integer tdfl, Xel_Optim_Options* options, double eps,
                    XelError* fail);

/* The coefficients fs, nvar by nfac, with which variables give the scores of factors. The factors are those of g03cac:
   fl, nvar by nfac, are their loadings before any rotation, psi > 0 the uniquenesses of the variables and e > 1 the
   eigenvalues. If these are in the scale of correlations, the variables must be standardised, and otherwise be less
   their means. Xel_FacScoreRegsn by regression, Xel_FacScoreBart by Bartlett's method. Xel_FacRotate applies the
   rotation r of the loadings; Xel_FacNoRotate reads none. */
XEL_API void g03ccc(Xel_FactorScoreMethod method, Xel_FactorRotate rotate, Integer nvar, Integer nfac,
                    const double fl[], Integer tdfl, const double psi[], const double e[], const double r[],
                    Integer tdr, double fs[], Integer tdfs, XelError* fail);

/* Rotates n points x in m <= n dimensions onto the points y: yhat = alpha x r comes as close as possible, where r may
   reflect as well. alpha is found for Xel_LsqScale and left alone for Xel_NotLsqScale. Before that x and y are changed
   in their places: Xel_NoTransNorm not at all; Xel_Orig both are centred; Xel_Norm both get the length 1; Xel_OrigNorm
   both of these; Xel_OrigCentroid as Xel_Orig, but y and yhat return to the centroid of y at the end;
   Xel_OrigNormCentroid the same after x has got the length of y. res receives the distances between points of y and
   yhat, and rss the sum of their squares.
     XE_NORM_ZERO_PTS, XE_LSQ_SCAL_ZERO_PTS  points that are all 0 have no length */
XEL_API void g03bcc(Xel_ProcrustesStand stand, Xel_ProcrustesScale pscale, Integer n, Integer m, double x[],
                    Integer tdx, double y[], Integer tdy, double yhat[], double r[], Integer tdr, double* alpha,
                    double* rss, double res[], XelError* fail);

/* Points in ndim < n dimensions whose distances come close to d, which is in the order of g03eac: principal
   coordinates, n by ndim in x. eval receives the eigenvalues' shares of their sum, the largest first, all n of them for
   Xel_AllEigVals or ndim for Xel_LargeEigVals; those of distances that no points have may be negative.
     XE_NONZERO_EIGVALS  the distances need fewer dimensions; the coordinates in the others are 0 */
XEL_API void g03fac(Xel_EigenvalueChoice roots, Integer n, const double d[], Integer ndim, double x[], Integer tdx,
                    double eval[], XelError* fail);

/* Finds points as g03fac does, where only the order of the distances counts: moves n points x in ndim < n dimensions,
   which the caller supplies, until their distances fit d best; a pair with a negative d takes no part. Equal d count as
   ascending in the order in which they stand: where many are equal, as with ratings, other orders of the points give
   other solutions. stress, between 0 and 1, is the root of the sum of squares of what the distances lack to ascend with
   d, relative to their own (Xel_Stress); for Xel_SStress they are squared first. fit receives 2 n (n - 1) elements: the
   distances of the points in the order of d and in ascending order of d, and the closest ascending ones in that order
   and in the order of d. options, or NULL, are those of e04dgc, which sees the points about their centroid and in a
   unit of their own until it tells the solution; derivatives are only checked if verify_grad is set, print_fun finds
   fit in comm->real_data, and without options nothing is printed. From the points of g03fac set optim_tol = 1e-13. This
   is Kruskal's nonmetric scaling.
     XE_GRAD_TOO_SMALL  there is nothing to improve: the order is right, or all points are the same and the stress is 1
     XW_TOO_MANY_ITER and the solver's other codes: the results are those of the point reached */
XEL_API void g03fcc(Xel_StressKind type, Integer n, Integer ndim, const double d[], double x[], Integer tdx,
                    double* stress, double fit[], Xel_Optim_Options* options, XelError* fail);

/* ---- Discriminant analysis ---- */

/* What is known of ng >= 2 groups, from observations whose group, from 1, stands in ing. Each must have at least nvar
   observations, and weights of more than 1 in all.
     nig     their numbers
     gmeans  their means, a row for each group
     r       triangles of nvar (nvar + 1) / 2 elements, packed column by column: R with R'R the covariance matrix within
             all groups together, then that of each group
     logdet  the logarithms of the determinants of the groups' covariance matrices
     chisq, dof, prob  Box's test that these matrices are the same
     XE_VAR_RANK        the variables depend on each other in all groups
     XE_GROUP_VAR_RANK  they do so in a group, as in any with no more than nvar observations: there is no test, and the
                        logarithm is infinite; all else is there */
XEL_API void g03dac(Integer n, Integer m, const double x[], Integer tdx, const Integer isx[], Integer nvar,
                    const Integer ing[], Integer ng, const double wt[], Integer nig[], double gmeans[], Integer tdg,
                    double logdet[], double r[], double* chisq, double* dof, double* prob, XelError* fail);

/* Squared Mahalanobis distances from the means of groups, given the results of g03dac; Xel_EqualCovar takes the
   covariances of all groups together, Xel_NotEqualCovar each group's own. Xel_SamplePoints: d, nobs by ng, holds those
   of the observations x. Xel_GroupMeans: d, ng by ng, holds those of the other means, for equal covariances beneath the
   diagonal only; nobs, m, isx, x and tdx are not read. */
XEL_API void g03dbc(Integer equal, Integer mode, Integer nvar, Integer ng, const double gmeans[], Integer tdg,
                    const double r[], Integer nobs, Integer m, const Integer isx[], const double x[], Integer tdx,
                    double d[], Integer tdd, XelError* fail);

/* Allocates nobs observations to the groups of g03dac. type: Xel_DiscrimEstimate takes the estimated densities for the
   true ones, Xel_DiscrimPredict allows for their errors. priors: Xel_EqualPrior; Xel_GroupSizePrior, which prior
   receives; Xel_UserPrior, in prior, with the sum 1. p, nobs by ng, receives the probabilities that the observation
   comes from the group, and igrp the most probable group, or -1 if it is too far from all; p is 0 then. If atypical is
   true, atyp receives the probabilities that an observation of the group is nearer to its mean; near 1 the observation
   hardly belongs there. */
XEL_API void g03dcc(Integer type, Integer equal, Integer priors, Integer nvar, Integer ng, const Integer nig[],
                    const double gmeans[], Integer tdg, const double r[], const double logdet[], Integer nobs,
                    Integer m, const Integer isx[], const double x[], Integer tdx, double prior[], double p[],
                    Integer tdp, Integer igrp[], Boolean atypical, double atyp[], XelError* fail);

/* ---- Clusters ---- */

/* The distances between n >= 2 observations, n (n - 1) / 2 of them: the triangle beneath the diagonal row by row,
   (2,1), (3,1), (3,2), (4,1), ... Each difference is divided by its variable's scale in s: Xel_VarScaleStd the standard
   deviation, Xel_VarScaleRange the range, Xel_NoVarScale 1, all three stored there; or Xel_VarScaleUser the caller's,
   above 0. dist: Xel_DistAbs sums of absolute differences, Xel_DistEuclid, Xel_DistSquared its squares. Xel_MatUp adds
   to the distances in d, Xel_NoMatUp replaces them.
     XE_IDEN_ELEM_COND  a variable is constant and has no scale */
XEL_API void g03eac(Integer update, Integer dist, Integer scale, Integer n, Integer m, const double x[], Integer tdx,
                    const Integer isx[], double s[], double d[], XelError* fail);

/* Hierarchical clustering from the distances d between n >= 2 objects, in the order of g03eac: n clusters of one
   object, of which the two closest merge, the last ones in d among equals, until one is left. d becomes the distances
   of clusters: Xel_SingleLink the smallest between their objects, Xel_CompleteLink the largest, Xel_GroupAverage the
   mean; from squared distances Xel_Centroid, Xel_Median and Xel_MinVariance. A cluster is called by its first object,
   and ilow, ihigh and iorder count the objects from 1. Merge number i joins ihigh[i] to ilow[i] at the distance cd[i],
   i < n - 1; with Xel_MinVariance it is twice what the sum of squares within clusters grows by. iorder receives the
   order of the objects in a dendrogram without crossings, and dord the heights of the links between neighbours there,
   the tree's own last.
     XE_DENDROGRAM  the distances of the merges decrease somewhere, as they may with centroids and medians; all results
                    are there, but there is no dendrogram to draw */
XEL_API void g03ecc(Xel_LinkageMethod method, Integer n, double d[], Integer ilow[], Integer ihigh[], double cd[],
                    Integer iorder[], double dord[], XelError* fail);

/* The dendrogram of g03ecc as nsym levels of distances, each dstep > 0 wide, the first from dmin >= 0 on. Merges at
   dmin + nsym dstep or above aren't drawn, but dstep = (dord[n - 1] - dmin) / nsym shows the whole tree. *rows becomes
   an array of texts, which g03xzc releases; begin with NULL there, since a refused call leaves it alone. With
   Xel_DendNorth and Xel_DendSouth there is a text for each level, three characters for each object, the first level on
   top or at the bottom; with Xel_DendWest and Xel_DendEast one for each object, the first level at the left or at the
   right. */
XEL_API void g03ehc(Xel_DendrogramDirection orient, Integer n, const double dord[], double dmin, double dstep,
                    Integer nsym, char*** rows, XelError* fail);
XEL_API void g03xzc(char*** rows);

/* Cuts the tree of g03ecc into *k clusters, or for *k < 1 where its links are longer than *dlevel > 0. iclass receives
   each object's cluster, from 1, k their number and dlevel the distance of the cut: set both before each call.
     XE_CLUSTER  equal distances allow fewer clusters only; these are in iclass
     XW_INT, XW_2_INT, XW_REAL_REALARR  there is one cluster, or one for each object; dlevel isn't set, though named */
XEL_API void g03ejc(Integer n, const double cd[], const Integer iorder[], const double dord[], Integer* k,
                    double* dlevel, Integer iclass[], XelError* fail);

/* k-means clustering (Hartigan and Wong): divides n >= 2 observations among k >= 2 clusters so that no transfer of one
   of them reduces the sum of squared distances from the clusters' means. centre, k by nvar, says where to start and
   receives the means. iclus receives each observation's cluster, from 1, but isn't set where the weight is 0; csize,
   csumsq and cwsum each cluster's number of observations, sum of squares and sum of weights.
     XE_CLUSTER_EMPTY  no observation is closest to one of the centres
     XE_TOO_MANY       maxit rounds were too few; the results are those of the last one */
XEL_API void g03efc(Integer n, Integer m, const double x[], Integer tdx, const Integer isx[], Integer nvar, Integer k,
                    double centre[], Integer tdc, const double wt[], Integer iclus[], Integer csize[], double csumsq[],
                    double cwsum[], Integer maxit, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
