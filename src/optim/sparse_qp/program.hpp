// A sparse program while it is being solved. Its variables are the n columns of A, then the m slacks of the rows
// A x - s = 0; everything is scaled, and counted from 0.
#pragma once

#include <optional>

#include "optim/options/precision_powers.hpp"
#include "optim/sparse_qp/column_matrix.hpp"

namespace xel::optim::sparse {

enum class Status : Integer {  // in the codes that callers see, where they see it
    between = -1,              // nonbasic strictly between its bounds
    at_lower = 0,
    at_upper = 1,
    superbasic = 2,
    basic = 3,
    fixed = 4,  // nonbasic, with equal bounds
};
constexpr bool can_enter(Status s) { return s < Status::superbasic; }
constexpr bool is_nonbasic(Status s) { return s < Status::superbasic || s == Status::fixed; }
// Callers know the first four codes only.
constexpr Status as_callers_see(Status s) { return s == Status::between || s == Status::fixed ? Status::at_lower : s; }

// The status of a nonbasic variable, from where it stands.
constexpr Status nonbasic_status(double lower, double upper, double x)
{
    if (lower == upper) return Status::fixed;
    if (x <= lower) return Status::at_lower;
    return x >= upper ? Status::at_upper : Status::between;
}

inline constexpr Integer none = -1;
inline constexpr double negligible = eps_08;

struct Program {
    ColumnMatrix a;
    double *lower, *upper, *x;  // of all variables
    Status* status;
    Integer* listed;  // the m basic variables in the order of the basis, then the superbasic ones
    Integer superbasics = 0;
    Integer nonlinear = 0;  // variables; they come first
    double infinity;        // bounds from here on are none

    // The objective: sign (scale x[slack] + the quadratic part), to be minimised.
    Integer objective = none;  // the slack of its row
    double scale = 1.0, sign = 1.0;
    double linear_value() const { return objective == none ? 0.0 : scale * x[objective]; }
    double cost(Integer column) const  // in the objective's row
    {
        double found = 0.0;
        if (objective != none && column < a.n)
            a.each(column, [&](Integer i, double value) { found = a.n + i == objective ? value : found; });
        return found;
    }

    Integer free_variables() const { return a.m + superbasics; }  // basic and superbasic
    bool has_lower(Integer j) const { return lower[j] > -infinity; }
    bool has_upper(Integer j) const { return upper[j] < infinity; }

    Status place(Integer j) const { return nonbasic_status(lower[j], upper[j], x[j]); }
    // Makes a variable nonbasic, on a bound if it is at or beyond it.
    void release(Integer j) const
    {
        if (x[j] <= lower[j]) x[j] = lower[j];
        else if (x[j] >= upper[j]) x[j] = upper[j];
        status[j] = place(j);
    }
};

// How a run of iterations ended.
enum class ProgramEnding : Integer {
    optimal = 0,
    infeasible = 1,
    unbounded = 2,
    iteration_limit = 3,
    indefinite = 4,  // the reduced Hessian
    superbasic_limit = 5,
    weak = 6,  // nothing improves, but the reduced Hessian is singular
    inaccurate = 10,
    no_room = 20,  // for the factors
    no_factors = 21,
    singular = 22,
    no_memory = 30,
};
using Halt = std::optional<ProgramEnding>;  // of the iterations; nothing: they go on

}  // namespace xel::optim::sparse
