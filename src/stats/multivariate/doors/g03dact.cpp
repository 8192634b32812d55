// g03dac: covariances within groups, and a test of whether they are equal.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/discriminant.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Box's test of the equality of the groups' covariance matrices.
struct BoxTest {
    // The statistic after its small-sample correction, the degrees of freedom of its chi-square
    // distribution, and the upper tail beyond it.
    double statistic, freedom, significance;
};
// Sums (weight - 1) times the gap between the pooled and the group's log determinant, then scales
// the sum. It needs ng of at least 2 and no weight equal to 1, or it divides by zero. For p = 1
// and two groups of weight 5, reciprocals is 0.5 and the scale is 1 - 4/12 * (0.5 - 1/8) = 0.875.
BoxTest compare_covariances(Integer p, Integer ng, const double weights[], const double logdet[], double pooled_logdet)
{
    double total = 0.0, reciprocals = 0.0, statistic = 0.0;
    for (Integer g = 0; g < ng; ++g) {
        total += weights[g];
        reciprocals += 1.0 / (weights[g] - 1.0);
        statistic += (weights[g] - 1.0) * (pooled_logdet - logdet[g]);
    }
    // Held as a double so that the squares and products below aren't formed in Integer, where they
    // could overflow.
    const double size = p;
    statistic *= 1.0 - (2.0 * size * size + 3.0 * size - 1.0) / (6.0 * (size + 1.0) * (ng - 1.0)) *
                           (reciprocals - 1.0 / (total - ng));
    // Each group beyond the first adds the p(p+1)/2 distinct elements of a covariance matrix: 3
    // variables and 4 groups give 0.5 * 3 * 3 * 4 = 18.
    const double freedom = 0.5 * (ng - 1.0) * size * (size + 1.0);
    // Rounding or a negative scale can bring the sum to zero or below, which counts as no evidence
    // of a difference. A NaN fails this test and goes on to the tail calculation.
    if (statistic <= 0.0) return {0.0, freedom, 1.0};
    return {statistic, freedom, chi_square_tails(statistic, freedom).upper};
}

// Group counts and weight sums come first, because both the covariance step and the test use them.
// The output arrays are filled on the way, so a call that fails late may already have changed nig,
// gmeans, r or logdet.
void describe_groups(const xel::Report& report, Integer n, Integer m, const double x[], Integer tdx,
                     const Integer isx[], Integer nvar, const Integer ing[], Integer ng, const double wt[],
                     Integer nig[], double gmeans[], Integer tdg, double logdet[], double r[], double* chisq,
                     double* dof, double* prob)
{
    if (!report.at_least("nvar", nvar, 1) || !report.at_least("ng", ng, 2) || !report.at_least("n", n, 1) ||
        !report.spans("m", m, "nvar", nvar) || !report.spans("tdx", tdx, "m", m) ||
        !report.spans("tdg", tdg, "nvar", nvar))
        return;
    const Observations data{n, m, {x, tdx}, wt, isx};
    if (!variables_match(report, "nvar", nvar, "", "isx", data.variables()) ||
        !observations_usable(report, data, ing, ng, " 1 <= ing[i-1] <= ng, i=1,2,...,n.") ||
        !data_usable(report, "x", data))
        return;
    const xel::Workspace<double> weights(ng);
    if (!weights) return report.out_of_memory();
    // Must come before the loop over groups, which reads nig.
    count_groups(data, ing, ng, nig);
    std::fill_n(weights.data(), ng, 0.0);
    // Group numbers in ing count from 1. They were checked above, so the index stays within
    // weights; observations that take no part add nothing.
    for (Integer i = 0; i < n; ++i)
        if (data.takes_part(i)) weights[ing[i] - 1] += data.weight(i);
    for (Integer g = 0; g < ng; ++g) {
        // The test later divides by weights[g] - 1, so a group with no freedom left beside its
        // mean is refused here.
        if (freedom_left(weights[g], 1.0, nig[g]) == 0.0)
            return report.error<XE_GROUP_OBSERV>(g + 1, weights[g], " > ", 1);
        // This compares the count of observations, not their weight. Passing it doesn't prove full
        // rank, which is judged from outcome.singular below.
        if (nig[g] < nvar) return report.error<XE_GROUP_VAR>(g + 1, nig[g], "nvar", nvar, " >= nvar");
    }

    const CovarianceOutcome outcome = find_group_covariances(data, {ng, ing, nig, weights, {gmeans, tdg}, r, logdet});
    if (outcome.code != XE_NOERROR) return report.error(outcome.code);
    // A singular of 0 stands for the pooled matrix and a positive one for the group of that
    // number, counted from 1. The test needs finite log determinants, so it runs only when neither
    // is the case.
    if (outcome.singular == 0) return report.error<XE_VAR_RANK>();
    if (outcome.singular > 0) return report.error<XE_GROUP_VAR_RANK>(outcome.singular);
    const BoxTest test = compare_covariances(nvar, ng, weights, logdet, outcome.pooled_log_determinant);
    *chisq = test.statistic;
    *dof = test.freedom;
    *prob = test.significance;
    // A NaN significance is reported as an internal error, though the three results have been
    // stored by then.
    report.conclude(std::isnan(test.significance) ? XE_INTERNAL_ERROR : XE_NOERROR);
}

}  // namespace

