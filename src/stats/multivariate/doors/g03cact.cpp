// g03cac: factor analysis by maximum likelihood.
#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/machine.hpp"
#include "frame/output.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/options/solvers.hpp"
#include "optim/small/free_set.hpp"
#include "optim/small/modified_newton.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/factor_model.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Why the model may stop a search: with the flag -1, -2, -3.
constexpr Integer stops[] = {XE_MAT_RANK, XE_SVD_NOT_CONV, XE_ALLOC_FAIL};

// The solver's callbacks return nothing, so a failure of the model travels in comm->flag, and a
// negative flag stops the search. The code must be one of stops, because find_uniquenesses turns
// the flag back into a code by indexing that array.
bool goes_on(Integer code, Xel_Comm* comm)
{
    // The pointer difference is minus the position in stops: XE_MAT_RANK at 0 gives -1,
    // XE_ALLOC_FAIL at 2 gives -3.
    if (code != XE_NOERROR) comm->flag = static_cast<Integer>(stops - std::find(stops, std::end(stops), code)) - 1;
    return code == XE_NOERROR;
}

// Points at the caller's own arrays and owns nothing. psi does double duty: the solver moves its
// point there, and store_factors rescales it at the end.
struct FactorResults {
    double *e, *stat, *com, *psi, *res;  // as g03cac has them: e eigenvalues, com communalities, res residuals
    xel::MatrixView<double> loadings;
};

// psi comes relative to the variances, and leaves in the scale of the loadings.
void store_factors(const FactorModel& model, Xel_FactorInput matrix, Integer nvar, Integer nfac, const double scales[],
                   const FactorResults& results)
{
    std::copy_n(model.eigenvalues(), nvar, results.e);
    // The loadings go in relative to unit variances first, because the residuals below need them
    // so. The last loop brings them to the scale of the data.
    for (Integer i = 0; i < nvar; ++i)
        for (Integer k = 0; k < nfac; ++k) results.loadings(i, k) = model.loading(i, k);

    // The residuals are the part above the diagonal, column by column: for 3 variables the pairs
    // (0,1), (0,2), (1,2), so nvar * (nvar - 1) / 2 elements.
    double* residual = results.res;
    for (Integer j = 1; j < nvar; ++j)
        for (Integer i = 0; i < j; ++i) {
            const double fitted = xel::dot(nfac, row(results.loadings, i, 0), row(results.loadings, j, 0));
            // Only for a matrix given by the caller do the residuals take the scale of that
            // matrix. From data they stay correlations, even with Xel_DataCovar.
            const double unit = matrix == Xel_MatCorr_Covar ? scales[i] * scales[j] : 1.0;
            *residual++ = unit * (model.correlation(i, j) - fitted);
        }

    for (Integer i = 0; i < nvar; ++i) {
        // This must come before psi is rescaled, as the two add up to 1 only in relative terms.
        // With psi = 0.3 and a scale of 2, the communality is 0.7, psi leaves as 1.2 and the
        // loadings are doubled.
        results.com[i] = 1.0 - results.psi[i];
        if (matrix == Xel_DataCorr) continue;
        results.psi[i] *= scales[i] * scales[i];
        for (Integer k = 0; k < nfac; ++k) results.loadings(i, k) *= scales[i];
    }
}

// Bartlett's test that so many factors are enough. Returns false if there is no significance.
bool test_factors(double misfit, double count, Integer nvar, Integer nfac, double stat[])
{
    // Zeros remain in the last three wherever the test can't be made.
    std::fill_n(stat, 4, 0.0);
    stat[0] = misfit;
    // Six variables and 2 factors give 0.5 * (16 - 8) = 4 degrees of freedom; 4 variables and 2
    // factors give -1, and there is nothing to test.
    const double left = static_cast<double>(nvar) - nfac, freedom = 0.5 * (left * left - nvar - nfac);
    // For a count of 100, 6 variables and 2 factors the misfit is multiplied by 99 - 17/6 - 4/3,
    // about 94.83.
    const double statistic = (count - 1.0 - (2.0 * nvar + 5.0) / 6.0 - 2.0 * nfac / 3.0) * misfit;
    // Not a failure: the caller gets the misfit alone, with zeros after it.
    if (freedom <= 0.0 || statistic < 0.0) return true;
    stat[1] = statistic;
    stat[2] = freedom;
    stat[3] = chi_square_tails(statistic, freedom).upper;
    return !std::isnan(stat[3]);
}

