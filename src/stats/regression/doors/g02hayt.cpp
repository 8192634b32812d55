// g02hay, g02haw, g02hav, g02hat, g02hau, g02hax, g02haz: the stages of a robust linear regression.
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/robust_regression.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

// Lets callers run the stages of a robust regression one by one: leverage weights, standardised
// rows, the scale constant, the estimates and the covariances. Most of the functions pack their
// arguments into a RobustProblem, with zeros and null pointers for what their stage doesn't need,
// and turn its outcome into a small number in result. The weights link the stages: g02hay fills
// wt, and g02hat, g02hax and g02haz read it.
void g02hay(Integer itype, Integer n, Integer m, const double x[], Integer tdx, Integer, double cucv, double wt[],
            Integer max_iter, Integer print_iter, Xel_OutFile* outrec, double tol, Integer* nitw, double[], double[],
            double[], Integer* result)
{
    // A positive itype picks Schweppe's weights, zero or a negative one Mallows'.
    const RobustProblem problem{
        itype > 0 ? schweppe : mallows,     {}, constant_scale, n, m, {x, tdx}, nullptr, cucv, 0.0,
        {tol, max_iter, print_iter, outrec}};
    // Running out of iterations becomes 1; other codes, success among them, pass unchanged.
    const Integer code = find_leverage_weights(problem, wt, *nitw);
    *result = code == XE_WT_ITER_EXCEEDED ? 1 : code;
}

void g02haw(const double x[], double a[], double cucv, Integer n, Integer m, Integer, Integer tdx, Integer max_iter,
            Integer print_iter, Xel_OutFile* outrec, double tol, Integer* nitw, double z[], double work[], Integer icu,
            Integer* result)
{
    // Here only an icu of exactly 1 means Schweppe's type, whereas g02hay takes any positive
    // number.
    const RobustProblem problem{
        icu == 1 ? schweppe : mallows,      {}, constant_scale, n, m, {x, tdx}, nullptr, cucv, 0.0,
        {tol, max_iter, print_iter, outrec}};
    *result = standardise_rows(problem, a, work, z, *nitw) ? 0 : 1;
    // z and work have served standardise_rows before and are now used again: z must have room for
    // n lengths, and work takes a copy of each row so that x stays as it is. With m = 1, a[0] =
    // 0.5 and a row of -4, z[i] becomes 2. After a failure the loop doesn't run, and z holds no
    // lengths.
    for (Integer i = 0; i < n && *result == 0; ++i) {
        xel::copy(m, row(problem.x, i, 0), work);
        multiply_by_triangle(m, a, work);
        z[i] = xel::norm(m, work);
    }
}

double g02hav(double t, Integer icu, double c) { return distance_weight(t, icu == 1, c); }

void g02hat(Integer isigma, Integer itype, Integer ipsi, Integer n, double dchi, const double wt[], double* beta,
            Integer max_iter, double tol, double[], Integer* result)
{
    // The constant depends on the weights and not on the rows, so m is 0 and x is null. itype and
    // isigma are cast without a test and must already be numbers of the enumerators.
    const RobustProblem problem{
        RobustType{itype},          {ipsi}, ScaleEstimate{isigma}, n, 0, {nullptr, 1}, nullptr, 0.0, dchi,
        {tol, max_iter, 0, nullptr}};
    *result = find_scale_constant(problem, wt, *beta) ? 0 : 1;
}

double g02hau(double t, Integer ipsi, double c, double h1, double h2, double h3)
{
    return Psi{ipsi, c, h1, h2, h3}.derivative(t);
}

void g02hax(Integer itype, Integer ipsi, Integer isigma, Integer n, Integer m, const double x[], Integer tdx,
            const double y[], double beta, double cpsi, double h1, double h2, double h3, double cucv, double dchi,
            const double wt[], double theta[], Integer* k, double* sigma, double rs[], double tol, Integer max_iter,
            Integer print_iter, Xel_OutFile* outrec, Integer* nit, double[], Integer* result)
{
    const RobustProblem problem{RobustType{itype},
                                {ipsi, cpsi, h1, h2, h3},
                                ScaleEstimate{isigma},
                                n,
                                m,
                                {x, tdx},
                                y,
                                cucv,
                                dchi,
                                {tol, max_iter, print_iter, outrec}};
    RobustEstimates estimates{theta, *sigma, rs};
    // The rows and wt go in as they come. The scaling that iterate_weighted does for Mallows' type
    // is left to the caller. The rank and the number of iterations are handed back even after a
    // failure.
    const Integer code = iterate_estimates(problem, beta, wt, estimates);
    *k = estimates.rank;
    *nit = estimates.iterations;
    *result = code == XE_ESTIM_SIGMA_ZERO     ? 1
            : code == XE_LSQ_FAIL_CONV        ? 2
            : code == XE_THETA_ITER_EXCEEDED  ? 3
            : code == XE_WT_LSQ_NOT_FULL_RANK ? 4
            : code == XE_ERR_DOF_LEQ_ZERO     ? 12
                                              : code;
}

void g02haz(Integer itype, Integer ipsi, Integer icov, double sigma, Integer n, Integer m, const double x[],
            Integer tdx, const double rs[], const double wt[], double cpsi, double h1, double h2, double h3, double c[],
            Integer tdc, double[], double[], double[], Integer* result)
{
    // Nothing is iterated here, so the limits are zeros and there is no monitor.
    const RobustProblem problem{
        RobustType{itype},   {ipsi, cpsi, h1, h2, h3}, constant_scale, n, m, {x, tdx}, nullptr, 0.0, 0.0,
        {0.0, 0, 0, nullptr}};
    // The residuals are only read.
    const RobustEstimates estimates{nullptr, sigma, const_cast<double*>(rs)};
    // c keeps plain covariances: the standard errors and correlations that g02hac forms with
    // finish_covariances aren't made here.
    const Integer code = find_robust_covariances(problem, icov == 1, wt, estimates, {c, tdc});
    *result = code == XE_REG_MAT_SINGULAR ? 1 : code == XE_COV_MAT_FACTOR_ZERO ? 2 : code;
}