void g03dac(Integer n, Integer m, const double x[], Integer tdx, const Integer isx[], Integer nvar, const Integer ing[],
            Integer ng, const double wt[], Integer nig[], double gmeans[], Integer tdg, double logdet[], double r[],
            double* chisq, double* dof, double* prob, XelError* fail)
{
    describe_groups(xel::Report("g03dac", fail), n, m, x, tdx, isx, nvar, ing, ng, wt, nig, gmeans, tdg, logdet, r,
                    chisq, dof, prob);
}

void g03daf(const char* weight, Integer n, Integer m, const double x[], Integer ldx, const Integer isx[], Integer nvar,
            const Integer ing[], Integer ng, const double wt[], Integer nig[], double gmeans[], Integer ldg,
            double logdet[], double r[], double* chisq, double* dof, double* prob, double /*work*/[],
            Integer singular[], Integer* ifail)
{
    const WorkerResult outcome("g03daf");
    // A refused weight letter ends the call before any output but ifail is written.
    if (!weight_letter(weight, wt)) return void(*ifail = 1);
    describe_groups(outcome.report(), n, m, x, ldx, isx, nvar, ing, ng, wt, nig, gmeans, ldg, logdet, r, chisq, dof,
                    prob);
    *ifail = outcome.number({{XE_NEG_WEIGHT_ELEMENT},
                             {XE_VAR_INCL_INDICATED, XE_INTARR_INT, XE_GROUP_OBSERV, XE_GROUP_VAR},
                             {XE_VAR_RANK, XE_GROUP_VAR_RANK},
                             {XE_INTERNAL_ERROR}});
    // The array singular is written only for the rank failures. Its first element is 1 when one
    // group's matrix is at fault and 0 when it is the pooled one.
    if (*ifail != 4) return;
    singular[0] = outcome.code() == XE_GROUP_VAR_RANK;
    // The group is found again by its infinite log determinant; the first such group is taken and
    // numbered from 1.
    if (singular[0] == 1)
        singular[1] = static_cast<Integer>(std::find_if(logdet, logdet + ng, [](double x) { return std::isinf(x); }) -
                                           logdet + 1);
}

void g03daz(Integer ng, const Integer ipos[], Integer nvar, double a[], Integer lda)
{
    // Merges the triangle at the top of a with that of each later group in turn. ipos[g - 1] is
    // the zero-based row where the triangle of the group with index g starts, so ng = 3 reads
    // ipos[0] and ipos[1].
    const xel::MatrixView<double> r{a, lda};
    for (Integer g = 1; g < ng; ++g) merge_triangles(nvar, r, r.from(ipos[g - 1], 0));
}
