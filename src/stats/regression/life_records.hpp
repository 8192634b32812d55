// Times of failures and of censored observations with their covariates, and the whole of a proportional hazards
// regression.
#pragma once

#include "stats/regression/proportional_hazards.hpp"

namespace xel::stats {

struct LifeRecords {
    Integer n, m, strata;        // observations, covariates, strata (0: all in one)
    MatrixView<const double> z;  // the covariates
    const Integer* selected;
    Integer parameters;
    const double* t;  // the times
    const Integer* censored;
    const double* offset;
    const Integer* stratum;

    bool takes_part(Integer i) const { return strata == 0 || stratum[i] > 0; }
    Integer stratum_of(Integer i) const { return strata == 0 ? 0 : stratum[i] - 1; }
};

struct HazardsResults {
    double *deviance, *b, *errors, *score, *cov, *residuals;
    Integer* failure_times;
    double* times;
    MatrixView<double> survival;
    Integer* steps = nullptr;  // how many were taken, for those who ask
};

// For records with a failure, and with more observations than parameters. b is where to start. Returns how it ended, in
// the codes of g12bac; XE_G12BA_NDMAX where there are more than room failure times.
Integer fit_life_records(const LifeRecords& lives, const HazardsIteration& iteration, Integer room,
                         const HazardsResults& results);

}  // namespace xel::stats
