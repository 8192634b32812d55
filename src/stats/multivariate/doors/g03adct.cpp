// g03adc: canonical correlations between two sets of variables.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/multivariate/canonical.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// The sign of isz splits the columns of z: positive for the x set, negative for the y set, 0 for
// neither. After the checks, both sets are views of the same z, and find_correlations fills the
// outputs. The ranks of the two sets come back in ranks, which only g03adf passes on.
void correlate_sets(const xel::Report& report, Integer n, Integer m, const double z[], Integer tdz, const Integer isz[],
                    Integer nx, Integer ny, const double wt[], double e[], Integer tde, Integer* ncv, double cvx[],
                    Integer tdcvx, double cvy[], Integer tdcvy, double tol, Integer ranks[2])
{
    if (!report.at_least("nx", nx, 1) || !report.at_least("ny", ny, 1)) return;
    const auto both = std::ptrdiff_t{nx} + ny;
    // There are never more correlations than variables in the smaller set, so this is the number
    // of columns that both loadings need.
    const Integer least = std::min(nx, ny);
    // Reports a size that doesn't fit and gives the verdict back, so that the calls can be chained
    // and the first failure ends the chain.
    const auto fits = [&](const char* name, Integer value, bool fitting, const char* constraint) {
        if (!fitting) report.error<XE_3_INT_ARG_CONS>(name, value, "nx", nx, "ny", ny, constraint);
        return fitting;
    };
    // For nx = 2 and ny = 3 this asks for m of at least 5, n of at least 6, and rows of at least 2
    // in cvx and cvy.
    if (!fits("m", m, m >= both, "m >= nx + ny") || !fits("n", n, n > both, "n > nx + ny") ||
        !report.spans("tdz", tdz, "m", m) || !fits("tdcvx", tdcvx, tdcvx >= least, "tdcvx >= min(nx,ny)") ||
        !fits("tdcvy", tdcvy, tdcvy >= least, "tdcvy >= min(nx,ny)") || !report.at_least("tde", tde, 6) ||
        !report.at_least("tol", tol, 0.0, "0.0"))
        return;

    const xel::Workspace<Integer> opposite(m);
    if (!opposite) return report.out_of_memory();
    // Observations selects the variables with a positive mark, so the y set needs marks of its
    // own: isz = {1, -1, 0} becomes {0, 1, 0}.
    std::transform(isz, isz + m, opposite.data(), [](Integer set) { return set < 0; });
    const Observations x{n, m, {z, tdz}, wt, isz}, y{n, m, {z, tdz}, wt, opposite};
    if (!variables_match(report, "nx", nx, "x", "isz", x.variables()) ||
        !variables_match(report, "ny", ny, "y", "isz", y.variables()) || !no_negative_weight(report, n, wt))
        return;
    // Both views share the weights, so the sum of one serves for the two. Sets of 2 and 3
    // variables need a sum of at least 6, and a sum that is not a number fails too.
    if (const double total = sum_of_weights(x); !(total >= static_cast<double>(both) + 1.0))
        return report.error<XE_OBSERV_LT_VAR>(total, "", "nx+ny", both, "nx + ny");
    // Each view selects its own columns of z, so both must be examined.
    if (!data_usable(report, "z", x) || !data_usable(report, "z", y)) return;

    const xel::MatrixView<double> x_loadings{cvx, tdcvx}, y_loadings{cvy, tdcvy};
    // Where fewer than least correlations are found, the columns without one hold zeros. This
    // waits until the checks are over, so refused arguments leave cvx and cvy as they were.
    xel::for_each_element(nx, least, x_loadings, [](double& element) { element = 0.0; });
    xel::for_each_element(ny, least, y_loadings, [](double& element) { element = 0.0; });
    const Integer outcome = find_correlations(x, y, {tol, {e, tde}, x_loadings, y_loadings, ncv, ranks});
    // This message names the two sets, which conclude couldn't supply from the code alone.
    if (outcome == XE_MAT_RANK_ZERO) return report.error<XE_MAT_RANK_ZERO>("x", "y");
    report.conclude(outcome);
}

}  // namespace

void g03adc(Integer n, Integer m, const double z[], Integer tdz, const Integer isz[], Integer nx, Integer ny,
            const double wt[], double e[], Integer tde, Integer* ncv, double cvx[], Integer tdcvx, double cvy[],
            Integer tdcvy, double tol, XelError* fail)
{
    // This door has no argument for the ranks, so they end here.
    Integer ranks[2];
    correlate_sets(xel::Report("g03adc", fail), n, m, z, tdz, isz, nx, ny, wt, e, tde, ncv, cvx, tdcvx, cvy, tdcvy, tol,
                   ranks);
}

// nx and ny serve both ways: they bring the sizes of the sets and, after success, take away their
// ranks. A caller who needs the sizes again must keep a copy.
void g03adf(const char* weight, Integer n, Integer m, const double z[], Integer tdz, const Integer isz[], Integer* nx,
            Integer* ny, const double wt[], double e[], Integer tde, Integer* ncv, double cvx[], Integer tdcvx,
            Integer mcv, double cvy[], Integer tdcvy, double tol, double /*work*/[], Integer /*length*/,
            Integer* result)
{
    const WorkerResult outcome("g03adf");
    // mcv must hold all possible correlations and fit in a row of both loadings: with sets of 2
    // and 3 variables and rows of 4 and 5, it may be from 2 to 4.
    if (!weight_letter(weight, wt) || mcv < std::min(*nx, *ny) || mcv > std::min(tdcvx, tdcvy))
        return void(*result = 1);
    Integer ranks[2];
    correlate_sets(outcome.report(), n, m, z, tdz, isz, *nx, *ny, wt, e, tde, ncv, cvx, tdcvx, cvy, tdcvy, tol, ranks);
    *result = outcome.number({{XE_NEG_WEIGHT_ELEMENT},
                              {XE_VAR_INCL_INDICATED},
                              {XE_OBSERV_LT_VAR},
                              {XE_SVD_NOT_CONV},
                              {XE_CANON_CORR_1},
                              {XE_MAT_RANK_ZERO},
                              {XE_INTERNAL_ERROR},
                              {XE_ALLOC_FAIL}});
    // After a failure ranks may never have been set, so nx and ny keep the sizes they came with.
    if (*result != 0) return;
    *nx = ranks[0];
    *ny = ranks[1];
}

// Takes columns that are centred already and goes straight to correlate_centred, without the
// argument checks of correlate_sets.
void g03adz(Integer n, Integer p, Integer q, double a[], Integer tda, double b[], Integer tdb, const double x[],
            const double y[], double s, double tau, Integer* rankp, Integer* rankq, Integer* ncv, double sv[],
            double /*wk*/[], Integer* flag)
{
    // Zeros from the start give the caller defined ranks even if the work fails before they are
    // found.
    Integer ranks[2] = {0, 0};
    // A row length of 1 turns sv into a matrix of one column, so the correlations stand next to
    // each other there, where the other doors keep rows of at least 6.
    const Integer outcome = correlate_centred(n, p, q, x, y, s, {tau, {sv, 1}, {a, tda}, {b, tdb}, ncv, ranks});
    *rankp = ranks[0];
    *rankq = ranks[1];
    // The rank of x decides first, so the flag is 2 even when both sets have rank 0; 3 means that
    // only y has.
    if (outcome == XE_MAT_RANK_ZERO) *flag = ranks[0] == 0 ? 2 : 3;
    else *flag = outcome == XE_NOERROR ? 0 : outcome == XE_SVD_NOT_CONV ? 1 : 4;
}
