/*
 * Fits a regression whose errors have a changing variance, by maximum likelihood. The model is
 * first brought to standard units, in which an optional least-squares start and a search under
 * bounds take place. At the parameters found the likelihood is evaluated once more, now with the
 * information matrix, whose inverse gives the covariances. Everything is then brought back to the
 * caller's units. at.theta is in standard units and theta in the caller's, and the two must not be
 * mixed. The argument checks have to pass before a run, which relies on the sizes they establish.
 */
#include "stats/timeseries/variance_fit.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/least_squares.hpp"
#include "linalg/factor/cholesky.hpp"
#include "optim/dense_nlp/nonlinear_solver.hpp"
#include "optim/options/free_by_name.hpp"
#include "optim/options/members.hpp"
#include "optim/options/solvers.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/standard_regression.hpp"

namespace xel::stats {
namespace {

// The mean and the regression coefficients by least squares, and the variance h0 of the first residuals, as many as
// there are parameters.
Integer estimate_start(VarianceRegression& model, double theta[])
{
    // k may be 0, with neither a mean nor regressors; then nothing is solved and the residuals are
    // y itself.
    const std::ptrdiff_t count = model.count, k = std::ptrdiff_t{model.has_mean} + model.regressors;
    double *matrix, *rest, *values, *work;
    const WorkArrays memory(array(matrix, count, k), array(rest, count), array(values, k), array(work, k));
    if (!memory) return XE_ALLOC_FAIL;
    std::copy_n(model.y, count, rest);
    double* const coefficients = theta + model.variance_parameters();
    // With a mean, column 0 is all ones and column j holds regressor j - 1; without one, column j
    // holds regressor j.
    const auto element = [&](std::ptrdiff_t t, std::ptrdiff_t j) {
        return model.has_mean && j == 0 ? 1.0 : model.regressor(t, j - model.has_mean);
    };
    if (k > 0) {
        for (std::ptrdiff_t t = 0; t < count; ++t)
            for (std::ptrdiff_t j = 0; j < k; ++j) matrix[t * k + j] = element(t, j);
        constexpr double tolerance = 1e-8;
        const LeastSquaresOutcome outcome =
            solve_least_squares(model.count, static_cast<Integer>(k), {matrix, k}, rest, tolerance, values, work);
        if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_INTERNAL_ERROR;
        if (outcome.rank < k) return XE_MAT_NOT_FULL_RANK;
        if (!outcome.in_range || !all_finite(k, rest)) return XE_INTERNAL_ERROR;
        // The solver leaves the coefficients in the first k places of rest, where y was. They go
        // behind the variance parameters, the mean first.
        std::copy_n(rest, k, coefficients);
    }
    const std::ptrdiff_t first = model.parameters();
    double squares = 0.0;
    // matrix and rest were handed to the solver as working space, so the residuals are formed anew
    // from the model. This reads the first parameters() observations, and there must be that many.
    for (std::ptrdiff_t t = 0; t < first; ++t) {
        double residual = model.y[t];
        for (std::ptrdiff_t j = 0; j < k; ++j) residual -= coefficients[j] * element(t, j);
        squares += residual * residual;
    }
    model.h0 = squares / first;
    return XE_NOERROR;
}

// The likelihood as the solver sees it: for each observation, so that their number doesn't count, and with a value that
// leads back where there is no likelihood.
struct MeanLikelihood {
    const VarianceRegression& model;
    const VarianceKind& kind;
    LikelihoodResults& results;

