// g02hac: robust linear regression.
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/monitoring.hpp"
#include "stats/regression/robust_regression.hpp"
#include "xel/g02.h"

using namespace xel::stats;

namespace {

// Fits a linear regression in which outlying rows count less, then estimates the covariances of
// its coefficients. g02hac checks its arguments and gathers them in one RobustProblem that the
// stages read. The stages must run in order: the leverage weights go to wt, the scale constant
// beta is found from them, the iteration uses both for theta, sigma and the residuals, and the
// covariances come last. Mallows' type takes a detour through iterate_weighted, which scales the
// rows before the iteration and restores wt and the residuals after it.
bool bounds_possible(const xel::Report& report, const RobustProblem& problem, double cucv)
{
    const Psi& psi = problem.psi;
    const double m = problem.m;
    // The tests are negated comparisons, so a NaN bound fails as well, and the chain stops at the
    // first fault. With m = 4, Schweppe's type needs a cucv of at least 2 and Mallows' one of at
    // least 4.
    if (psi.kind != Psi::least_squares && problem.scale == by_chi && !(problem.chi_bound > 0.0))
        report.error<XE_INVALID_DCHI_FUN>(problem.chi_bound);
    else if (psi.kind == Psi::huber && !(psi.c > 0.0)) report.error<XE_INVALID_HUBER_FUN>(psi.c);
    else if (psi.kind == Psi::hampel && !(psi.h1 >= 0.0 && psi.h2 >= psi.h1 && psi.h3 >= psi.h2 && psi.h3 > 0.0))
        report.error<XE_BAD_HAMPEL_PSI_FUN>(psi.h1, psi.h2, psi.h3);
    else if (problem.type == schweppe && !(cucv >= std::sqrt(m)))
        report.error<XE_INVALID_SCHWEPPE_REG_C>(cucv, problem.m);
    else if (problem.type == mallows && !(cucv >= m)) report.error<XE_INVALID_MALLOWS_REG_C>(cucv, problem.m);
    else return true;
    return false;
}

// Mallows' type is a regression with these weights.
Integer iterate_weighted(const RobustProblem& problem, double beta, double wt[], RobustEstimates& estimates)
{
    const std::ptrdiff_t n = problem.n, m = problem.m;
    double *x, *y;
    const xel::WorkArrays memory(xel::array(x, n, m), xel::array(y, n));
    if (!memory) return XE_ALLOC_FAIL;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        // Multiplying a row of x and y by the root of its weight makes its squared residual count
        // by the weight itself: a weight of 0.25 halves the row, which quarters the square.
        wt[i] = std::sqrt(wt[i]);
        y[i] = wt[i] * problem.y[i];
        for (std::ptrdiff_t j = 0; j < m; ++j) x[i * m + j] = wt[i] * problem.x(i, j);
    }
    // A copy, so that the caller's problem still refers to the unscaled rows, which the
    // covariances need afterwards. The new x is packed, with m rather than tdx between its rows.
    RobustProblem weighted = problem;
    weighted.x = {x, m};
    weighted.y = y;
    const Integer code = iterate_estimates(weighted, beta, wt, estimates);
    // Undoes the scaling, after a failure too: a root of 0.5 divides the residual and becomes the
    // weight 0.25 again. Rows of weight 0 are left out, since they can't be divided back.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (wt[i] > 0.0) {
            estimates.residuals[i] /= wt[i];
            wt[i] *= wt[i];
        }
    return code;
}

// Standard errors on the diagonal, correlations above it, covariances beneath. False: a variance isn't positive; its
// correlations are 0 then.
bool finish_covariances(Integer m, const xel::MatrixView<double>& c)
{
    bool all_positive = true;
    for (Integer i = 0; i < m; ++i) {
        const bool positive = c(i, i) > 0.0;
        // Divides by the deviation of the column's variable only. The diagonal must still hold
        // variances here, so their roots wait for the second loop. For variances 4 and 9 and a
        // covariance of 3, this gives 3 / 3 = 1, and the second loop makes it 1 / 2 = 0.5.
        for (Integer j = 0; j < i; ++j) c(j, i) = positive && c(j, j) > 0.0 ? c(j, i) / std::sqrt(c(i, i)) : 0.0;
        all_positive = all_positive && positive;
    }
    for (Integer i = 0; i < m; ++i) {
        // Such a variance stays on the diagonal as it is, without a root.
        if (!(c(i, i) > 0.0)) continue;
        c(i, i) = std::sqrt(c(i, i));
        for (Integer j = i + 1; j < m; ++j) c(i, j) /= c(i, i);
    }
    return all_positive;
}

}  // namespace

