// How far the variables of a sparse program can move, and which one stops them.
#pragma once

#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

// The tolerance within which bounds hold. It grows with each iteration, so that even a degenerate step moves a little,
// and is taken back from time to time, when the nonbasic variables return to their bounds (the EXPAND procedure of
// Gill, Murray, Saunders and Wright).
struct WorkingTolerance {
    double whole = 0.0, start = 0.0, growth = 0.0, now = 0.0;
    Integer reset_at = 0, resets[2] = {0, 0};  // at apparent optima, while infeasible and when feasible

    void begin(double feasibility, Integer reset_every)
    {
        *this = {};
        whole = feasibility;
        start = now = 0.5 * feasibility;
        if (reset_every > 0 && reset_every < 99999999) growth = (0.99 * feasibility - start) / reset_every;
    }
    // Returns how many nonbasic variables moved; then the basic ones must be computed anew.
    Integer reset(const Program& program, Integer iteration);
    // Resets the tolerance at an apparent optimum: at most twice in either phase.
    Integer reset_at_optimum(const Program& program, Integer iteration, bool feasible);
};

struct VariableMove {  // of a variable, per unit of the step
    Integer variable;
    double rate;
    Integer position;  // in the program's list
};

struct StepLimit {
    const VariableMove* blocking = nullptr;  // none: the step is unbounded
    double step;                             // to take
    double longest;                          // before any variable leaves its tolerance
    double bound;                            // that the blocking variable meets
    bool at_lower;
    bool exact;       // it ends on the bound, not beyond
    bool degenerate;  // the step had to be lengthened
};

struct StepRules {
    const WorkingTolerance& tolerance;
    double smallest_rate;  // up to it a variable that follows others doesn't move
    double longest;
    Integer following = 2147483647;  // variables at positions before this one follow others
};

// infeasible: variables beyond their bounds by more than the tolerance may stay so, and end a step when they meet them.
// Where they move too slowly to count, such a step has no use, and none blocks it.
StepLimit find_limit(const Program& program, const VariableMove moves[], Integer count, bool infeasible,
                     const StepRules& rules);

}  // namespace xel::optim::sparse
