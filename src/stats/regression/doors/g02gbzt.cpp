// g02gbz: the fit of a generalised linear model whose family of errors consists of the caller's functions.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/pass_reports.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

namespace {

// fitted(eta, fv, ok) and derive(eta, dmu) bring the rest of their arguments along.
template <class Fitted, class Derive>
class CallersFamily : public ObservationFunctions {
public:
    // Stores the pointers and copies no arrays, so y, t and wt must outlive the object.
    CallersFamily(Fitted fitted, Derive derive, Xel_GlmDeviance deviance, Xel_GlmVariance variance, Integer n,
                  const double y[], double t[], const double wt[], Integer nnz)
        : fitted_(fitted),
          derive_(derive),
          deviance_(deviance),
          variance_(variance),
          n_(n),
          nnz_(nnz),
          y_(y),
          wt_(wt),
          t_(t)
    {
    }
    bool find_means(double eta[], double fv[]) override
    {
        // Starting from 1, a function that never touches ok counts as successful; it has to store
        // 0 to report a failure.
        Integer ok = 1;
        fitted_(eta, fv, &ok);
        return ok != 0;
    }
    void find_derivatives(const double eta[], double derivatives[]) override { derive_(eta, derivatives); }
    void find_variance_factors(const double fv[], double factors[]) override
    {
        // The totals t_ go along for families that need them, as g02gbw does; others may ignore
        // them.
        variance_(n_, fv, t_, factors, wt_, nnz_);
    }
    bool find_deviance(Integer i, double fv, double& deviance) override
    {
        // The address of t_[i] lets the function read the total and also mark a failure in the
        // same place.
        deviance = deviance_(fv, y_[i], &t_[i]);
        // A negative t means that no deviance was found, which is how g02gcv and g02gdv show it
        // with -1.
        return !(t_[i] < 0.0);
    }

private:
    // The two lambdas are held by value, so they stay valid however long the family is used.
    const Fitted fitted_;
    const Derive derive_;
    const Xel_GlmDeviance deviance_;
    const Xel_GlmVariance variance_;
    const Integer n_, nnz_;
    const double *const y_, *const wt_;
    // Not a pointer to const like its neighbours, since deviance_ may write its mark here.
    double* const t_;
};

// Pointers to the caller's variables for what a fit ends with, shared by the entries for both
// storage orders.
struct FitResults {
    double* dev;
    Integer* rank;
    Boolean* svd;
    Integer *iter, *ierr;

    // Meant for after the last pass, when deviance, rank and outcome are final.
    void take(const ReweightedFit& fit) const
    {
        *dev = fit.deviance;
        *rank = fit.rank;
        *svd = fit.decomposed;
        *iter = fit.passes;
        *ierr = fit.outcome;
    }
};

}  // namespace

// Runs the iteration with the caller's functions for means, derivatives, deviances and variances.
// It checks no arguments and raises no error: whatever ended the fit is stored in ierr for the
// caller to interpret.
void g02gbz(Xel_GlmFitted fitted_fn, Xel_GlmDerivative deriv_fn, Xel_GlmDeviance dev_fn, Xel_GlmVariance var_fn,
            Integer link, Xel_IncludeMean mean, char weight, Integer n, const double x[], Integer tdx, Integer m,
            const Integer sx[], const double y[], double t[], const double wt[], Integer nnz, double* dev,
            Integer* rank, double b[], Integer ip, double fv[], double eta[], double rvar[], double dmu[],
            const double offset[], double q[], Integer tdq, double* ex_power, Boolean* svd, double tol,
            Integer max_iter, Integer* iter, Integer print_iter, Xel_OutFile* outfile, double eps, double wk[],
            Integer* ierr)
{
    // The lambda copies the pointer ex_power, not the number behind it, and fitted_fn gets that
    // pointer.
    const auto fitted = [=](double* predictors, double* means, Integer* ok) {
        fitted_fn(n, link, predictors, means, t, ex_power, wt, nnz, ok);
    };
    // deriv_fn gets the value instead, read afresh at each call, so it sees a change that
    // fitted_fn may have made.
    const auto derive = [=](const double* predictors, double* derivatives) {
        deriv_fn(n, link, predictors, t, derivatives, *ex_power, wt, nnz);
    };
    CallersFamily family(fitted, derive, dev_fn, var_fn, n, y, t, wt, nnz);
    // weight decides whether the design uses wt; the caller's functions get wt in either case. It
    // is a single character without a terminating null, so &weight must not be read as a string.
    const Design design{{n, m, {x, tdx}, is_letter(&weight, "w") ? wt : nullptr, sx}, mean == Xel_MeanInclude};
    // The fit works in the caller's own arrays, so b can be printed after each pass and fv, eta
    // and q hold the last state at the end.
    ReweightedFit fit(design, y, offset, family, {b, fv, eta, rvar, dmu, {q, tdq}, wk}, {tol, max_iter, eps});
    // pass returns false once the iteration is over, for good or bad; fit.outcome tells which.
    while (fit.pass())
        if (is_due(fit, print_iter)) print_pass(*outfile, fit, ip, b);
    FitResults{dev, rank, svd, iter, ierr}.take(fit);
}

void g02gbz_f(Xel_GlmFitted_f fitted_fn, Xel_GlmDerivative_f deriv_fn, Xel_GlmDeviance dev_fn, Xel_GlmVariance var_fn,
              const char* link, const char* mean, const char* weight, Integer n, const double x[], Integer ldx,
              Integer m, const Integer isx[], const double y[], double t[], const double wt[], Integer nnz, double* dev,
              Integer* rank, double b[], Integer ip, double fv[], double eta[], double rvar[], double dmu[],
              const double offset[], double q[], Integer ldq, double a, Boolean* svd, double tol, Integer maxit,
              Integer* iter, Integer iprint, double eps, double wk[], Integer* ierr)
{
    // Here the power a goes by value to both functions, so unlike ex_power in g02gbz it stays the
    // same throughout the fit.
    const auto fitted = [=](double* predictors, double* means, Integer* ok) {
        fitted_fn(n, link, predictors, means, t, a, wt, nnz, ok, 1);
    };
    const auto derive = [=](const double* predictors, double* derivatives) {
        deriv_fn(n, link, predictors, t, derivatives, a, wt, nnz, 1);
    };
    CallersFamily family(fitted, derive, dev_fn, var_fn, n, y, t, wt, nnz);
    // The steps {1, ldx} put the values of one variable next to each other, as in a column-major
    // matrix; q below is laid out likewise.
    const Design design{{n, m, {x, 1, ldx}, is_letter(weight, "w") ? wt : nullptr, isx}, is_letter(mean, "m")};
    ReweightedFit fit(design, y, offset, family, {b, fv, eta, rvar, dmu, {q, 1, ldq}, wk}, {tol, maxit, eps});
    while (fit.pass())
        if (is_due(fit, iprint)) print_pass_on_unit(fit, ip, b);
    FitResults{dev, rank, svd, iter, ierr}.take(fit);
}
