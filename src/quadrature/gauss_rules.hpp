// The Gauss rules with fixed numbers of points: made from their tables, applied and reported on.
#pragma once

#include "frame/report.hpp"
#include "quadrature/integrand.hpp"

namespace xel::quadrature {

struct RulePoint {
    double node, weight;
};

enum class RuleEnding : Integer { complete, fewer_points, bad_parameters, underflow };

// Adjusted weights integrate f itself; normal ones its quotient by the weight function.
enum class Weights { adjusted, normal };
inline Weights weights_of(Integer itype) { return itype == 1 ? Weights::adjusted : Weights::normal; }

// Receives a rule: the entries beyond its points become 0.
struct RuleArrays {
    Integer size;
    double *weights, *abscissae;
};

RuleEnding make_legendre_rule(double a, double b, RuleArrays rule);
RuleEnding make_rational_rule(double a, double b, RuleArrays rule);
RuleEnding make_laguerre_rule(double a, double b, Weights kind, RuleArrays rule);
RuleEnding make_hermite_rule(double a, double b, Weights kind, RuleArrays rule);

struct GaussRule {
    Xel_GaussRule name;
    double a, b;

    bool accepted(const Report& report) const;
    RuleEnding make(Weights kind, RuleArrays rule) const;
    // npts: the number of points that was asked for.
    void report_ending(const Report& report, RuleEnding ending, Integer npts) const;
    // The whole of d01bac: the integral of f by the rule with npts points.
    double integrate(const Report& report, Integrand f, Integer npts) const;
};

}  // namespace xel::quadrature
