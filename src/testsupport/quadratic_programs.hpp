// Linear and quadratic programs whose solution is known: a point, the bounds and constraints that hold it, and the
// multipliers are chosen first, and the objective follows from them.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::testsupport {

// What is asked for. The last nfix variables are on a bound at the solution, and the first nactive constraints.
struct ProgramRequest {
    enum Type : Integer { feasible_point = 1, linear = 2, quadratic = 3 };
    Integer type, n, constraints, nfix, nactive;
    Integer negative, zero;  // eigenvalues of the Hessian
    double active_hessian_condition, free_hessian_condition, fixed_hessian_condition;
    double conditions[4];  // of the constraints' blocks: active and inactive rows, for free and for fixed variables
    double shortest_distance, longest_distance;  // between the two bounds of a variable
    double spread;                               // of the solution

    std::ptrdiff_t nfree() const { return std::ptrdiff_t{n} - nfix; }
    std::ptrdiff_t ninactive() const { return std::ptrdiff_t{constraints} - nactive; }
    std::ptrdiff_t null_space() const { return nfree() - nactive; }
    bool possible() const
    {
        return nactive >= 0 && nactive <= constraints && nfix >= 0 && nfix <= n && null_space() >= 0;
    }
    std::ptrdiff_t workspace() const { return 5 * std::ptrdiff_t{n} + 4 * ninactive() + nactive + nfix; }
};

// Variables stand before constraints in the last three.
struct Program {
    MatrixView<double> a, h;
    double *x, *ax, *linear_term, *lower, *upper, *multipliers;
};

// work has room for request.workspace() numbers.
void generate_program(const ProgramRequest& request, const Program& program, Integer state[3], double work[]);

double objective(const ProgramRequest& request, const Program& program);

}  // namespace xel::testsupport
