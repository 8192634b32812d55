// g03dcc: the groups that observations most probably come from.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "special/gamma.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/multivariate/discriminant.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// The limits keep the later divisions and the beta parameters in range. Separate covariances need
// more than nvar members in each group, since degrees - nvar is then size - nvar. Pooled ones need
// no empty group and more than ng + nvar members together: with ng = 2 and nvar = 3, a sum of 5 is
// refused and 6 passes.
bool sizes_usable(const xel::Report& report, bool pooled, Integer nvar, Integer ng, const Integer nig[])
{
    // Sums as ptrdiff_t rather than Integer; ng is converted below for the same reason, before
    // nvar is added to it.
    std::ptrdiff_t sum = 0;
    for (Integer g = 0; g < ng; ++g) {
        if (nig[g] <= (pooled ? 0 : nvar)) {
            if (pooled)
                report.error<XE_INTARR>("nig", g, nig[g], "nig[i-1] > 0, i=1,2,...,ng when equal = Xel_EqualCovar");
            else
                report.error<XE_INTARR_INT>("nig", g, nig[g], "nvar", nvar,
                                            "nig[i-1] > nvar, i=1,2,...,ng when equal = Xel_NotEqualCovar");
            return false;
        }
        sum += nig[g];
    }
    const bool enough = !pooled || sum > std::ptrdiff_t{ng} + nvar;
    if (!enough) report.error<XE_GROUP_SUM>(sum, ng, nvar);
    return enough;
}

bool priors_usable(const xel::Report& report, Integer ng, const double prior[])
{
    // The negated comparison refuses a NaN along with zero and negative values. A zero prior would
    // give an infinite logarithm later.
    for (Integer g = 0; g < ng; ++g)
        if (!(prior[g] > 0.0))
            return report.refuse<XE_REALARR>("prior", g, prior[g],
                                             "prior[j-1] > 0, j=1,2,..ng when priors = Xel_UserPrior");
    const double sum = std::accumulate(prior, prior + ng, 0.0);
    // Leaves room for rounding only: three priors of 1.0/3 pass, while three of 0.33 add up to
    // 0.99 and are refused.
    const bool usable = std::fabs(sum - 1.0) <= 10.0 * xel::precision;
    if (!usable) report.error<XE_PRIOR_SUM>(sum);
    return usable;
}

// What an observation's density in a group depends on beside its distance from the mean. The predictive density is
// that of Student's t in several dimensions, with `degrees` in its exponent.
struct GroupDensity {
    // Both degrees and factor are set for either type of density, because atypicality needs them
    // even where the density itself doesn't.
    double degrees, factor, constant;  // constant: -2 times the logarithm

    // With pooled covariances, size 4 and freedom 8 give degrees 9 and factor 4 / (5 * 8) = 0.1;
    // with separate ones, size 4 gives degrees 4 and factor 4 / 15. The pooled log determinant is
    // the same for all groups and cancels when probabilities are formed, so the constant then
    // starts at 0.
    GroupDensity(bool predictive, bool pooled, Integer nvar, double size, double freedom, double logdet)
        : degrees(pooled ? freedom + 1.0 : size),
          factor(pooled ? size / ((size + 1.0) * freedom) : size / (size * size - 1.0)),
          constant(pooled ? 0.0 : logdet)
    {
        // The estimative density is normal and needs nothing beyond the log determinant. The
        // predictive one adds the scale and, for separate covariances, a ratio of gamma functions;
        // with pooled ones degrees is common to the groups, and the ratio cancels.
        if (!predictive) return;
        constant -= nvar * std::log(factor);
        if (!pooled)
            constant +=
                2.0 * (xel::special::log_gamma(0.5 * (degrees - nvar)) - xel::special::log_gamma(0.5 * degrees));
    }
    // The probability of a point that is nearer than this.
    double atypicality(Integer nvar, double distance) const
    {
        // The argument equals factor * distance / (1 + factor * distance). Written this way an
        // infinite distance gives 1 instead of a NaN, and a distance of 0 gives 0. With factor 0.1
        // and distance 10 it is 0.5.
        return beta_values(1.0 / (1.0 + 1.0 / (factor * distance)), 0.5 * nvar, 0.5 * (degrees - nvar)).lower;
    }
};

