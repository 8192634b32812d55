// The dual simplex method for linear programs: from a basis whose reduced costs have the right signs it makes the basic
// variables feasible. Rows are chosen by steepest edge, and the dual step passes the bounds of variables that can flip
// (Forrest and Goldfarb; Koberstein).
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

// cost: of all variables, to be minimised. The basis in program.listed, which is factorised first, and x change; the status
// codes don't.
DualResult solve_dual(const Program& program, const double cost[], const DualRules& rules, Basis& basis,
                      Monitor& monitor);

}  // namespace xel::optim::sparse
