// g08cgc: the chi-square test of fit.
#include <numeric>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "xel/g08.h"

using namespace xel::stats;

namespace {

// Tests observed class frequencies against those expected from a distribution or from the caller's
// own probabilities. The classes and boundaries are vetted first, then the expected frequencies
// are filled in one of two ways, and both ways meet in compare_frequencies. Problems that still
// allow a result are reported only at the end, after all outputs are set.
bool accepts_classes(const xel::Report& report, Integer nclass, const Integer ifreq[], const double cint[],
                     Xel_Distributions dist)
{
    for (Integer i = 0; i < nclass; ++i)
        if (ifreq[i] < 0)
            return report.refuse<XE_INT_ARRAY_CONS>("ifreq", i, ifreq[i], "", "ifreq", i,
                                                    " >= 0, for i=0,1,...,nclass-1");
    // Given probabilities need no boundaries, but any that are passed are checked like the rest.
    if (dist == Xel_UserProb && cint == nullptr) return true;
    // nclass classes have nclass - 1 boundaries, so with 4 classes cint[0] to cint[2] are
    // compared. The negated test also refuses NaN.
    for (Integer i = 1; i < nclass - 1; ++i)
        if (!(cint[i] > cint[i - 1]))
            return report.refuse<XE_NOT_STRICTLY_INCREASING>("cint", "cint", i, cint[i], "cint", i - 1, cint[i - 1]);
    // par has not been examined yet, so zeros stand in for the parameters.
    if (NullDistribution{dist, 0.0, 0.0}.accepts_first(cint[0])) return true;
    return report.refuse<XE_REAL_ARRAY_ELEM_CONS>(
        "cint[0]", cint[0], "cint[0] >= 0.0, if dist = Xel_Exponential || Xel_ChiSquare || Xel_Gamma");
}

bool accepts_probabilities(const xel::Report& report, Integer nclass, const double prob[])
{
    for (Integer i = 0; i < nclass; ++i)
        if (!(prob[i] > 0.0))
            return report.refuse<XE_REAL_ARRAY_CONS>("prob", i, prob[i],
                                                     "prob[i] > 0, for i=0,1,...,nclass-1, when dist = Xel_UserProb");
    // Comes after the loop, so each probability is known to be positive before the sum is judged.
    if (sum_to_one(nclass, prob)) return true;
    return report.refuse<XE_ARRAY_CONS>("prob", " Sum of prob[i] = 1, for i=0,1,..,nclass-1 when dist = Xel_UserProb");
}

}  // namespace

void g08cgc(Integer nclass, const Integer ifreq[], const double cint[], Xel_Distributions dist, const double par[],
            Integer npest, const double prob[], double* chisq, double* p, Integer* ndf, double expected[],
            double contrib[], XelError* fail)
{
    const xel::Report report("g08cgc", fail);
    if (!report.at_least("nclass", nclass, 2) ||
        !report.one_of("dist", dist,
                       {Xel_Normal, Xel_Uniform, Xel_Exponential, Xel_ChiSquare, Xel_Gamma, Xel_UserProb}))
        return;
    // Keeps the degrees of freedom at 1 or more: with 5 classes npest may be at most 3, and 5 - 3
    // - 1 = 1.
    if (npest < 0 || npest >= nclass - 1)
        return report.error<XE_INT_2>("npest", npest, "nclass", nclass, "0 <= npest < nclass - 1");
    if (!accepts_classes(report, nclass, ifreq, cint, dist)) return;

    // Starting from 0.0 makes the sum a double, so large counts cannot overflow an Integer.
    const double total = std::accumulate(ifreq, ifreq + nclass, 0.0);
    bool found = true;
    if (dist == Xel_UserProb) {
        if (!accepts_probabilities(report, nclass, prob)) return;
        for (Integer i = 0; i < nclass; ++i) expected[i] = total * prob[i];
    } else {
        const NullDistribution distribution{dist, par[0], par[1]};
        if (!distribution.has_valid_parameters() || !distribution.spans(cint[0], cint[nclass - 2]))
            return report.error<XE_ARRAY_INPUT>("par");
        // A failure to converge is only remembered here, and the comparison still goes ahead.
        found = expected_frequencies(distribution, total, nclass, cint, expected);
    }
    const FrequencyComparison comparison = compare_frequencies(nclass, ifreq, expected, contrib);
    *chisq = comparison.chi_square;
    // chisq is already stored, but ndf and p are not.
    if (comparison.impossible != 0) return report.error<XE_G08CG_FREQ>();
    *ndf = nclass - npest - 1;
    *p = chi_square_probability(*chisq, *ndf);
    // Rare classes take precedence, so a convergence failure is reported only when there are none.
    report.conclude(comparison.rare != 0 ? XE_G08CG_CLASS_VAL : found ? XE_NOERROR : XE_G08CG_CONV);
}
