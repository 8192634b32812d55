// The dual simplex method for linear programs: from a basis whose reduced costs have the right signs it makes the basic
// variables feasible. Rows are chosen by steepest edge, and the dual step passes the bounds of variables that can flip
// (Forrest and Goldfarb; Koberstein). It goes through these stages:
//     1. perturb_costs changes the costs a little, so that few reduced costs vanish together.
//     2. Where the basis has_wrong_signs, a first program with other bounds is solved, at whose optimum they are right.
//     3. The true program is solved from there.
// Each pass of the loop gives these verdicts, in this order:
//     refresh            the basis can't be factorised: trouble
//     most_iterations    iteration_limit
//     choose_row         no basic variable is beyond its bounds: optimal
//     choose_column      one can take its place, and solve_columns agrees with the row about the pivot: it does
//     updates_           the factors aren't fresh: once more with fresh ones
//     choose_column      none can: infeasible. One can, but for the pivot: the row is left alone until the next
//                        factorisation
#pragma once

#include "optim/sparse_qp/basis.hpp"
#include "optim/sparse_qp/monitor.hpp"
#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

struct DualRules {
    double feasibility;  // within which bounds hold
    double optimality;   // and reduced costs, when costs are about 1
    Integer most_iterations;
    Integer earlier;  // iterations, of another method, when these are counted for the user
};

enum class DualEnding {
    optimal,     // but for reduced costs that small changes of the costs hid
    infeasible,  // as far as this method can tell
    iteration_limit,
    trouble,
    no_memory,
};
struct DualResult {
    DualEnding ending;
    Integer iterations;
};

// cost: of all variables, to be minimised. The basis in program.listed, which is factorised first, and x change; the
// status codes don't.
DualResult solve_dual(const Program& program, const double cost[], const DualRules& rules, Basis& basis,
                      SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
