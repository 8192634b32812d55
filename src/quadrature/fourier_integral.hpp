// Fourier integrals over [a, infinity).
#pragma once

#include "frame/report.hpp"
#include "quadrature/trigonometric.hpp"

namespace xel::quadrature {

// What became of each interval; the arrays are the caller's.
struct FourierIntervals {
    double *integral, *error;
    Integer* ending;  // an Ending
    Integer limit;
    Integer subinterval_limit;  // for each of them
    Integer count = 0;
    Integer most_subintervals = 0;
};

// How the sum of the intervals ended.
enum class SeriesEnding : Integer {
    success = 0,
    failed_intervals = 7,
    too_few_intervals = 8,
    extrapolation_stalls = 9
};

struct SeriesOutcome {
    double integral, error;
    SeriesEnding ending;
};

// omega is not 0. Each interval that fails is reported at once. arrays serves each interval in turn.
SeriesOutcome integrate_series(const Report& report, Integrand& f, double a, double omega, Trig trig, double epsabs,
                               MomentTable& moments, const SubintervalArrays& arrays, FourierIntervals& intervals);

struct FourierCall {
    Report report;
    double a, omega;
    Xel_TrigWeight wt_func;
    Integer maxintervals, maxsubint_per_int;
    double epsabs;
    double *result, *abserr;
    Xel_Quad_Fourier_Progress* qp;  // the caller's record, or NULL
};
void integrate_fourier(const FourierCall& call, Integrand f);

}  // namespace xel::quadrature
