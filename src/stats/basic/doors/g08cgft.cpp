// g08cgf_f: the chi-square test of fit; g08cgz_f: the distribution functions that it takes.
#include <numeric>

#include "frame/ifail.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Runs the chi-square test of fit for callers who name the distribution by a letter, with a
// numbered error for each kind of bad input. Expected frequencies come from the caller's
// probabilities for A and from a NullDistribution for the other letters; both then go through the
// same comparison. g08cgz_f uses the same letters to evaluate a single distribution function.
Xel_Distributions class_distribution(const char* letter)
{
    constexpr struct {
        char letter;
        Xel_Distributions kind;
    } known[] = {{'N', Xel_Normal},    {'U', Xel_Uniform}, {'E', Xel_Exponential},
                 {'C', Xel_ChiSquare}, {'G', Xel_Gamma},   {'A', Xel_UserProb}};
    // Adding 'a' - 'A' gives the small letter, so 'N' also matches 'n'. Only the first character
    // is looked at.
    for (const auto& [name, kind] : known)
        if (*letter == name || *letter == name + 'a' - 'A') return kind;
    return Xel_NoOption;
}

// Words error 7 for the distribution at hand, after the caller has found par invalid or at odds
// with the boundaries.
void report_class_parameters(const xel::IfailReport& report, Xel_Distributions kind, const double par[])
{
    switch (kind) {
        case Xel_Normal:
            return report.error(7,
                                " ** On entry, the variance of the normal distribution,PAR(2) is invalid:\n"
                                "   PAR(2) = %13.5e",
                                par[1]);
        case Xel_Uniform:
            return report.error(7,
                                " ** On entry, the parameters of the uniform  distribution are invalid:\n"
                                "   PAR(1) = %13.5e PAR(2) = %13.5e",
                                par[0], par[1]);
        case Xel_Gamma:
            return report.error(7,
                                " ** On entry, the parameter(s) of the gamma distribution are invalid: \n"
                                "    PAR(1) = %13.5e PAR(2) = %13.5e",
                                par[0], par[1]);
        // Exponential and chi-squared share this text because each has a single parameter to
        // print.
        default:
            return report.error(7,
                                " ** On entry, the parameter of the %s distribution is invalid:\n    PAR(1) = %13.5e",
                                kind == Xel_Exponential ? "exponential" : "Chi-squared", par[0]);
    }
}

}  // namespace

// Sets chisq to zero before any check, so it is defined after every error. The other outputs are
// filled only as far as the work gets.
void g08cgf_f(Integer nclass, const Integer ifreq[], const double cint[], const char* dist, const double par[],
              Integer npest, const double prob[], double* chisq, double* p, Integer* ndf, double expected[],
              double contrib[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G08CGF", ifail);
    *chisq = 0.0;
    const Xel_Distributions kind = class_distribution(dist);
    if (nclass < 2) return report.error(1, " ** On entry, NCLASS.lt.2 : NCLASS = %16ld", nclass);
    if (kind == Xel_NoOption) return report.error(2, " ** On entry, DIST is not valid : DIST = %1.1s", dist);
    // nclass - npest - 1 must stay positive, as it becomes the degrees of freedom below.
    if (npest < 0 || npest >= nclass - 1)
        return report.error(3, " ** On entry, NPEST.lt.0 or NPEST.ge.NCLASS-1 : NPEST = %16ld", npest);
    // One pass checks counts and boundaries together, so the lowest faulty index decides the
    // error: a bad cint[2] is reported as 5 even if ifreq[3] is negative.
    for (Integer i = 0; i < nclass; ++i) {
        if (ifreq[i] < 0) return report.error(4, " ** On entry, at least one class has frequency less than zero.");
        // The last class has no upper boundary, hence the limit nclass - 1. Unlike g08cgc, this
        // reads cint for A too whenever there are more than two classes.
        if (i > 0 && i < nclass - 1 && !(cint[i] > cint[i - 1]))
            return report.error(5, " ** On entry, the elements of CINT are not in ascending order.");
    }
    const double total = std::accumulate(ifreq, ifreq + nclass, 0.0);
    bool found = true;
    if (kind == Xel_UserProb) {
        for (Integer i = 0; i < nclass; ++i) {
            // Expected values are stored as the check proceeds, so error 8 can leave the array
            // partly filled. The message counts classes from 1.
            if (!(prob[i] > 0.0))
                return report.error(8,
                                    " ** On entry, with DIST.eq.'A' or 'a' at least one elements of PROB.le.0.0\n"
                                    "    For the %16ld th class PROB(i) = %13.5e",
                                    i + 1, prob[i]);
            expected[i] = total * prob[i];
        }
        if (!sum_to_one(nclass, prob))
            return report.error(8,
                                " ** On entry with DIST.eq.'A' or 'a' the sum of the elements of PROB\n"
                                "    does .ne. 1.0.  SUM of PROB(i)  = %13.5e",
                                std::accumulate(prob, prob + nclass, 0.0));
    } else {
        const NullDistribution distribution{kind, par[0], par[1]};
        // Tested before the parameters, so a bad first boundary gives error 6 even when par is
        // invalid too.
        if (!distribution.accepts_first(cint[0]))
            return report.error(6, " ** On entry, the intervals contained in CINT are invalid.");
        if (!distribution.has_valid_parameters() || !distribution.spans(cint[0], cint[nclass - 2]))
            return report_class_parameters(report, kind, par);
        // A false result does not stop the test; it becomes error 11 at the end.
        found = expected_frequencies(distribution, total, nclass, cint, expected);
    }
    const FrequencyComparison comparison = compare_frequencies(nclass, ifreq, expected, contrib);
    *chisq = comparison.chi_square;
    // Only chisq is set at this point; ndf and p keep their old values.
    if (comparison.impossible != 0)
        return report.error(9, " ** An expected frequency equals zero, when the observed frequency was not.");
    *ndf = nclass - npest - 1;
    *p = chi_square_probability(*chisq, *ndf);
    // Errors 10 and 11 both come with complete results. When both apply, only 10 is reported.
    if (comparison.rare != 0)
        return report.error(10, " ** %16ld classes have expected frequency less than one.", comparison.rare);
    if (!found)
        return report.error(11,
                            " ** The solution has failed to converge whilst computing expected values for the\n"
                            "    gamma orchi-squared dist. The result returned should be an adequate approx.");
    report.success();
}

// Returns the probability of a value of at most x, for the normal, exponential, chi-squared and
// gamma distributions.
double g08cgz_f(const char* dist, double x, const double par[], Integer* ifail, Integer)
{
    const Xel_Distributions kind = class_distribution(dist);
    // The other letters give 0 and leave ifail alone.
    if (kind == Xel_NoOption || kind == Xel_Uniform || kind == Xel_UserProb) return 0.0;
    // par[1] is read only for distributions with two parameters, so a single element is enough for
    // the others.
    const bool two = kind == Xel_Normal || kind == Xel_Gamma;
    const double p = NullDistribution{kind, par[0], two ? par[1] : 0.0}.at_most(x);
    // ifail is set on failure but never cleared, so the caller must give it a value beforehand.
    if (std::isnan(p)) *ifail = 1;
    return p;
}
