// g02gav, g02gbv, g02gcv, g02gdv: deviances; g02gaw, g02gbw, g02gcw, g02gdw: variances. One pair for each family of
// errors.
#include "stats/regression/responses.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

namespace {

// Gives the deviance of a single observation and the variance factors of a whole set, for normal,
// binomial, Poisson and gamma errors. The functions of one kind share a signature across the
// families, unused arguments included, and fit the calls that g02gbz makes. The Poisson and gamma
// deviances mark a failure by setting t to -1.
template <class Deviance>
double flagged_deviance(Deviance find_deviance, double mu, double y, double* t)
{
    double deviance = 0.0;
    // On success *t is left as it was, so a caller who tests its sign must not pass a negative
    // value in.
    if (!find_deviance(mu, y, deviance)) *t = -1.0;
    return deviance;
}

}  // namespace

double g02gav(double mu, double y, double*) { return (y - mu) * (y - mu); }
// Here *t is an input: the binomial total that belongs to y.
double g02gbv(double mu, double y, double* t) { return binomial_deviance(mu, y, *t); }
double g02gcv(double mu, double y, double* t) { return flagged_deviance(poisson_deviance, mu, y, t); }
double g02gcv_f(double mu, double y, double* t) { return flagged_deviance(poisson_deviance, mu, y, t); }
double g02gdv(double mu, double y, double* t) { return flagged_deviance(gamma_deviance, mu, y, t); }

// All variances are 1, and whoever calls this has set them so.
void g02gaw(Integer, const double[], const double[], double[], const double[], Integer) {}
void g02gbw(Integer n, const double fv[], const double t[], double rvar[], const double wt[], Integer nnz)
{
    // The binomial factor needs the totals t; the Poisson and gamma ones get a null pointer in
    // their place.
    find_variance_factors({n, t, wt, nnz}, fv, rvar, binomial_factor);
}
void g02gcw(Integer n, const double fv[], const double[], double rvar[], const double wt[], Integer nnz)
{
    find_variance_factors({n, nullptr, wt, nnz}, fv, rvar, poisson_factor);
}
void g02gcw_f(Integer n, const double fv[], const double[], double rvar[], const double wt[], Integer nnz)
{
    find_variance_factors({n, nullptr, wt, nnz}, fv, rvar, poisson_factor);
}
void g02gdw(Integer n, const double fv[], const double[], double rvar[], const double wt[], Integer nnz)
{
    find_variance_factors({n, nullptr, wt, nnz}, fv, rvar, gamma_factor);
}
