// Probabilities of boxes under a multivariate normal distribution of up to ten dimensions.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/internal/g01.h"

namespace xel::stats {

inline constexpr Integer most_variables = 10;

// How a computation ended, in the numbers that the worker reports.
enum class MvnOutcome : Integer { found = 0, not_definite = 3, inaccurate = 4, rounding_errors = 5, no_memory = 6 };

struct MvnProblem {
    Xel_TailProbability tail;      // Xel_LowerTail: P(X <= b), Xel_UpperTail: P(X >= a), else P(a <= X <= b)
    Integer n;                     // from 1 on
    const double *a, *b, *mu;      // the limits and the means
    MatrixView<const double> sig;  // its lower triangle is read
    double tolerance;              // relative, for n > 1
    Integer budget;                // of the integration, for n > 2
};

struct MvnResult {
    double probability;
    MvnOutcome outcome = MvnOutcome::found;
    double error = 0.0;  // estimate, where it is inaccurate
};

// block returns the standardised problem, of which the integrands work.
MvnResult multivariate_normal(const MvnProblem& problem, Xel_MvnBlock& block);

// For n > 2 the integrand over the first n - 2 standardised variables x: their density, times the probability that the
// last two fall into their intervals then.
double density_and_rest(Integer dimensions, const double x[], const Xel_MvnBlock& block);

}  // namespace xel::stats
