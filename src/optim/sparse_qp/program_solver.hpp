// Solves a sparse linear or convex quadratic program, or finds a feasible point: from the caller's arrays and back.
//
// The program is copied and scaled (scaling.hpp). Then it goes through these stages:
//     1. A large linear program without a good start is left to the dual simplex method (dual_simplex.hpp); where it
//        finds no optimum, the primal method goes on from its last basis.
//     2. Else a first basis is chosen (crash.hpp), or is the caller's.
//     3. The equalities are satisfied, with the other rows free to keep their residuals, then all rows, then the
//        objective is minimised: by simplex iterations (iterations.hpp), or with superbasic variables
//        (quadratic_iterations.hpp).
//
// The feasibility tolerance is meant for amounts of about 1, which scaling the elements can't bring about. Where a
// feasible point shows_hidden_amounts, the iterations go on from there: the caller's tolerance isn't touched, but the
// usual one may be large beside all there is. At the end, a result that isn't finite is no success.
#pragma once

#include "optim/sparse_qp/basis.hpp"
#include "optim/sparse_qp/quadratic_iterations.hpp"

namespace xel::optim::sparse {

// The program as the caller gives it: columns by columns, their rows counted from 1, their places from 0; bounds of the
// variables, then of the rows.
struct GivenProgram {
    Integer n, m;
    const double* a;
    const Integer *ha, *ka;
    const double *bl, *bu;
    Integer iobj;          // the row that holds the linear objective, from 1; 0: there is none
    Quadratic* quadratic;  // nullptr: none

    double cost(Integer j) const  // in the objective's row
    {
        for (Integer k = ka[j]; k < ka[j + 1]; ++k)
            if (ha[k] == iobj) return a[k];
        return 0.0;
    }
    Aim aim() const
    {
        if (quadratic != nullptr) return Aim::quadratic;
        return iobj > 0 ? Aim::linear : Aim::feasible_point;
    }
};

struct SolverRules {
    SimplexRules iterations;
    LuSettings factors;
    FactorMemory memory;
    Integer most_tries = Basis::usual_tries;  // at a factorisation
    Integer most_superbasics = 0;
    // From so many variables and rows on, the dual simplex method finds the first basis of a linear program where there
    // is no point to start from, or it leads nowhere soon.
    Integer dual_from = 200;
    bool equalities_first = false;  // after a warm start, too
    double infinity = 1e20;
    bool adapts_feasibility = false;  // the tolerance, where all amounts are smaller than it is meant for
    bool scales = true, warm = false, crashes = true, maximises = false;
    double scale_tolerance = 0.9, crash_tolerance = 0.1;
};

struct SolverResult {
    ProgramEnding ending;
    Integer iterations = 0, superbasics = 0, infeasible = 0;
    double infeasibility = 0.0, objective = 0.0;
};

// The number of sections for partial pricing: fewer than asked for where they would be short.
Integer pricing_sections(Integer asked, Integer n, Integer m);

// x: n + m values to start from, and the solution. state: of the same, in the codes 0 to 3. multipliers: the reduced
// costs of the variables, then the multipliers of the rows.
SolverResult solve(const GivenProgram& given, const SolverRules& rules, double x[], Integer state[],
                   double multipliers[], SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
