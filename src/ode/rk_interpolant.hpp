// The solution inside the last step of a Runge-Kutta integration.
#pragma once

#include "ode/rk_record.hpp"

namespace xel::ode {

// The interpolant of one step. With s = (t - end of the step) / h it is y + s (h yp + P_2 s + ... + P_d s^(d - 1)),
// where y and yp are those at the end. Each P is a vector of as many components as are wanted.
class RkInterpolant {
public:
    RkInterpolant(const Xel_RK_Progress& progress, const Xel_RK_Pair& pair, const double y[], const double yp[],
                  Integer nwant, double* coefficients)
        : t_(progress.t), h_(progress.hold), degree_(pair.interp_degree), y_(y), yp_(yp), n_(nwant), p_(coefficients)
    {
    }

    // Makes it the cubic through both ends of the step.
    void match_ends(const double y_old[], const double yp_old[]);
    // Makes it the combination of all stages; slopes holds those of all eleven, the interpolant's own three included.
    void combine(const Xel_RK_Pair& pair, const double* const slopes[11]);

    void solution(double t, double y[]) const;
    void derivative(double t, double yp[]) const;

private:
    double* power(Integer m) const { return p_ + (m - 2) * n_; }

    double t_, h_;
    Integer degree_;
    const double *y_, *yp_;  // at the end of the step
    std::ptrdiff_t n_;       // components that are wanted
    double* p_;              // the vectors P_2, P_3, ...
};

// The vectors from which the interpolant of a step is made.
struct RkStep {
    const double *y, *yp, *y_old, *yp_old;
    double* stages;
};

// Forms the interpolant's coefficients. The 4(5) pair needs three more stages, once for each new step; tenth keeps the
// slopes of one of them, and argument is work space.
void form_interpolant(System& f, Integer neq, Xel_RK_Progress& progress, const Xel_RK_Pair& pair, const RkStep& at,
                      bool new_step, double tenth[], double argument[], RkInterpolant& interpolant);

// The first nwant components of the solution and of its derivative at t, where the last step is best. Either place may
// be NULL. Records the call. Returns XE_NOERROR, XE_ALLOC_FAIL, or XE_INTERNAL_ERROR where f isn't finite inside the
// step.
Integer interpolate(System f, Xel_RK_State& s, double t, Integer nwant, double y[], double yp[]);

}  // namespace xel::ode
