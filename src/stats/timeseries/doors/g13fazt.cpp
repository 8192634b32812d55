// g13faz, g13fcz and g13fez: the likelihoods of changing variances on two blocks of data; g13fay, g13fcy and g13fey
// offer them to a solver.
#include <algorithm>
#include <cmath>

#include "linalg/factor/cholesky.hpp"
#include "stats/timeseries/changing_variance.hpp"
#include "stats/timeseries/variance_likelihood.hpp"
#include "xel/internal/g13.h"

namespace {

using namespace xel;
using namespace xel::stats;

// What stands where in the blocks is an interface.
struct LikelihoodBlocks {
    // Must stay the first member: members are initialised in the order of declaration, and the
    // pointers below need its parameter count. The regressors are read with a step of 1 between
    // observations and counts[0] between variables.
    VarianceRegression model;
    // Each pointer after the first is computed from the one before, so this order matters too.
    // With 100 observations, 2 regressors, 5 parameters and spare = 1, they start at elements 303,
    // 403, 503, 508, 533 and 558 of the data.
    double *residuals, *variances, *errors, *covariance, *information, *slopes;
    bool wants_covariance;
    // Refers to counts[9] itself, so writing it reaches the caller's block even through a const
    // LikelihoodBlocks.
    Integer& failure;

    // spare: unused elements before the regressors.
    LikelihoodBlocks(Integer counts[], double data[], Integer spare)
        : model{counts[0],
                data,
                data + counts[0] + 1 + spare,
                1,
                counts[5],
                counts[2],
                counts[1],
                counts[7] == 1,
                counts[6] == 1,
                data[counts[0]],
                counts[0]},
          residuals(data + counts[0] + 2 + spare + std::ptrdiff_t{counts[5]} * counts[0]),
          variances(residuals + counts[0]),
          errors(variances + counts[0]),
          covariance(errors + model.parameters()),
          information(covariance + model.parameters() * model.parameters()),
          slopes(information + model.parameters() * model.parameters()),
          wants_covariance(counts[4] == 1),
          failure(counts[9])
    {
    }
};

// Inverts the information matrix in its own storage, then copies the inverse to the covariance and
// the roots of its diagonal to the errors. If either step fails, both outputs keep their former
// contents.
void find_covariance(const LikelihoodBlocks& at)
{
    const std::ptrdiff_t n = at.model.parameters();
    const MatrixView<double> information{at.information, n}, covariance{at.covariance, n};
    at.failure = factorise_cholesky(static_cast<Integer>(n), information);
    if (at.failure == 0) at.failure = invert_from_cholesky(static_cast<Integer>(n), information);
    if (at.failure != 0) return;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        at.errors[i] = std::sqrt(information(i, i));
        // Reads the lower triangle of the inverse and writes both halves, so the covariance is a
        // full symmetric matrix.
        for (std::ptrdiff_t j = 0; j <= i; ++j) covariance(i, j) = covariance(j, i) = information(i, j);
    }
}

// Modes 0, 1 and 2 ask for the value, the gradient or both; any other mode finds just the
// residuals and leaves objf at 0.
template <class Shocks>
void evaluate(Integer mode, const double theta[], double* objf, double g[], const LikelihoodBlocks& at)
{
    constexpr double no_likelihood = 1e20;
    const std::ptrdiff_t n = at.model.parameters();
    const bool wants_value = mode == 0 || mode == 2, wants_gradient = mode == 1 || mode == 2;
    *objf = 0.0;
    if (!wants_value && !wants_gradient) return find_residuals(at.model, theta, at.residuals);

    const bool wants_covariance = wants_gradient && at.wants_covariance;
    std::fill_n(at.information, n * n, 0.0);
    // Without a wanted gradient g must not be written, so the information block takes it instead.
    // That block is free then, since the covariance is worked out only along with a gradient.
    LikelihoodResults results{at.residuals, at.variances, at.slopes, 0.0, wants_gradient ? g : at.information};
    if (wants_covariance) results.information = {at.information, n};
    const bool found = find_likelihood<Shocks>(at.model, theta, results);
    // A failed likelihood gives 1e20 and, where asked for, a zero gradient, so the solver still
    // receives finite numbers.
    if (wants_value) *objf = found ? results.value : no_likelihood;
    if (!found && wants_gradient) std::fill_n(g, n, 0.0);
    // The failure flag is touched only when a covariance is wanted; otherwise it keeps its old
    // value.
    if (!wants_covariance) return;
    if (found) find_covariance(at);
    else at.failure = 1;
}

}  // namespace

void g13faz(Integer mode, Integer, const double theta[], double* objf, double g[], Integer, Integer int_data[],
            double real_data[])
{
    // One spare element here puts the regressors at 102 for 100 observations, against 103 in the
    // other two models.
    evaluate<ShiftedShocks>(mode, theta, objf, g, {int_data, real_data, 1});
}

void g13fcz(Integer mode, Integer, const double theta[], double* objf, double g[], Integer, Integer int_data[],
            double real_data[])
{
    evaluate<ScaledShocks>(mode, theta, objf, g, {int_data, real_data, 2});
}

void g13fez(Integer mode, Integer, const double theta[], double* objf, double g[], Integer, Integer int_data[],
            double real_data[])
{
    evaluate<HeavierFalls>(mode, theta, objf, g, {int_data, real_data, 2});
}

// The solver's form has no mode, so value and gradient are both computed at every call, with the
// blocks taken from comm.
void g13fay(Integer, const double theta[], double* objf, double g[], Xel_Comm* comm)
{
    evaluate<ShiftedShocks>(2, theta, objf, g, {comm->int_data, comm->real_data, 1});
}

void g13fcy(Integer, const double theta[], double* objf, double g[], Xel_Comm* comm)
{
    evaluate<ScaledShocks>(2, theta, objf, g, {comm->int_data, comm->real_data, 2});
}

void g13fey(Integer, const double theta[], double* objf, double g[], Xel_Comm* comm)
{
    evaluate<HeavierFalls>(2, theta, objf, g, {comm->int_data, comm->real_data, 2});
}
