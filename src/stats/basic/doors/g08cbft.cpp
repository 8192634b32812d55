// g08cbf_f: the test of Kolmogorov and Smirnov for one sample; g08cbz_f: its probability.
#include "frame/ifail.hpp"
#include "frame/letters.hpp"
#include "stats/basic/empirical_distance.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Runs the one-sample test for callers who name the distribution and the source of its parameters
// by letters. The arguments are turned into enumerators and checked, then test_distribution works
// with the caller's sx as its array. Its code decides what follows: results are copied on success,
// and otherwise an error number is reported with a text that may depend on the distribution.
// g08cbz_f stands apart and only passes on a one-sided probability.
Xel_Distributions distribution_of_name(const char* name, Integer length)
{
    // Apart from B, the first letter alone decides, so "E" and "exp" mean the same.
    switch (xel::upper_case(name[0])) {
        case 'U':
            return Xel_Uniform;
        case 'N':
            return Xel_Normal;
        case 'G':
            return Xel_Gamma;
        case 'E':
            return Xel_Exponential;
        case 'P':
            return Xel_Poisson;
        case 'B':
            // Beta and binomial share B, so a second letter is needed and the length must be
            // exactly 2: "be" and "BI" pass, "B" and "BETA" do not. The length is tested before
            // name[1] is read.
            if (length != 2) return Xel_NoOption;
            return xel::upper_case(name[1]) == 'E' ? Xel_Beta
                 : xel::upper_case(name[1]) == 'I' ? Xel_Binomial
                                                   : Xel_NoOption;
        default:
            return Xel_NoOption;
    }
}

// Words error 5 for the distribution at hand. It does not find the fault itself, but relies on
// test_distribution having rejected par.
void report_parameters(const xel::IfailReport& report, Xel_Distributions kind, const double par[])
{
    switch (kind) {
        case Xel_Uniform:
            return report.error(5,
                                " ** On entry, the lower end of the range of the uniform distribution is not\n"
                                "     less than the upper end of the range: a = PAR(1) = %13.5e\n"
                                "     and  b = PAR(2) = %13.5e .",
                                par[0], par[1]);
        case Xel_Normal:
            return report.error(5,
                                " ** On entry, the variance for the normal dist. is less than zero\n"
                                "     PAR(2) = %13.5e",
                                par[1]);
        case Xel_Gamma:
            return report.error(5,
                                " ** On entry, one of the gamma parameters is less or equal to zero \n"
                                "     PAR(1) = %13.5e and PAR(2) = %13.5e",
                                par[0], par[1]);
        case Xel_Beta:
            return report.error(5,
                                " ** On entry, one of the beta parameters are not valid\n"
                                "     PAR(1) = %13.5e and PAR(2) = %13.5e",
                                par[0], par[1]);
        case Xel_Binomial:
            // Either parameter may be at fault. The number of trials is tested again here, and if
            // it is valid the blame falls on the probability in par[1].
            if (!are_trials(par[0]))
                return report.error(5,
                                    " ** On entry, n = PAR(1) for the binomial distribution is not valid.\n"
                                    "     Note that n must always be supplied : PAR(1) = %13.5e",
                                    par[0]);
            return report.error(5,
                                " ** On entry, p = PAR(2) for the binomial distribution is either less\n"
                                "     than or equal to zero or greater than or equal to one\n"
                                "     : PAR(2) = %13.5e",
                                par[1]);
        case Xel_Exponential:
            return report.error(5,
                                " ** On entry, PAR(1) for the exponential distribution is less than or \n"
                                "     equal to zero : PAR(1) = %13.5e",
                                par[0]);
        // Only Poisson is left of the kinds that distribution_of_name can return.
        default:
            return report.error(5,
                                " ** On entry, PAR(1) for the Poisson distribution is either less than or \n"
                                "     equal to zero or greater than 1000000 : PAR(1) = %13.5e",
                                par[0]);
    }
}

