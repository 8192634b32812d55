// Stiff equations by BDF and Adams methods of variable order and step size, as an engine that returns to its caller for
// each value of f (C. W. Gear, Numerical Initial Value Problems in Ordinary Differential Equations, 1971; A. C.
// Hindmarsh, LSODE and LSODI, 1980).
//
// A step (stiff_step.hpp) extends the polynomial through the last ones (predict), makes it meet the equation at the new
// point by Newton's method (correct), and judges the correction (test_error). In this order:
//
//     is_good_enough      in the last fresh start, where next to nothing remains to be corrected: go on to test_error
//     is_beyond_fold      where det(I - h l0 J) < 0, the step is too long for what grows: plain iteration takes the
//                         place of Newton's method, and fails, unless f has only jumped
//     give_up_iteration   where the corrections don't shrink, or f isn't finite: again with a new matrix I - h l0 J
//                         from a new J, then with a quarter of the step, until that is the shortest or has failed five
//                         times
//     is_at_jump          in the last fresh start, where the shortest step leads from a quiet solution across a jump of
//                         f: it is accepted, whatever its error
//     reject              where the error is beyond the tolerance: again with a step or an order that suits it, until
//                         that is the shortest or has failed four times
//     enlarge_first_step  where the first step was far too careful: again with a longer one
//     accept              else; choose_next finds the order that allows the longest next step, which limit_growth holds
//                         back while nothing happens
//
// Where there is room to keep a Jacobian found by differences, further matrices are formed from it until an iteration
// fails or leaves too much of a residual (is_outdated_jacobian).
//
// After a step the caller may look at the solution and interfere (after_step). One that has failed for good is followed
// by a fresh start at order 1 with a tenth of it (retry), twice in succession; then the run ends. It also ends where
// iterations and error tests fail on and on while t hardly moves (note_progress), where the tolerance is less than
// rounding errors of y (accuracy), and where it has reached tout or tcrit (deliver).
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "ode/stiff_history.hpp"
#include "ode/stiff_measures.hpp"
#include "ode/stiff_settings.hpp"
#include "xel/internal/d02.h"

namespace xel::ode {

// What the engine asks for, in the codes that its callers use.
enum class StiffRequest : Integer {
    none = 0,          // the call is over
    first_slopes = 1,  // f at the start
    slopes = 3,        // f for the residual
    column = 4,        // f for a column of the Jacobian
    matrix = 8,        // the iteration matrix I - h l0 J
    step_end = 9,      // a look at the solution after a step, or after a failure
};

enum class StiffResult : Integer {
    success = 0,
    illegal = 1,
    many_steps = 2,
    accuracy = 3,  // out of reach
    failed_error_tests = 4,
    no_convergence = 5,
    zero_weight = 6,
    no_residual = 7,
    singular_matrix = 9,
    stopped_by_residual = 11,
    stopped = 12,
    success_at_limit = 13,  // every step was as long as it may be
    accuracy_at_start = 14,
};

// What the caller wants after a step.
namespace after_step {
enum : Integer { stop = -2, retry = -1, go_on = 1, restart = 2, new_step = 3, new_limits = 4 };
}

// The vectors of the engine, one behind the other.
struct StiffVectors {
    StiffVectors(double first[], std::ptrdiff_t neqmax)
        : weights(first), correction(weights + neqmax), residual(correction + neqmax), kinds(residual + neqmax)
    {
    }
    double* weights;     // reciprocal
    double* correction;  // of the solution in this step; also f for a column of the Jacobian
    double* residual;    // the residual, and f for it
    double* kinds;       // 1 for each component that has a differential equation: all of them
};

// A Jacobian found by differences, from which several matrices are formed.
struct KeptJacobian {
    double* columns;         // one behind the other
    double* first_residual;  // of the iteration with the last matrix
    bool is_good = false;    // the next matrix can be formed from it, too
    bool is_old = false;     // the last matrix wasn't the first one
};

// The arguments of one call. What they refer to lives on between the calls.
struct StiffCall {
    Integer neq, neqmax;  // equations, and room for them in every vector
    double& t;            // the point reached
    double tout;
    double *y, *yprime;  // the solution and its derivative there
    StiffSettings& settings;
    StiffVectors vectors;
    Tolerances tolerances;
    Integer* istat;  // statistics, as d02nmc has them
    double* yhist;   // the history, ny2dim columns
    Integer ny2dim;
    double* pmat;           // the matrix I - h l0 J, then its factors and pivots
    std::ptrdiff_t nwkjac;  // the length of pmat
    Integer& iact;          // after a step: what the caller wants, see after_step
    Integer& ires;          // 1 or -1: the caller has found f
    Integer itask;          // how far to integrate, as d02nmc has it
    // The way in which the caller stores the matrix.
    bool by_rows = false;
    KeptJacobian* jacobian = nullptr;  // without it differences are taken for each matrix

    MatrixView<double> matrix() const
    {
        return by_rows ? MatrixView<double>{pmat, neq, 1} : MatrixView<double>{pmat, 1, neq};
    }
    double* pivots() const { return pmat + std::ptrdiff_t{neqmax} * neqmax; }
};

// Takes the answer to the last request and goes on to the next one. After none, result says how the call ended.
StiffRequest advance(const StiffCall& call, Xel_Stiff_State& state, StiffRequest answered, StiffResult& result);

}  // namespace xel::ode
