// d02qzc: the solution inside the last step of an Adams integration.
#include <algorithm>

#include "frame/report.hpp"
#include "ode/adams_interpolation.hpp"
#include "ode/adams_memory.hpp"

void d02qzc(Integer neqf, double twant, Integer nwant, double ywant[], double ypwant[], Xel_Adams_State* opt,
            XelError* fail)
{
    using namespace xel::ode;
    constexpr char setup_name[] = "xel_ode_ivp_adams_setup(d02qwc)";
    constexpr char integrator_name[] = "xel_ode_ivp_adams_roots(d02qfc)";
    const xel::Report report("d02qzc", fail);
    const Xel_Adams_State& s = *opt;
    if (!is_set_up(s) || s.integ_status == -11111) return report.error<XE_NO_INTEGRATE>(integrator_name);
    if (neqf != s.neqf) return report.error<XE_NEQF>(setup_name, neqf, setup_name, s.neqf);
    if (nwant > neqf) return report.error<XE_NWANT_GT>(setup_name, nwant, neqf);
    if (!report.at_least("nwant", nwant, 1)) return;
    // A step that was given up leaves nothing to interpolate in.
    const double start = s.step_state.xold;
    if (s.nsucc == 0 || start == s.tcurr) return report.error<XE_NO_STEPS>(integrator_name);

    // What callers compute for the start misses it by a rounding error.
    if (twant == s.tcurr - s.hlast) twant = start;
    const auto [low, high] = std::minmax(start, s.tcurr);
    if (!(low <= twant && twant <= high)) report.warning<XW_EXTRAPOLATION>("twant", twant);
    interpolate(step_end(s.tcurr, s.y_curr, s.y_prev, s.phi, neqf, s.step_state), twant, nwant, ywant, ypwant);
    report.success();
}
