// g01hbc: the probability of a box under a multivariate normal distribution.
#include "frame/report.hpp"
#include "stats/basic/multivariate_normal.hpp"
#include "xel/g01.h"

using namespace xel::stats;

namespace {

// Computes the probability of a box under a multivariate normal. The arguments are gathered into
// one MvnProblem, which accepts_problem must pass before multivariate_normal runs; the outcome
// then selects the report.
bool accepts_problem(const xel::Report& report, const MvnProblem& problem, Integer tdsig)
{
    const auto [tail, n, a, b, mu, sig, tol, maxpts] = problem;
    // This goes first, since the later checks and the loop over a and b rely on n.
    if (!(n >= 1 && n <= most_variables)) return report.error<XE_INT_ARG_CONS>("n", n, "1 <= n <= 10"), false;
    if (!report.spans("tdsig", tdsig, "n", n)) return false;
    if (n > 1 && !(tol > 0.0)) return report.error<XE_REAL_ARG_CONS>("tol", tol, "tol > 0, if n > 1"), false;
    // Three variables need maxpts of at least 12; for n of 1 or 2 it is not checked.
    if (n > 2 && maxpts < 4 * n)
        return report.error<XE_INT_ARG_CONS>("maxpts", maxpts, "maxpts >= 4*n, if n >= 3"), false;
    // The ends are compared for a central box alone, as a tail leaves one side open.
    if (tail == Xel_Central) {
        constexpr const char* order = "if tail = Xel_Central, a[i] < b[i], for i=0,1...,n-1";
        for (Integer i = 0; i < n; ++i)
            if (!(a[i] < b[i])) return report.error<XE_2_REAL_ARRAYS_CONS>("a", i, a[i], "b", i, b[i], order), false;
    }
    // An unknown tail skips the loop above and is refused here.
    return report.one_of("tail", tail, {Xel_LowerTail, Xel_UpperTail, Xel_Central});
}

}  // namespace

double g01hbc(Xel_TailProbability tail, Integer n, const double a[], const double b[], const double mu[],
              const double sig[], Integer tdsig, double tol, Integer maxpts, XelError* fail)
{
    const xel::Report report("g01hbc", fail);
    const MvnProblem problem{tail, n, a, b, mu, {sig, tdsig}, tol, maxpts};
    if (!accepts_problem(report, problem, tdsig)) return 0.0;

    // Working storage that lives for this one call.
    Xel_MvnBlock block;
    const MvnResult result = multivariate_normal(problem, block);
    switch (result.outcome) {
        case MvnOutcome::found:
            report.success();
            break;
        case MvnOutcome::not_definite:
            report.error<XE_POS_DEF>("sig");
            break;
        case MvnOutcome::inaccurate:
            report.error<XE_ACC>("tol");
            break;
        case MvnOutcome::rounding_errors:
            report.error<XE_ROUND_OFF>();
            break;
        case MvnOutcome::no_memory:
            report.out_of_memory();
            break;
    }
    // Every outcome, failed ones included, returns the probability held in the result.
    return result.probability;
}