// The array p is reused in stages: it first receives the distances, then for predictive densities
// their logarithmic form, and last the probabilities. Caller's priors are read only for
// Xel_UserPrior, replaced for Xel_GroupSizePrior and left alone for Xel_EqualPrior.
void allocate_to_groups(const xel::Report& report, Integer type, Integer equal, Integer priors, Integer nvar,
                        Integer ng, const Integer nig[], const double gmeans[], Integer tdg, const double r[],
                        const double logdet[], Integer nobs, Integer m, const Integer isx[], const double x[],
                        Integer tdx, double prior[], double p[], Integer tdp, Integer igrp[], Boolean atypical,
                        double atyp[])
{
    if (!report.at_least("nvar", nvar, 1) || !report.at_least("ng", ng, 2) || !report.at_least("nobs", nobs, 1) ||
        !report.spans("m", m, "nvar", nvar) || !report.spans("tdg", tdg, "nvar", nvar) ||
        !report.spans("tdx", tdx, "m", m) || !report.spans("tdp", tdp, "ng", ng) ||
        !report.one_of("type", type, {Xel_DiscrimEstimate, Xel_DiscrimPredict}) ||
        !report.one_of("equal", equal, {Xel_EqualCovar, Xel_NotEqualCovar}) ||
        !report.one_of("priors", priors, {Xel_EqualPrior, Xel_GroupSizePrior, Xel_UserPrior}))
        return;
    const bool pooled = equal == Xel_EqualCovar, predictive = type == Xel_DiscrimPredict;
    const Observations data{nobs, m, {x, tdx}, nullptr, isx};
    if (!variables_match(report, "nvar", nvar, "", "isx", data.variables()) ||
        !sizes_usable(report, pooled, nvar, ng, nig) || (priors == Xel_UserPrior && !priors_usable(report, ng, prior)))
        return;
    if (pooled && first_singular(nvar, r, 0, 0) == 0)
        return report.error<XE_DIAG_0_COND>("r", "equal = Xel_EqualCovar");
    if (!pooled && first_singular(nvar, r, 1, ng) <= ng)
        return report.error<XE_DIAG_0_J_COND>("r", "equal = Xel_NotEqualCovar");
    if (!data_usable(report, "x", data)) return;
    const xel::Workspace<double> constants(ng);
    // The view on atyp is made in any case but is used only when atypical is set.
    const xel::MatrixView<double> posterior{p, tdp}, index{atyp, tdp};
    if (!constants || !distances_from_means(data, ng, {gmeans, tdg}, r, pooled, posterior))
        return report.out_of_memory();

    // The start value 0.0 makes this a sum of doubles, so the quotient below isn't an integer
    // division: sizes 6 and 4 give priors 0.6 and 0.4.
    const double members = std::accumulate(nig, nig + ng, 0.0);
    if (priors == Xel_GroupSizePrior) std::transform(nig, nig + ng, prior, [=](Integer n) { return n / members; });

    bool found = true;
    for (Integer g = 0; g < ng; ++g) {
        const GroupDensity density(predictive, pooled, nvar, nig[g], members - ng, pooled ? 0.0 : logdet[g]);
        // Brings the prior onto the same scale of -2 times the logarithm. Equal priors would add
        // the same amount to each group, so they are dropped.
        constants[g] = density.constant - (priors == Xel_EqualPrior ? 0.0 : 2.0 * std::log(prior[g]));
        for (Integer i = 0; i < nobs; ++i) {
            // A reference into p: the distance is replaced in place below, so the atypicality
            // index has to be taken first. With degrees 9, factor 0.1 and distance 10 the new
            // value is 9 * log(2), about 6.24.
            double& distance = posterior(i, g);
            if (atypical) {
                index(i, g) = density.atypicality(nvar, distance);
                found = found && !std::isnan(index(i, g));
            }
            if (predictive) distance = density.degrees * std::log1p(density.factor * distance);
        }
    }
    // What all densities have in common drops out, so that no units bring them out of range. Observations without any
    // density left belong to no group.
    const double common = *std::min_element(constants.data(), constants + ng);
    for (Integer i = 0; i < nobs; ++i) {
        double sum = 0.0, most = 0.0;
        // Remains -1 when no group has a probability above 0.
        igrp[i] = -1;
        for (Integer g = 0; g < ng; ++g) {
            // The constants are subtracted from each other before the distance is added, so large
            // ones cancel first. As neither term is negative, the exponential is at most 1 and
            // can't overflow.
            const double logarithm = -0.5 * (posterior(i, g) + (constants[g] - common));
            // Values that would fall to the smallest number or below become an exact 0. Logarithms
            // of -0.5 and -1.5 give 0.607 and 0.223, which the division by their sum turns into
            // about 0.731 and 0.269.
            posterior(i, g) = logarithm <= std::log(xel::smallest) ? 0.0 : std::exp(logarithm);
            sum += posterior(i, g);
            // The strict comparison gives a tie to the group with the lower number.
            if (posterior(i, g) > most) {
                most = posterior(i, g);
                igrp[i] = g + 1;
            }
        }
        // A row without any density stays at zeros, where dividing would make NaNs.
        if (sum > 0.0)
            for (Integer g = 0; g < ng; ++g) posterior(i, g) /= sum;
    }
    // A NaN index is reported only now, after all rows have been completed.
    report.conclude(found ? XE_NOERROR : XE_INTERNAL_ERROR);
}

}  // namespace

void g03dcc(Integer type, Integer equal, Integer priors, Integer nvar, Integer ng, const Integer nig[],
            const double gmeans[], Integer tdg, const double r[], const double logdet[], Integer nobs, Integer m,
            const Integer isx[], const double x[], Integer tdx, double prior[], double p[], Integer tdp, Integer igrp[],
            Boolean atypical, double atyp[], XelError* fail)
{
    allocate_to_groups(xel::Report("g03dcc", fail), type, equal, priors, nvar, ng, nig, gmeans, tdg, r, logdet, nobs, m,
                       isx, x, tdx, prior, p, tdp, igrp, atypical, atyp);
}

void g03dcf(const char* type, const char* equal, const char* priors, Integer nvar, Integer ng, const Integer nig[],
            const double gmeans[], Integer ldg, const double r[], const double logdet[], Integer nobs, Integer m,
            const Integer isx[], const double x[], Integer ldx, double prior[], double p[], Integer ldp, Integer igrp[],
            Integer atypical, double atyp[], double /*work*/[], Integer* ifail)
{
    const WorkerResult outcome("g03dcf");
    allocate_to_groups(outcome.report(), option_of_letter(type, "ep", Xel_DiscrimEstimate),
                       option_of_letter(equal, "eu", Xel_EqualCovar), option_of_letter(priors, "epi", Xel_EqualPrior),
                       nvar, ng, nig, gmeans, ldg, r, logdet, nobs, m, isx, x, ldx, prior, p, ldp, igrp, atypical != 0,
                       atyp);
    *ifail = outcome.number({{XE_VAR_INCL_INDICATED, XE_INTARR, XE_INTARR_INT, XE_GROUP_SUM},
                             {XE_REALARR, XE_PRIOR_SUM},
                             {XE_DIAG_0_COND, XE_DIAG_0_J_COND},
                             {XE_INTERNAL_ERROR}});
}
