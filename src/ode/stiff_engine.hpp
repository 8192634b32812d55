// Variable-order, variable-step multistep methods for stiff equations, as an engine that returns to its caller for each
// value of f (A. C. Hindmarsh, LSODE and LSODI, 1980).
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
    failed_solution = 10,
    stopped_by_residual = 11,
    stopped = 12,
    success_at_limit = 13,  // every step was as long as it may be
    accuracy_at_start = 14,
};

// What the caller wants after a step.
namespace after_step {
enum : Integer { stop = -2, retry = -1, go_on = 1, restart = 2, new_step = 3, new_limits = 4 };
}

// The vectors behind the settings in the work array.
struct StiffVectors {
    StiffVectors(double rwk[], std::ptrdiff_t neqmax)
        : weights(rwk + 50), correction(weights + neqmax), residual(correction + neqmax), kinds(residual + neqmax)
    {
    }
    double* weights;     // reciprocal
    double* correction;  // of the solution in this step; also f for a column of the Jacobian
    double* residual;    // and f for it
    double* kinds;       // 1 for each component that has a differential equation: all of them
};

// One call. What it refers to lives on between the calls.
struct StiffCall {
    Integer neq, neqmax;
    double& t;
    double tout;
    double *y, *yprime, *rwk;
    Tolerances tolerances;
    Integer* istat;
    double* yhist;
    Integer ny2dim;
    double* pmat;
    std::ptrdiff_t nwkjac;
    Integer& iact;
    Integer& ires;
    Integer itask;
    // The way in which the caller stores the matrix.
    bool by_rows = false;

    MatrixView<double> matrix() const
    {
        return by_rows ? MatrixView<double>{pmat, neq, 1} : MatrixView<double>{pmat, 1, neq};
    }
};

// Takes the answer to the last request and goes on to the next one. After none, result says how the call ended.
StiffRequest advance(const StiffCall& call, Xel_Stiff_State& state, StiffRequest answered, StiffResult& result);

}  // namespace xel::ode
