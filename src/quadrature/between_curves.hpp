// Integrals over the plane between two curves, by rules of 3 to 255 points that each take up the points of the one
// before (T. N. L. Patterson, The optimum addition of points to quadrature formulae, 1968), in both directions.
#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/ifail.hpp"
#include "frame/machine.hpp"
#include "quadrature/nested_rules_tables.hpp"

namespace xel::quadrature {

struct NestedOutcome {
    Integer points;
    bool converged;
};

// Integrates f from a to b until two rules agree to absacc. integral always holds the latest rule's value.
template <class Function>
NestedOutcome integrate_nested(Function&& f, double a, double b, double absacc, double& integral)
{
    constexpr int most_pairs = 127;
    const double middle = 0.5 * (a + b), half = 0.5 * (b - a);
    const double central = f(middle);
    double pair_sum[most_pairs];  // the values at middle + t and middle - t, in the order in which the rules add them

    // For each rule the table has the weights of the pairs so far, node and weight of the new ones, and the weight of
    // the centre.
    const double* entry = nested_rules;
    int pairs = 0;
    integral = 2.0 * half * central;
    for (;;) {
        double sum = 0.0;
        for (int k = 0; k < pairs; ++k) sum += *entry++ * pair_sum[k];
        for (const int enough = 2 * pairs + 1; pairs < enough; ++pairs) {
            const double offset = half * *entry++;
            const double upper = f(middle + offset);
            pair_sum[pairs] = upper + f(middle - offset);
            sum += *entry++ * pair_sum[pairs];
        }
        sum += *entry++ * central;

        const double previous = std::exchange(integral, half * sum);
        const bool converged = std::abs(integral - previous) <= absacc;
        if (converged || pairs == most_pairs) return {2 * pairs + 1, converged};
    }
}

// The whole of d01daf_c: the integral of f(x, y) with x from lower(y) to upper(y) and y from ya to yb.
template <class Curve, class Function>
void integrate_between_curves(double ya, double yb, Curve lower, Curve upper, Function f, double absacc, double* ans,
                              Integer* npts, Integer* ifail)
{
    const IfailReport report("D01DAF", ifail);
    *npts = 0;
    if (ya == yb) {
        *ans = 0.0;
        return report.success();
    }

    // An infinite tolerance would accept an infinite integral.
    absacc = std::min(absacc, largest_double);
    Integer failures = 0;
    const auto inner_integral = [&](double y) {
        const double from = lower(y), to = upper(y);
        if (from == to) return 0.0;
        double integral;
        const auto inner = integrate_nested([&](double x) { return f(x, y); }, from, to, absacc, integral);
        *npts += inner.points;
        if (!inner.converged) failures += 10;
        return integral;
    };
    if (!integrate_nested(inner_integral, ya, yb, absacc, *ans).converged) failures += 1;
    return failures == 0 ? report.success() : report.error(failures);
}

}  // namespace xel::quadrature