void g02hac(Xel_RegType regtype, Xel_PsiFun psifun, Xel_SigmaEst sigma_est, Xel_CovMatEst covmat_est, Integer n,
            Integer m, const double x[], Integer tdx, const double y[], double cpsi, const double hpsi[], double cucv,
            double dchi, double theta[], double* sigma, double c[], Integer tdc, double rs[], double wt[], double tol,
            Integer max_iter, Integer print_iter, const char* outfile, double info[], XelError* fail)
{
    const xel::Report report("g02hac", fail);
    if (!report.one_of("regtype", regtype, {Xel_HuberReg, Xel_MallowsReg, Xel_SchweppeReg}) ||
        !report.one_of("psifun", psifun, {Xel_Lsq, Xel_HuberFun, Xel_HampelFun, Xel_AndrewFun, Xel_TukeyFun}) ||
        !report.one_of("sigma_est", sigma_est, {Xel_SigmaRes, Xel_SigmaConst, Xel_SigmaChi}) ||
        !report.one_of("covmat_est", covmat_est, {Xel_CovMatAve, Xel_CovMatObs}) || !report.at_least("n", n, 2) ||
        !report.at_least("m", m, 1))
        return;
    // Equality is refused too, so that at least one degree of freedom is left for the residuals.
    if (m >= n) return report.error<XE_2_INT_ARG_GE>("m", m, "n", n, "m", "n");
    if (!report.spans("tdx", tdx, "m", m) || !report.spans("tdc", tdc, "m", m) ||
        !report.above("sigma", *sigma, 0.0, "0.0"))
        return;
    const double none[3]{};
    // hpsi is read for Hampel's function only, so it may be null for the others.
    const double* const breaks = psifun == Xel_HampelFun ? hpsi : none;
    Xel_OutFile monitor;
    // The kind of psi is the distance of psifun from Xel_Lsq, so those enumerators must keep the
    // order of Psi's kinds. The problem already points to monitor, which is opened further down,
    // before a stage runs.
    RobustProblem problem{regtype == Xel_HuberReg     ? huber_type
                          : regtype == Xel_MallowsReg ? mallows
                                                      : schweppe,
                          {psifun - Xel_Lsq, cpsi, breaks[0], breaks[1], breaks[2]},
                          sigma_est == Xel_SigmaRes   ? by_median
                          : sigma_est == Xel_SigmaChi ? by_chi
                                                      : constant_scale,
                          n,
                          m,
                          {x, tdx},
                          y,
                          cucv,
                          dchi,
                          {tol, max_iter, print_iter, &monitor}};
    // The || stops at the first fault, so the data are scanned only after the cheap tests, and the
    // output file is opened only when everything else is usable.
    if (!bounds_possible(report, problem, cucv) || !report.above("tol", tol, 0.0, "0.0") ||
        !report.above("max_iter", max_iter, 0) || !data_usable(report, "x", {n, m, {x, tdx}}) ||
        !data_usable(report, "y", n, y) || !open_monitoring(report, outfile, monitor))
        return;

    Integer weight_steps = 0;
    const Integer weight_code = find_leverage_weights(problem, wt, weight_steps);
    if (weight_code != XE_NOERROR) return report.error(weight_code);
    double beta = 0.0;
    // A failure here is reported but doesn't end the work: the fit goes on with beta as it stands.
    if (!find_scale_constant(problem, wt, beta)) report.error<XE_BETA1_ITER_EXCEEDED>();

    RobustEstimates estimates{theta, *sigma, rs};
    Integer code = problem.type == mallows ? iterate_weighted(problem, beta, wt, estimates)
                                           : iterate_estimates(problem, beta, wt, estimates);
    if (code == XE_NOERROR) {
        // Takes the original problem, also for Mallows' type, and so relies on iterate_weighted
        // having restored the weights and residuals.
        code = find_robust_covariances(problem, covmat_est == Xel_CovMatAve, wt, estimates, {c, tdc});
        if (code == XE_NOERROR && !finish_covariances(m, {c, tdc})) code = XE_VAR_THETA_LEQ_ZERO;
    }
    // Filled whether or not the fit succeeded; info needs four elements.
    info[0] = beta;
    info[1] = weight_steps;
    info[2] = estimates.iterations;
    info[3] = estimates.rank;
    if (code == XE_ERR_DOF_LEQ_ZERO) report.error<XE_ERR_DOF_LEQ_ZERO>(n, estimates.rank);
    else if (code != XE_NOERROR) report.error(code);  // a success isn't reported
}
