// The units in which a program is solved.
#pragma once

#include <span>

#include "optim/sparse_nlp/program_copy.hpp"
#include "optim/sparse_qp/monitor.hpp"

namespace xel::optim::sparse {

struct ScalingRules {
    bool all;  // or only what is linear
    double tolerance;
    double feasibility;  // of the scaled variables
};

// scale: of the variables, then of the rows, as find_scales has them. Elements that stand for derivatives must be
// known. gradient: of the nonlinear part of the objective; empty: not known yet. False: there is no memory.
bool choose_scales(const ProgramCopy& copy, const GivenNonlinearProgram& program, const ScalingRules& rules,
                   std::span<const double> gradient, double scale[], SimplexMonitor& monitor);

struct StartingPoint {
    const double* x;            // in the caller's units
    bool has_estimated_slopes;  // by differences
    bool scales_all;            // though the caller doesn't ask for it
};

// Brings what is nonlinear near 1, by its size at the start: variables that begin far from 0, or so near to it that
// this must be their size; then rows and the objective that are small, and rows that are huge. New units are powers of
// 2, which change no digits. The copy is in those that scale says; the objective's, in which its row then is, too,
// stands behind the rows'. False: there is no memory.
bool bring_near(ProgramCopy& copy, const GivenNonlinearProgram& program, const FunctionValues& at,
                const StartingPoint& start, double scale[]);

}  // namespace xel::optim::sparse
