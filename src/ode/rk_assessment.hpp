// The assessment of the true error of a Runge-Kutta integration: a second one with smaller steps and a smaller
// tolerance follows the first, and their difference counts as the error. It ends where that would be no estimate, in
// this order: its steps are too short for the machine precision; the error of one of them is beyond its share of the
// tolerance, or that of two is no longer small beside the tolerance; the two solutions have parted.
#pragma once

#include "ode/rk_record.hpp"

namespace xel::ode {

// The vectors of the second integration.
struct RkSecondary {
    explicit RkSecondary(const Xel_RK_State& s)
        : stages(s.work + s.assessment.i_zstages - 1),
          y(s.work + s.assessment.i_zy - 1),
          yp(s.work + s.assessment.i_zyp - 1),
          error(s.work + s.assessment.i_zerrest - 1),
          sums(s.work + s.assessment.i_zerr - 1),
          y_new(s.work + s.assessment.i_zynew - 1)
    {
    }
    RkSecondary(double* stages, double* y, double* yp, double* error, double* sums, double* y_new)
        : stages(stages), y(y), yp(yp), error(error), sums(sums), y_new(y_new)
    {
    }

    double *stages, *y, *yp, *error;  // yp: the derivative at y
    double* sums;                     // the squared errors of all steps
    double* y_new;
};

// Follows the last step to its end, where the main solution is y. False when the error can't be told.
bool assess_step(System& f, Xel_RK_State& s, const double y[], double tol, const double weights[],
                 const RkSecondary& second);

}  // namespace xel::ode
