// Powell's hybrid method for systems of equations: M. J. D. Powell, A hybrid method for nonlinear equations, 1970.
// Inside a region where the linear model is trusted, its steps bend from the steepest descent to the solution of the
// model.
//
// What a step leads to, in this order:
//     shortened   a search with weights that lands far off tries a shorter step first, a few times in all
//     converged   f(x) = 0, or the region is small beside x. Where that is_doubtful, a new Jacobian has to confirm it:
//                 the equations hold but for rounding errors, or the whole step is short, but not for an infinite
//                 slope. After steps to where f has no value, or differences that tell less about x, it has to be
//                 shorter
//     given up    ten slow steps, or five with new Jacobians, be it that these were to confirm a solution;
//                 a region that vanishes; no evaluations left. Where the last new Jacobian left next to nothing to go,
//                 x is the solution, and only rounding errors kept f(x) from getting smaller
//     creeping    half of the evaluations are gone, and f(x) isn't next to nothing beside the first one: the end of a
//                 search that ends_creeping
//     go on       with a new Jacobian after two failures in succession, else with an updated one
#pragma once

#include "roots/callers_system.hpp"

namespace xel::roots {

// How a run ended; a negative value is the one with which the caller's function stopped it.
namespace hybrid {
inline constexpr Integer converged = 0, bad_scale = 1, too_many_evaluations = 2, tolerance_too_small = 3,
                         stuck_with_new_jacobians = 4, stuck = 5, creeping = 6, going_on = 7;
}

struct HybridOptions {
    double xtol;
    Integer most_evaluations;
    Differences differences{};    // if the caller has no Jacobian
    bool own_scale = true;        // the caller gives the scale, else the Jacobian does
    double first_radius = 100.0;  // times the length of x
    Integer monitoring_period = 0;
    bool ends_creeping = false;
};

// The arrays of a run, of n elements each but for the two matrices.
struct HybridArrays {
    double *x, *f;
    double* q;  // the Jacobian, then its orthogonal factor
    Integer stride;
    double* r;                                // packed
    double *scale, *qtf;                      // of the variables; Q' f
    double *step, *point, *image, *residual;  // working space, named after its main use
    // NULL, or room for the weights of the equations: each then counts beside the size that its terms have at the
    // start, whatever its unit, instead of as it is.
    double* weight = nullptr;
};

// With those of an earlier search, another one goes on from where it ended: f(x) is known there.
struct HybridCounts {
    Integer evaluations = 0, jacobians = 0;
};

Integer solve_system(CallersSystem system, Integer n, const HybridOptions& options, const HybridArrays& arrays,
                     HybridCounts& counts);

}  // namespace xel::roots
