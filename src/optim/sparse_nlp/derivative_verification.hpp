// Which derivatives the caller's functions set at the first point, and whether differences agree with them.
#pragma once

#include "optim/sparse_nlp/line_printer.hpp"
#include "optim/sparse_nlp/nonlinear_functions.hpp"

namespace xel::optim::sparse {

struct VerificationRules {
    struct Range {
        bool elements;  // one by one, from the first to the last column; else only along a direction
        Integer first, last;
    };
    bool verifies;
    Range objective, constraints;
    double interval;  // relative to 1 + |x|
    double f_prec;    // the relative error of the functions
    bool claims_gradient, claims_jacobian;
};

// Makes a direction of n variables keep within their bounds with a step of h, or take the other way, or none. Returns
// how many variables move.
Integer turn_inwards(Integer n, const double x[], const double bl[], const double bu[], double h, double direction[]);

// optimal: they agree. at: what functions.begin() has found at x. It has its constant elements afterwards.
Outcome verify_derivatives(const GivenNonlinearProgram& program, NonlinearFunctions& functions,
                           const VerificationRules& rules, const double x[], FunctionValues& at,
                           const LinePrinter& print);

}  // namespace xel::optim::sparse
