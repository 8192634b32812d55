// Linear and quadratic programs some of whose variables are to be integers, by branch and bound: R. J. Dakin, A
// tree-search algorithm for mixed integer programming problems, Comput. J. 8, 1965. The nodes of the tree are
// relaxations without integers. Again and again
//
//     visit      solves a node, from its parent's solution, and
//     next_node  selects another one, or divides a node whose solution is fractional into two that exclude this.
//
// Verdicts about a node, in the order in which they are tried:
//
//     set_bounds      its bounds cross by more than int_tol: infeasible, and gone
//     judge_unsolved  there is no solution. At the root that ends the search, and so does a Hessian that is too big
//                     anywhere; other nodes are gone, and the search is incomplete if a limit has cut them short
//     is_promising    its objective isn't less than that of the best solution, minus soln_tol: gone
//     is_fractional   an integer variable is, by more than int_tol: waits for being divided
//
// or else it is the best solution, and nodes that aren't better are gone. About the search (judge_search): it is over
// without any nodes, and at the limits of nodes and depth.
#pragma once

#include "frame/report.hpp"
#include "optim/dense_qp/dense_program.hpp"
#include "xel/h02.h"

namespace xel::optim {

struct IntegerProgram {
    DenseProgram relaxation;        // without integers; x returns the solution
    const std::ptrdiff_t* integer;  // which variables are to be integers, in their order
    std::ptrdiff_t nint;
    const double* reference;  // for each of them, where to look first; NULL when that isn't asked for
};

enum class SearchFailure { none, out_of_memory, stopped_by_user, unknown_end };

struct SearchOutcome {
    SearchFailure failure = SearchFailure::none;
    Xel_EndState endstate = Xel_EndStateNotSet;
    double objf = 0.0;
};

// options: as they are in force, with their arrays. comm and output: for the reports. The relaxations have a record of
// their own, that of the Hessian if there is one.
SearchOutcome solve(const IntegerProgram& program, const Xel_IP_Options& options, Xel_Comm& comm, Xel_OutFile& output,
                    const Report& warnings);

}  // namespace xel::optim