// Fills the model with correlations and scales with what restores the original units. Both come
// from the data or from the caller's matrix.
Integer take_correlations(FactorModel& model, Xel_FactorInput matrix, const Observations& input, double count,
                          double eps, double scales[])
{
    // The given matrix has m rows, not n, so the view is built anew with m both ways and without
    // weights. n matters then only through count.
    if (matrix == Xel_MatCorr_Covar)
        return model.take_matrix({input.m, input.m, input.x, nullptr, input.selected}, scales);
    return model.take_data(input, count, eps, scales);
}

bool sizes_are_right(const xel::Report& report, Integer n, Integer m, Integer tdx, Integer nvar, Integer nfac,
                     Integer tdfl, double eps)
{
    if (!report.at_least("nvar", nvar, 2)) return false;
    // The first failure ends the chain. Checks such as spans report for themselves and return at
    // once; the tests that report here fall through to the return at the end. eps must be below 1
    // because it is the lower bound of uniquenesses whose upper bound is 1, and the negation
    // refuses an eps that is not a number.
    if (n <= nvar) report.error<XE_2_INT_ARG_LE>("n", n, "nvar", nvar, "n", "nvar");
    else if (!report.spans("m", m, "nvar", nvar) || !report.spans("tdx", tdx, "m", m) ||
             !report.spans("tdfl", tdfl, "nfac", nfac) || !report.at_least("nfac", nfac, 1))
        return false;
    else if (nfac > nvar) report.error<XE_2_INT_ARG_GT>("nfac", nfac, "nvar", nvar, "nfac", "nvar");
    else if (!(eps >= xel::precision && eps < 1.0))
        report.error<XE_INVALID_REAL_RANGE_EF>(eps, "eps", xel::precision, " <= eps < ", 1.0);
    else return true;
    return false;
}

// What the caller left open differs from the solver's own defaults.
void settle_search(const Xel_Optim_Options* callers, Integer nvar, Xel_Optim_Options& in_force)
{
    constexpr Integer most = std::numeric_limits<Integer>::max();
    // The caller's options are asked, not those in force, which may already hold a default of the
    // solver. Six variables get 600 iterations; the comparison keeps the product from overflowing.
    if (callers == nullptr || callers->max_iter == xel::optim::unset_number)
        in_force.max_iter = nvar < most / 100 ? 100 * nvar : most;
    if (callers == nullptr || callers->step_max == xel::optim::unset_number) in_force.step_max = nvar;
    in_force.deriv_check = FALSE;
    // This and the line before apply whatever the caller set: progress is always printed by
    // g03caz, which knows what user_data points to.
    in_force.print_fun = g03caz;
}