// Words error 6. Data that are all zero get their own message, ahead of those about values outside
// the range of the distribution.
void report_data(const xel::IfailReport& report, Xel_Distributions kind, const double par[], bool all_zero)
{
    // Used by the message for zeros and by the default case, where gamma is the one kind left
    // over.
    const char* const name = kind == Xel_Binomial    ? "binomial"
                           : kind == Xel_Exponential ? "exponential"
                           : kind == Xel_Poisson     ? "Poisson"
                                                     : "gamma";
    // Must come before the switch, as zeros would otherwise be reported as values out of range.
    if (all_zero)
        return report.error(6,
                            " ** All observations equal zero. When estimating parameters for the %s\n"
                            "    dist., at least one observation must be greater than zero",
                            name);
    switch (kind) {
        case Xel_Uniform:
            return report.error(6,
                                " ** At least one of the sample observations is outside the range of the\n"
                                "     uniform distribution, i.e. less than PAR(1) = %13.5e or greater than\n"
                                "     PAR(2) = %13.5e",
                                par[0], par[1]);
        case Xel_Normal:
            return report.error(6, " ** At least one of the sample observations is not a number.");
        case Xel_Beta:
            return report.error(6,
                                " ** At least one of the sample observations is less than zero or greater than\n"
                                "     one. For testing against the beta distribution all observations should be\n"
                                "     in the (0,1) interval.");
        case Xel_Binomial:
            return report.error(6,
                                " ** At least one of the sample observations is less than zero or greater than \n"
                                "     n = %13.5e. Remember that for the binomial dist. you MUST provide a \n"
                                "     value for n in the parameter PAR(1) and all observations must \n"
                                "     be less than or equal to n.",
                                par[0]);
        // Shared by gamma, exponential and Poisson, whose texts differ in where the line breaks
        // and in a full stop. Gamma gives "For testing against the gamma dist all" on a new line;
        // Poisson breaks after "For testing" and has "dist. all".
        default:
            return report.error(6,
                                " ** At least one of the sample observations is less than zero.%s"
                                "against the %s dist%s all observations should be non-negative.",
                                kind == Xel_Gamma ? "\n     For testing " : " For testing\n     ", name,
                                kind == Xel_Gamma ? "" : ".");
    }
}

}  // namespace

// Leaves d, z and p untouched unless the test succeeds. sx must have room for n values, and its
// contents are examined again after a data error.
void g08cbf_f(Integer n, const double x[], const char* dist, double par[], const char* estima, Integer ntype, double* d,
              double* z, double* p, double sx[], Integer* ifail, Integer dist_len, Integer)
{
    const xel::IfailReport report("G08CBF", ifail);
    // Both letters are decoded before any check, but a bad one is reported only in its turn: n = 2
    // with an unknown distribution gives error 1, not 2.
    const Xel_Distributions kind = distribution_of_name(dist, dist_len);
    const char source = xel::upper_case(*estima);
    if (n < 3) return report.error(1, " ** On entry, N.lt.3 : N = %16ld", n);
    if (kind == Xel_NoOption) return report.error(2, " ** On entry, DIST is not valid : DIST = %1.1s", dist);
    // Also keeps the index ntype - 1 within 0 to 2 for distance_kinds below.
    if (ntype < 1 || ntype > 3)
        return report.error(3, " ** On entry, NTYPE is not equal to 1, 2 or 3: NTYPE = %16ld", ntype);
    // source is in upper case by now, so "e" and "s" are accepted as well.
    if (source != 'E' && source != 'S')
        return report.error(4, " ** On entry, ESTIMA is not valid : ESTIMA = %1.1s", estima);
    DistanceTest test;
    // par is writable here, and the error texts below print whatever it holds after the call.
    const Integer code = test_distribution(n, x, kind, par, source == 'E', distance_kinds[ntype - 1], sx, test);
    switch (code) {
        case XE_NOERROR:
            *d = test.d;
            *z = test.z;
            *p = test.p;
            return report.success();
        case XE_G08CB_PARAM:
            return report_parameters(report, kind, par);
        case XE_G08CB_DATA:
            // With sx in ascending order, zeros at both ends mean zeros throughout, so two
            // comparisons cover the whole sample. This matters only when parameters are estimated.
            return report_data(report, kind, par, source == 'E' && sx[0] == 0.0 && sx[n - 1] == 0.0);
        case XE_G08CB_SAMPLE:
            return report.error(7,
                                " ** The whole sample is constant which implies the variance is zero.\n"
                                "     This is only possible when using the uniform, normal, gamma or beta dist.");
        case XE_G08CB_VARIANCE:
            return report.error(8,
                                " ** The variance = n*p*(1-p) for the binomial dist. exceeds 1000000.\n"
                                "     n = PAR(1) = %13.5e and p = PAR(2) = %13.5e.",
                                par[0], par[1]);
        // Any code not listed above ends up here as error 9.
        default:
            return report.error(9,
                                " ** In the computation of the incomplete gamma function by S14BAF the\n"
                                "     convergence of the Taylor series or Legendre continued fraction\n"
                                "     fails within 600 iterations.");
    }
}

// Takes the distance as given, with no checks and no error argument.
double g08cbz_f(Integer n, double d) { return one_sided_probability(n, d); }
