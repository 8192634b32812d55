// What the public functions for linear and quadratic programs have in common.
#pragma once

#include "optim/dense_qp/dense_program.hpp"
#include "optim/dense_qp/objective_kind.hpp"
#include "optim/options/solver_call.hpp"

namespace xel::optim {

// Whether the caller has supplied the array of the Hessian, with enough room in its rows. hrows: the name of the option
// that tells how many there are. False: a fault was reported.
bool is_stored(const Report& report, const ObjectiveKind& kind, const StoredHessian& hessian, const char* hrows);

// Begins the call, and checks the bounds and the states of a warm start. False: a fault was reported.
bool begin(SolverCall<Xel_Optim_Options>& call, const DenseProgram& program, const Report& report);

// Reports how a run ended, unless it has found what was asked for.
void report_end(const ProgramOutcome& outcome, bool is_quadratic, Integer max_df, const Report& report);

// Solves the program and reports its outcome to fail, the record of the report. routine: the function that was called.
void solve_and_report(SolverCall<Xel_Optim_Options>& call, const DenseProgram& program, const char* routine,
                      double* objf, const Report& report, XelError* fail);

}  // namespace xel::optim