// Moves the model to the best uniquenesses, which go to psi. Returns how the solver ended, or why there is no model.
Integer find_uniquenesses(const xel::Report& report, xel::optim::SolverCall<Xel_Optim_Options>& call, Integer nvar,
                          double eps, FactorModel& model, double psi[])
{
    double *lower, *upper, *gradient;
    // The problem below keeps pointers to these arrays, so memory must outlive the solver; it
    // frees them on every return.
    const xel::WorkArrays memory(xel::array(lower, nvar), xel::array(upper, nvar), xel::array(gradient, nvar));
    if (!memory) return XE_ALLOC_FAIL;
    // Uniquenesses are shares of a variance, so they can't exceed 1. The lower bound eps keeps
    // them away from 0.
    std::fill_n(lower, nvar, eps);
    std::fill_n(upper, nvar, 1.0);
    // Puts the starting point of the search in psi.
    if (const Integer failure = model.estimate_uniquenesses(eps, psi); failure != XE_NOERROR) return failure;

    const xel::optim::Monitor monitor{&call.output, call.options.print_level, call.options.print_fun, call.comm,
                                      report};
    double misfit = 0.0;
    // g03cax delivers the misfit and its gradient, and comm is how it reaches the model. The
    // variable misfit is only the solver's place for the value; the result is read from the model
    // afterwards.
    xel::optim::ScaledProblem problem({g03cax, nvar, call.comm}, {psi, &misfit, gradient}, {Xel_Bounds, lower, upper});
    if (!problem) return XE_ALLOC_FAIL;
    problem.keeps_units = true;
    problem.longest_step = call.options.step_max;
    xel::optim::GradientFunction function(problem, true);
    xel::optim::ModifiedNewton solver(function, problem, g03cay, call.options, monitor);
    if (!function || !solver) return XE_ALLOC_FAIL;
    const Integer code = solver.run();
    // The model's callbacks stop the search through goes_on, and this undoes its coding: a flag of
    // -2 gives stops[1], XE_SVD_NOT_CONV.
    if (code == XE_USER_STOP) return stops[-1 - call.comm->flag];
    // The last point that the solver tried needn't be the one it settled on. The caller reads
    // eigenvalues, loadings and misfit from the model, so it must stand at psi.
    if (const Integer failure = model.move_to(psi); failure != XE_NOERROR) return failure;
    if (code != XW_COND_MIN && code != XW_LAGRANGE_MULT_ZERO) return code;
    // No misfit is below 0. Too many factors fit perfectly at many points, between which the solver finds no way down.
    const double tolerance = call.options.optim_tol;
    // With optim_tol at 1e-5, a misfit up to 1e-10 counts as a perfect fit and turns the doubt
    // into success.
    return model.misfit() <= tolerance * tolerance ? XE_NOERROR : XW_COND_MIN;
}

// Checks the arguments, lets the model take its correlations, searches for the uniquenesses, then
// stores the factors and tests whether they are enough. Errors in the analysis go to report, and
// the solver call has solver_report for its own. The model's state lives in comm, because the
// solver's callbacks receive nothing else.
void analyse_factors(const xel::Report& report, const xel::Report& solver_report, Xel_FactorInput matrix, Integer n,
                     Integer m, const double x[], Integer tdx, Integer nvar, const Integer isx[], Integer nfac,
                     const double wt[], const FactorResults& results, Xel_Optim_Options* options, double eps)
{
    // Here down is the row length tdfl of the loadings.
    if (!sizes_are_right(report, n, m, tdx, nvar, nfac, static_cast<Integer>(results.loadings.down), eps)) return;
    Xel_Comm comm{};
    xel::optim::SolverCall call(xel::optim::bound_constrained_with_hessian, {.n = nvar}, options, &comm, solver_report);
    if (!call.take_options() || !call.can_begin() ||
        !report.one_of("matrix", matrix, {Xel_DataCorr, Xel_DataCovar, Xel_MatCorr_Covar}))
        return;
    // This has to follow take_options, or the values settled here could be replaced, and precede
    // the search, which reads them.
    settle_search(options, nvar, call.options);

    // Weights mean nothing for a matrix given ready-made, so they are dropped before the checks
    // and the count.
    const Observations input{n, m, {x, tdx}, matrix == Xel_MatCorr_Covar ? nullptr : wt, isx};
    if (!variables_match(report, "nvar", nvar, "", "isx", input.variables()) ||
        !no_negative_weight(report, n, input.weights))
        return;
    const double count = sum_of_weights(input);
    if (!(count - 1.0 >= nvar)) return report.error<XE_OBSERV_LT_VAR>(count, "", "nvar", nvar, "nvar");
    // input describes n rows of data. A given matrix has only m, so it can't be examined through
    // this view.
    if (matrix != Xel_MatCorr_Covar && !data_usable(report, "x", input)) return;

    Xel_FactorSearch search{nullptr, call.options.outfile};
    double* scales;
    // real_data holds nvar stretches of 2 * nvar + 2 elements: 84 for 6 variables. g03caz counts
    // on the last nvar of them being the variances, so a change of this size must be matched
    // there.
    const xel::WorkArrays memory(xel::array(comm.real_data, 2 * std::ptrdiff_t{nvar} + 2, nvar),
                                 xel::array(search.psi, nvar), xel::array(scales, nvar));
    if (!memory) return report.out_of_memory();
    // These must be set before the model is made, here and in the callbacks, which build theirs
    // from comm alone. Both point at locals of this call, so comm is of no use after it.
    comm.int_data = &nfac;
    comm.user_data = &search;
    FactorModel model(nvar, comm);
    Integer code = take_correlations(model, matrix, input, count, eps, scales);
    if (code != XE_NOERROR) return report.error(code);
    if (!call.begin()) return;
    code = find_uniquenesses(report, call, nvar, eps, model, results.psi);
    // A doubtful minimum or too many iterations still leave a model at psi, so the results are
    // stored and the warning comes afterwards. After anything else there is nothing to store.
    if (code != XE_NOERROR && code != XW_COND_MIN && code != XW_TOO_MANY_ITER) return report.error(code);

    const double misfit = model.misfit();
    store_factors(model, matrix, nvar, nfac, scales, results);
    if (!test_factors(misfit, count, nvar, nfac, results.stat)) return report.error(XE_INTERNAL_ERROR);
    // This warning needs the number of iterations, so it's given here and not by conclude; the
    // results are in place already.
    if (code == XW_TOO_MANY_ITER) return report.warning<XW_TOO_MANY_ITER>(call.options.iter);
    xel::report_output(call.output, report);
    report.conclude(code);
}

}  // namespace

