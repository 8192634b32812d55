// Cox's regression: the partial likelihood of proportional hazards, with Breslow's form for ties, and its maximum.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/internal/frame.h"

namespace xel::stats {

// The observations that take part, a stratum after the other, and in ascending order of time within each. periods tell
// times apart as far as failures do: 0 before the first one, k from the k-th on, counted over all strata.
struct SurvivalData {
    std::ptrdiff_t n;
    Integer parameters, strata, failure_times;
    const double* x;  // a row for each observation, about the means of its stratum
    const double* offset;
    const Integer *period, *stratum;  // strata count from 0
    const Boolean* failed;
};

struct HazardsFit {
    double deviance = 0.0;
    double* b;      // the estimates; on entry where to start
    double* score;  // derivatives of half the deviance
    double* cov;    // packed columns of the upper triangle
    Integer steps = 0;
    bool has_cov = false;
};

struct HazardsIteration {
    double tol;
    Integer most_steps, print_steps;
    Xel_OutFile* monitor;
};

// Maximises the partial likelihood. Returns XE_NOERROR, or how g12bac ended. risk receives exp(offset + x b) of each
// observation, work needs (parameters + 7) * parameters elements.
Integer fit_hazards(const SurvivalData& data, const HazardsIteration& iteration, HazardsFit& fit, double risk[],
                    double work[]);

// The survivor function at each failure time, a column for each stratum, for the risk that is given for it; and the
// hazards that the observations have accumulated.
void find_baseline(const SurvivalData& data, const double risk[], const double risk_of_stratum[],
                   const MatrixView<double>& survival, double accumulated[]);

}  // namespace xel::stats
