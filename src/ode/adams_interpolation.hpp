// The solution inside the last step of an Adams integration (H. A. Watts, A smoother interpolant for DE/STEP, INTRP and
// DEABM, 1984).
#pragma once

#include "ode/adams_record.hpp"

namespace xel::ode {

// The last step: where it began and ended, and the coefficients that the method left.
struct AdamsStepEnd {
    double t, t_before;
    const double *y, *y_before;
    const double* phi;  // the modified divided differences
    std::ptrdiff_t n;   // the length of its columns
    Integer k_last;     // the order of the step
    Integer v_count;
    const Integer* v_pending;
    Integer gi_count;
    const double *g_interp, *alpha, *gcoef, *w;  // coefficients, as in Xel_Adams_Step
};

inline AdamsStepEnd step_end(double t, const double y[], const double y_before[], const double phi[], std::ptrdiff_t n,
                             const Xel_Adams_Step& c)
{
    return {t,         c.xold,      y,          y_before,   phi,     n,       c.k_last,
            c.v_count, c.v_pending, c.gi_count, c.g_interp, c.alpha, c.gcoef, c.w};
}

// The first nwant components of the solution and of its derivative at t.
void interpolate(const AdamsStepEnd& end, double t, Integer nwant, double y[], double yp[]);

}  // namespace xel::ode