    static void call(Integer n, const double theta[], double* objf, double g[], Xel_Comm* comm)
    {
        const MeanLikelihood& at = *static_cast<const MeanLikelihood*>(comm->user_data);
        constexpr double no_likelihood = 1e10;
        // The solver minimises, and value is the negative log-likelihood. With 200 observations
        // and a value of 300 it sees 1.5. Where there is no likelihood it sees 1e10 with a
        // gradient of 0, so that stale numbers in results aren't used.
        const bool found = at.kind.likelihood(at.model, theta, at.results);
        *objf = found ? at.results.value / at.model.count : no_likelihood;
        for (Integer i = 0; i < n; ++i) g[i] = found ? at.results.gradient[i] / at.model.count : 0.0;
    }
};

// lower and upper have one place more than there are parameters: the last is for the weighted sum
// whose factors are in row. With 5 parameters, index 5 bounds the sum.
struct SearchArrays {
    double *theta, *g, *lower, *upper, *row;
};

// The bounds, and the weights of past shocks and variances, whose sum is to stay below 1.
void set_constraints(const VarianceRegression& model, bool stationary, const VarianceKind& kind, const SearchArrays& at)
{
    constexpr double least = 1e-10, none = 1e20, most_weight = 0.999;
    // The constant term of the variance is at 0, the q and p weights follow, and gamma, if there
    // is one, is next. With q = 1 and p = 1 the weights are at 1 and 2 and gamma at 3.
    const std::ptrdiff_t n = model.parameters(), weights = std::ptrdiff_t{1} + model.q + model.p;
    std::fill_n(at.lower, n + 1, -none);
    std::fill_n(at.upper, n + 1, none);
    std::fill_n(at.row, n, 0.0);
    // These narrower bounds overwrite the open ones set above, so the order has to stay. The mean
    // and the regression coefficients remain free.
    std::fill_n(at.lower, weights, least);
    std::fill_n(at.upper + 1, weights - 1, stationary ? 1.0 : none);
    std::fill_n(at.row + 1, weights - 1, 1.0);
    if (model.has_gamma) {
        at.lower[weights] = kind.least_gamma;
        // Gamma acts in the term of each of the q shocks, so its share counts q times: a share of
        // 0.5 with q = 2 gives a factor of 1.
        at.row[weights] = kind.gamma_share * model.q;
    }
    at.lower[n] = least;
    if (stationary) at.upper[n] = most_weight;
}

// Moves the parameters to the maximum of the likelihood. The solver's outcome is in its record.
void maximise(const VarianceFit& fit, const VarianceRegression& model, const VarianceKind& kind,
              LikelihoodResults& results, const SearchArrays& at, SilentError& outcome)
{
    using namespace optim;
    const Integer n = static_cast<Integer>(model.parameters());
    const bool stationary = fit.stat_opt == Xel_Garch_Stationary_True;
    // Without the stationary condition the solver is told of no linear constraint, and row and the
    // last pair of bounds play no part.
    const Integer constraints = stationary ? 1 : 0;
    MeanLikelihood likelihood{model, kind, results};
    // Far above the variance the likelihood is flat, and from all of it searches end on a lower top half as often again
    // as from a third, which this is in squares of the mean size.
    constexpr double highest_start = 0.5;
    at.theta[0] = std::min(at.theta[0], highest_start);
    set_constraints(model, stationary, kind, at);

    Xel_Optim_Options options;
    initialise(options);
    options.print_level = Xel_NoPrint;
    options.list = FALSE;
    options.max_iter = fit.max_iter;
    options.obj_deriv = TRUE;
    options.verify_grad = Xel_NoCheck;
    options.lin_feas_tol = fit.tol;
    Xel_Comm comm{};
    comm.user_data = &likelihood;
    const Report report("e04ucc", &outcome);
    const NonlinearArguments given{n, constraints, 0, at.row, n, at.lower, at.upper, at.theta};
    {
        // The braces end the call before the arrays in its options are released below. Each step
        // of the condition runs if the one before succeeded, and the search starts after all
        // three.
        SolverCall call(nonlinear_program, {.n = n, .nclin = constraints, .ncnlin = 0}, &options, &comm, report);
        if (call.take_options() && call.begin() && bounds_and_states_suit(given, call, report)) {
            SmoothFunction objective(MeanLikelihood::call, n, at.g, call.comm);
            NonlinearConstraints no_constraints(nullptr, 0, n, call.options.conjac, call.comm);
            solve(given, objective, no_constraints, call, report, &outcome);
        }
    }
    // A record of its own, so that the release can't overwrite the outcome of the search.
    SilentError none;
    free_by_name(&options, "all", Report("e04xzc", &none));
}

// Where falls or rises have no effect, a little more or less of gamma does the same as of the alphas, and only rounding
// errors would tell their variances. Gamma isn't estimated there, but lies on an edge.
bool is_on_edge(double gamma)
{
    constexpr double near = 1e-4;  // no series is long enough to tell less
    // Both signs count: 0.99995 and -1.00005 are on an edge, 0.999 isn't.
    return std::fabs(std::fabs(gamma) - 1.0) < near;
}

// From the information, in the lower triangle, to the covariances; those of a parameter k that isn't estimated are 0.
bool find_covariances(std::ptrdiff_t n, const MatrixView<double>& a, std::ptrdiff_t k)
{
    const auto set_apart = [&](double diagonal) {
        // Goes along row k up to the diagonal and then down column k, all within the lower
        // triangle. For n = 3 and k = 1 these are (1,0), (1,1) and (2,1). With k = -1 nothing is
        // touched.
        for (std::ptrdiff_t i = 0; k >= 0 && i < n; ++i) a(std::max(i, k), std::min(i, k)) = i == k ? diagonal : 0.0;
    };
    // A 1 on the diagonal with zeros beside it keeps the matrix positive definite in k and leaves
    // the inverse for the others as if k weren't there. The second call then clears that 1.
    set_apart(1.0);
    const Integer order = static_cast<Integer>(n);
    if (!factorise_determined(order, a) || invert_from_cholesky(order, a) != 0) return false;
    set_apart(0.0);
    return all_finite(n * n, a.first);
}

// Codes after which the point reached is still used: the run goes on to the covariances. Other
// failures end it.
bool is_warning(Integer code)
{
    for (const Integer warning : {XW_TOO_MANY_ITER, XW_LIN_NOT_FEASIBLE, XW_NONLIN_NOT_FEASIBLE, XW_OVERFLOW_WARN,
                                  XW_NOT_CONVERGED, XW_KT_CONDITIONS})
        if (code == warning) return true;
    return false;
}

}  // namespace

bool VarianceFit::accepts(const Report& report, const VarianceKind& kind, TdxFollows place, Integer mn,
                          Integer isym) const
{
    // tdx is checked at one of three points in the chain, the one that `place` names, so that the
    // first error reported follows the argument order of the calling function.
    const auto has_tdx = [&](TdxFollows here) {
        return here != place || report.spans("tdx", model.tdx, "nreg", model.regressors);
    };
    const auto is_flag = [&](const char* name, Integer flag) {
        if (flag == 0 || flag == 1) return true;
        return report.refuse<XE_INVALID_INT_RANGE_2>(flag, name, 0, "to", 1);
    };
    // The number of parameters depends on nreg, p and q, so this is called after their checks.
    const auto covers_parameters = [&](const char* name, Integer value) {
        if (value >= model.parameters()) return true;
        return report.refuse<XE_2_INT_ARG_LT>(name, value, kind.count_name, model.parameters(), name, kind.count_name);
    };
    // The data come last: reading them needs a valid num, nreg and tdx.
    return report.one_of("stat_opt", stat_opt, {Xel_Garch_Stationary_True, Xel_Garch_Stationary_False}) &&
           report.one_of("est_opt", est_opt, {Xel_Garch_Est_Initial_True, Xel_Garch_Est_Initial_False}) &&
           report.at_least("nreg", model.regressors, 0) && has_tdx(TdxFollows::nreg) && is_flag("isym", isym) &&
           is_flag("mn", mn) && report.at_least("q", model.q, 1) && report.at_least("p", model.p, 0) &&
           has_tdx(TdxFollows::p) && covers_parameters("tdc", tdc) && has_tdx(TdxFollows::tdc) &&
           report.at_least("max_iter", max_iter, 0) && covers_parameters("num", model.count) &&
           data_usable(report, "y", model.count, model.y) &&
           data_usable(report, "x", {model.count, model.regressors, {model.x, model.tdx}});
}

void VarianceFit::run(const VarianceKind& kind, const Report& report, XelError* fail)
{
    const std::ptrdiff_t n = model.parameters(), means = model.variance_parameters();
    StandardRegression standard(model, kind.gamma_has_units);
    LikelihoodResults results{};
    SearchArrays at;
    double* information;
    const WorkArrays memory(array(results.residuals, model.count), array(results.variances, model.count),
                            array(results.slopes, std::ptrdiff_t{model.p} + 1, n), array(results.gradient, n),
                            array(at.theta, n), array(at.g, n), array(at.lower, n + 1), array(at.upper, n + 1),
                            array(at.row, n), array(information, n, n));
    if (!standard || !memory) return report.out_of_memory();
    standard.standardise(theta, at.theta);
    // With no search to follow, a start is estimated just for the kinds that ask for it.
    if (est_opt == Xel_Garch_Est_Initial_True && (max_iter > 0 || kind.always_estimates_start)) {
        const Integer fault = estimate_start(standard.model, at.theta);
        if (fault == XE_MAT_NOT_FULL_RANK) return report.error<XE_MAT_NOT_FULL_RANK>("X");
        if (fault != XE_NOERROR) return report.error(fault);
        *h0 = standard.model.h0 * standard.unit_of_variance();
        // estimate_start changes nothing in at.theta before index `means`.
        standard.restore(at.theta, theta, means);
    }

    SilentError outcome;
    if (max_iter > 0) {
        maximise(*this, standard.model, kind, results, at, outcome);
        // Done before the outcome is looked at, so theta holds the last point even when an error
        // is returned.
        standard.restore(at.theta, theta);
        if (outcome.code == XE_ALLOC_FAIL) return report.out_of_memory();
        if (outcome.failed() && !is_warning(outcome.code)) return report.error<XE_INTERNAL_ERROR>();
    }

    std::fill_n(information, n * n, 0.0);
    // Set after the search, during which the likelihood is evaluated without a matrix.
    results.information = {information, n};
    // Gamma is the last of the variance parameters, hence means - 1; -1 stands for none.
    const std::ptrdiff_t not_estimated = kind.gamma_has_edges && is_on_edge(theta[means - 1]) ? means - 1 : -1;
    // The solver's last evaluation needn't have been at the point it returns, so all results are
    // computed again here. With max_iter = 0 this is the evaluation at the given parameters.
    if (!kind.likelihood(standard.model, at.theta, results) || !find_covariances(n, results.information, not_estimated))
        return report.error<XE_MAT_NOT_POS_DEF>();
    // The covariances are in the lower triangle; the upper one is filled for the rows copied to
    // covar.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) results.information(j, i) = results.information(i, j);
    standard.restore_results(results);
    *log_lik = -results.value;
    std::copy_n(results.residuals, model.count, resid);
    std::copy_n(results.variances, model.count, cond_var);
    std::copy_n(results.gradient, n, score);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        // A gamma on an edge gets a standard error of 0, as its variance was set to 0.
        std_err[i] = std::sqrt(results.information(i, i));
        // Rows of covar are tdc apart; what lies beyond the first n values of a row stays
        // untouched.
        std::copy_n(information + i * n, n, covar + i * tdc);
    }
    // An optimum that can't be made out any better is as good as any.
    if (outcome.failed() && outcome.code != XW_NOT_CONVERGED)
        return p01acc(outcome.message, outcome.code, kind.name, fail);
    report.success();
}

}  // namespace xel::stats