// Centres the chosen columns into v, scales each to length 1 and keeps the squared length in ss. A
// centred column (-1, 0, 1) has length 1.414..., so its ss is 2. nvar must be the number of
// variables that isx selects, as the loop relies on it to find the columns of v.
void g03caw(const char* weight, Integer n, const double x[], Integer tdx, Integer m, const Integer isx[], Integer nvar,
            const double wt[], double count, double v[], Integer tdv, double ss[], double mean[])
{
    if (!weight_letter(weight, wt)) return;
    centre({n, m, {x, tdx}, wt, isx}, count, mean, {v, tdv});
    for (Integer j = 0; j < nvar; ++j) {
        const double length = normalise(n, {v + j, tdv});
        ss[j] = length * length;
    }
}

// The solver calls this for the misfit and its gradient. The model is built anew each time on the
// arrays in comm, which carry the correlations from one call to the next.
void g03cax(Integer n, const double psi[], double* f, double g[], Xel_Comm* comm)
{
    FactorModel model(n, *comm);
    *f = 0.0;
    // If the model can't move to psi, the solver still finds defined values here, besides the flag
    // that stops it.
    std::fill_n(g, n, 0.0);
    if (!goes_on(model.move_to(psi), comm)) return;
    *f = model.misfit();
    // The gradient belongs to the point that move_to has set, so the order can't change.
    model.find_gradient(g);
}

// Gives the solver second derivatives: the elements off the diagonal in hesl, the diagonal in
// hesd. It moves the model to psi itself and doesn't count on g03cax having been there last.
void g03cay(Integer n, const double psi[], double hesl[], double hesd[], Xel_Comm* comm)
{
    FactorModel model(n, *comm);
    // The outer result isn't needed: if find_hessian fails, goes_on has left the flag, and the
    // solver looks at that.
    if (goes_on(model.move_to(psi), comm)) goes_on(model.find_hessian(hesl, hesd), comm);
}

