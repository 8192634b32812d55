// d02pyc: what a Runge-Kutta integration has taken so far.
#include "ode/rk_record.hpp"

void d02pyc(Integer* evals, Integer* cost, double* fail_frac, Integer* steps, double* h_next, Xel_RK_State* rkstate)
{
    const xel::ode::RkStatistics now(*rkstate);
    *evals = now.evaluations;
    *cost = now.cost;
    *fail_frac = now.failed;
    *steps = now.steps;
    *h_next = now.next_step;
}
