// The diagnosis of stiffness for the Runge-Kutta methods: where many steps fail, a short power iteration looks for the
// eigenvalues that limit them (L. F. Shampine, 1991).
//
//   cost_if_stiff        every 40th step, if ten steps or more have failed since the last look
//   is_typical           this step is about as long as the last ones; a problem isn't called stiff for a single one
//   rest_is_cheap        it doesn't matter then
//   the iteration        multiplies by the Jacobian until the last vector is a multiple of the one before it (one
//                        dominant eigenvalue) or a combination of the two before it (a pair). Unsure if that takes too
//                        long
//   judge                in terms of the step: growing solutions are not stiff; outside the sector in which the region
//                        of stability is known it is unsure; stiff if the eigenvalue lies at the border of that region
#pragma once

#include "ode/rk_record.hpp"

namespace xel::ode {

// What the rest of the range would cost, in terms of what the integration has cost, if the problem is stiff; else 0.
// The function looks at every 40th step, and only after many failures, whose count it clears.
double cost_if_stiff(System& f, Xel_RK_State& s, double h_avg, Integer& recent_failures, Integer budget,
                     const RkVectors& at);

// ---- The pieces of the diagnosis ----

struct StiffnessVerdict {
    bool sure, stiff;
};

// Analyses h_avg times the Jacobian at (t, y), where the slopes are yp. start is the first vector of the iteration;
// images and scratch are work space, neq elements each.
struct StiffnessQuestion {
    double t, h, h_avg, tend;
    Integer budget;  // a rest of the range that takes no more evaluations isn't analysed
    const double *y, *weights, *yp;
    double *start, *images[3], *scratch;
};
StiffnessVerdict look_for_stiffness(System& f, Xel_RK_State& s, const StiffnessQuestion& question);

double weighted_dot(std::ptrdiff_t n, const double u[], const double v[], const double weights[]);

// image := h_avg J v by a difference along v, whose squared norm is given; returns that of the image.
double multiply_by_jacobian(System& f, Integer neq, Integer& evaluations, const StiffnessQuestion& question,
                            double scale, const double v[], double v_squared, double image[]);

struct Eigenvalue {
    double re, im;
    double size() const { return std::hypot(re, im); }
};
struct EigenvaluePair {
    Eigenvalue first, second;
};
// The roots of z^2 + alpha z + beta, the larger one first.
EigenvaluePair quadratic_roots(double alpha, double beta);

// Whether the older and the newer of two successive vectors are parallel, and their quotient has settled since the last
// test: the single dominant eigenvalue.
bool has_single_root(double newer_squared, double product, double older_squared, double& quotient);

}  // namespace xel::ode