// An output that fails silences the rest of this report; it's no reason to give up the analysis.
void g03caz(const Xel_Search_Report* st, Xel_Comm* comm)
{
    using xel::g03_formats, xel::optim::FreeSet;
    const auto* const search = static_cast<const Xel_FactorSearch*>(comm->user_data);
    // The variances are the last n elements of real_data as analyse_factors allocates it: for 6
    // variables they begin at 78 of 84.
    const double* const variances = comm->real_data + (2 * std::ptrdiff_t{st->n} + 1) * st->n;
    Xel_OutFile file{};
    // Without a name the report goes to stdout. One character less than the size is offered, which
    // leaves room for the end of the string in the zeroed file.
    x04caz(file.name, search->outfile[0] == '\0' ? "stdout" : search->outfile, sizeof file.name - 1);
    file.chapter = "G03";
    xel::print<g03_formats, XM_G03CAZ_IT_FUN>(&file, nullptr, st->iter, st->nf);
    xel::print<g03_formats, XM_G03CAZ_CRIT>(&file, nullptr, st->f);
    xel::print<g03_formats, XM_G03CAZ_HEAD>(&file, nullptr, "", "");
    for (Integer i = 0; i < st->n; ++i) {
        const Integer state = st->state[i], variable = i + 1;
        // The share of the variance that the factors explain: a variance of 1 and a uniqueness of
        // 0.3 give 0.7.
        const double communality = (variances[i] - st->x[i]) / variances[i];
        // A state from 0 up marks a variable that is free to move. Negative ones say which bound
        // holds it, and any that is neither bound has a line of its own.
        if (state >= 0) xel::print<g03_formats, XM_G03CAZ_RES_1>(&file, nullptr, variable, "", communality);
        else if (state == FreeSet::at_lower)
            xel::print<g03_formats, XM_G03CAZ_RES_2>(&file, nullptr, variable, "", communality);
        else if (state == FreeSet::at_upper)
            xel::print<g03_formats, XM_G03CAZ_RES_3>(&file, nullptr, variable, "", communality);
        else xel::print<g03_formats, XM_G03CAZ_RES_4>(&file, nullptr, variable, "", communality);
    }
}

void g03cac(Xel_FactorInput matrix, Integer n, Integer m, const double x[], Integer tdx, Integer nvar,
            const Integer isx[], Integer nfac, const double wt[], double e[], double stat[], double com[], double psi[],
            double res[], double fl[], Integer tdfl, Xel_Optim_Options* options, double eps, XelError* fail)
{
    // Both reports write to the same fail, but under different names, so an error in the solver's
    // options shows the solver as its source.
    analyse_factors(xel::Report("g03cac", fail), xel::Report("e04lbc", fail), matrix, n, m, x, tdx, nvar, isx, nfac, wt,
                    {e, stat, com, psi, res, {fl, tdfl}}, options, eps);
}

// Letters take the place of the options here, and the outcome leaves twice: as a number in result
// and in full in err. A letter that doesn't go with wt sets only result, and err stays as it was.
void g03caf(const char* matrix, const char* weight, Integer n, Integer m, const double x[], Integer tdx, Integer nvar,
            const Integer isx[], Integer nfac, const double wt[], double e[], double stat[], double com[], double psi[],
            double res[], double fl[], Integer tdfl, Xel_Optim_Options* options, double eps, Integer /*iwk*/[],
            double /*work*/[], Integer /*length*/, XelError* err, Integer* result)
{
    const WorkerResult outcome("g03caf");
    if (!weight_letter(weight, wt)) return void(*result = 1);
    // The solver has no name of its own here: both reports are the outcome's, so number sees its
    // errors too.
    analyse_factors(outcome.report(), outcome.report(),
                    static_cast<Xel_FactorInput>(option_of_letter(matrix, "dsc", Xel_DataCorr)), n, m, x, tdx, nvar,
                    isx, nfac, wt, {e, stat, com, psi, res, {fl, tdfl}}, options, eps);
    // Only now does outcome hold the error of the whole analysis, including the solver's.
    outcome.copy_to(*err);
    *result = outcome.number({{XE_NEG_WEIGHT_ELEMENT},
                              {XE_VAR_INCL_INDICATED, XE_OBSERV_LT_VAR},
                              {XE_MAT_RANK},
                              {XE_SVD_NOT_CONV},
                              {XW_TOO_MANY_ITER},
                              {XW_COND_MIN},
                              {},
                              {XE_ALLOC_FAIL},
                              {XE_INTERNAL_ERROR}});
}
