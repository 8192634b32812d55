// The working set that an active-set method starts with. Until it has n members, choose_constraints takes
//
//     start_states             what the states of a warm start tell, if the bound still is there, or else equations,
//     take_bounds_nearby       at a cold start bounds that x is near, the last variable first,
//     take_constraints_nearby  and general constraints, the nearest one first,
//     fill_up                  and for a vertex free variables, held where they are: those first that mean least to
//                              the constraints chosen.
//
// Near is what crash_tol tells, relatively to 1 + |bound|. On a bound functions may have no value: where they need the
// start, near is relative to its own size, and to the room between the bounds. Then add_chosen_constraints leaves out
// those that depend on the others.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/trace.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

struct Crash {
    bool warm;                 // the states tell the set
    bool vertex;               // it is to have n members
    double crash_tol;          // how near, relatively, to its bound a constraint has to be
    double slack = 0.0;        // a variable outside of its bounds by no more stays where it is
    bool keeps_start = false;  // functions need it
};

struct ChosenConstraints {
    Integer nactiv, nfree;  // general constraints; variables that aren't fixed
};

// Prepares the working set, in which there is nothing yet, and moves x into its bounds. Working space: chosen, of
// min(n, nclin) elements, ax, and point and work of n elements. False: no memory.
[[nodiscard]] bool start_set(const Crash& crash, const LinearConstraints& constraints, WorkingSet& set,
                             Integer chosen[], double x[], double ax[], double point[], double work[],
                             const Trace& trace = {});

// Its steps:

// The state of constraint j by its bounds, or at a warm start the old one, where its bound still is there.
Integer starting_state(const LinearConstraints& constraints, std::ptrdiff_t j, bool warm, Integer old);

// Moves x into its bounds and chooses the constraints that hold there, or nearly so. The states tell them; chosen holds
// the general ones, numbered from 1, and least the part of each row that those before it mustn't span.
ChosenConstraints choose_constraints(const Crash& crash, const LinearConstraints& constraints, Integer state[],
                                     Integer chosen[], double x[], double ax[], double point[], double least[]);

// Puts the variables that the states fix behind the free ones, in a set without anything in it.
void fix_chosen_variables(WorkingSet& set);

// Adds general constraints, numbered from 1, in their order. One that would take the condition of T above the limit
// depends on the others, as does one with less than its least part beside them: it is left out and gets the state 0.
// With vertex, free variables are fixed temporarily until the set has n members. False: no memory.
[[nodiscard]] bool add_chosen_constraints(WorkingSet& set, const Integer chosen[], Integer count,
                                          double condition_limit, bool vertex, const Trace& trace = {},
                                          const double least[] = nullptr);

}  // namespace xel::optim
