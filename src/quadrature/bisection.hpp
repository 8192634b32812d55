// Globally adaptive integration: the subinterval with the largest error is bisected until the errors add up to little
// enough.
#pragma once

#include <optional>

#include "quadrature/subintervals.hpp"

namespace xel::quadrature {

// How an integration ended. The numbers are those that the records of Fourier integrals show.
enum class Ending : Integer {
    success = 0,
    too_few_subintervals = 1,
    rounding_errors = 2,
    bad_point = 3,
    extrapolation_stalls = 4,
    no_convergence = 5,
    break_point_outside = 6,
    bad_point_or_mirror = 7,  // on an interval or on its mirror image around 0
};

struct Outcome {
    double integral, error;
    Ending ending;
    double bad_begin = 0.0, bad_end = 0.0;  // where the integrand misbehaves
    double magnitude = 0.0;                 // the first estimate of the integral of |f|, where one is wanted
    double first = 0.0;                     // and that of the integral
};

inline Outcome total_outcome(const Subintervals& list, Ending ending, const Bisection& last)
{
    return {list.sum(), list.total_error(), ending, last.begin, last.end};
}

// What the first estimate of the whole range settles; nothing, if bisections are to follow. rounding counts in the
// machine precision: errors up to that part of the integral of |f| are rounding errors.
inline std::optional<Ending> first_verdict(const Estimate& first, Tolerance tolerance, bool trust_saturated,
                                           double rounding, const Subintervals& list)
{
    const bool accurate = tolerance.met_by(first.integral, first.error);
    if (accurate && (trust_saturated || !first.saturated() || first.error == 0.0)) return Ending::success;
    if (!accurate && std::isfinite(first.error) && first.error <= rounding * precision * first.magnitude)
        return Ending::rounding_errors;
    if (list.full()) return Ending::too_few_subintervals;
    return std::nullopt;
}

// While there are so few subintervals, errors also grow because the rule begins to see what the integrand does: that is
// no sign of rounding errors.
constexpr Integer early_subintervals = 10;

// Bisects where the error is largest until the tolerance is met, without extrapolation. The problem is the rule and
// what is peculiar to it; PlainProblem has what is usual.
template <class Problem>
Outcome bisect_until_met(Problem& problem, Tolerance tolerance, Subintervals& list)
{
    Integer fruitless = 0, harmful = 0;
    for (;;) {
        const Bisection cut = list.bisect(problem, problem.split(list.begin(), list.end()));
        if (tolerance.met_by(list.total(), list.total_error())) return total_outcome(list, Ending::success, cut);

        if (problem.informative(cut)) {
            fruitless += problem.fruitless(cut);
            harmful += list.count() > early_subintervals && cut.harmful();
        }
        if (problem.too_short(cut)) return total_outcome(list, Ending::bad_point, cut);
        if (problem.rounding_errors(fruitless, harmful)) return total_outcome(list, Ending::rounding_errors, cut);
        if (list.full()) return total_outcome(list, Ending::too_few_subintervals, cut);
    }
}

struct PlainProblem {
    static double split(double begin, double end) { return 0.5 * (begin + end); }
    static bool informative(const Bisection& cut) { return cut.informative(); }
    // An integral that stays 0, as by symmetry, is no sign of rounding errors.
    static bool fruitless(const Bisection& cut) { return cut.integral() != 0.0 && cut.fruitless(); }
    static bool rounding_errors(Integer fruitless, Integer harmful)
    {
        constexpr Integer too_many_fruitless = 6, too_many_harmful = 20;  // bisections; fewer are so by chance
        return fruitless >= too_many_fruitless || harmful >= too_many_harmful;
    }
    static bool too_short(const Bisection& cut) { return cut.too_short(); }
};

}  // namespace xel::quadrature
