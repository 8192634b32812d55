// d02qwc: sets up an Adams integration, or changes its settings.
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "ode/adams_memory.hpp"

namespace xel::ode {
namespace {

// Prepares the record for a new integration. False after a fault, which is reported.
bool start_anew(const Report& report, Integer neqf, Boolean vectol, Integer neqg, Boolean close_roots,
                Xel_Adams_State& s)
{
    // In an unknown record the pointers may hold anything, so they are cleared without being
    // followed.
    if (!is_known(s)) forget_arrays(s);
    s.marker1 = -11111;
    s.marker2 = -23456;
    s.state = Xel_NewStart;
    s.integ_status = -11111;
    s.nsucc = s.nfail = 0;
    // Zero means not begun; change_settings looks at it to keep a new start from being replaced by
    // a continuation.
    s.step_state.init = 0;
    s.free_fn = d02qyc;
    if (!report.at_least("neqf", neqf, 1)) return false;

    s.neqf = neqf;
    s.vectol = vectol != 0;
    s.alter_g = s.close_roots = FALSE;
    s.neqg = 0;
    forget_arrays(s);
    // work_length takes its sizes from the record, so neqf and vectol have to be stored before.
    s.work = allocate<double>(work_length(s));
    bool fresh;
    // Without events the workspace alone is enough, and no event arrays are asked for.
    if (s.work != nullptr && (neqg < 1 || provide_event_arrays(s, neqg, close_roots != 0, fresh))) return true;
    release_arrays(s);
    report.out_of_memory();
    return false;
}

bool change_events(const Report& report, Integer neqg, bool altered, Boolean close_roots, Xel_Adams_State& s)
{
    // Events are switched off by the count alone; the arrays are not released here.
    if (neqg < 1) {
        s.neqg = 0;
        return true;
    }
    // A different number of events is accepted if the caller also says that the functions have
    // changed.
    if (!altered && neqg != s.neqg) return report.refuse<XE_NEQG_CHANGED>(s.neqg, neqg);
    // The integrator clears alter_g when it has read the functions again.
    s.alter_g = s.alter_g || altered;
    bool fresh = false;
    if (provide_event_arrays(s, neqg, close_roots != 0, fresh)) {
        // Fresh arrays count as a change of the functions, even if the caller reported none.
        s.alter_g = s.alter_g || fresh;
        return true;
    }
    // Just the event arrays are given up; the workspace with the history of the integration stays.
    release(s.ev_reals5);
    release(s.ev_reals9);
    release(s.ev_ints);
    release(s.ev_ints3);
    report.out_of_memory();
    return false;
}

bool change_settings(const Report& report, Xel_ODE_State state, Integer neqf, Boolean vectol, Integer neqg,
                     bool altered, Boolean close_roots, Xel_Adams_State& s)
{
    if (!is_set_up(s)) return report.refuse<XE_STATE>();
    if (!report.one_of("state", state, {Xel_ReStart, Xel_Continue})) return false;
    // An integration that has not begun yet still has to begin.
    if (s.step_state.init != 0) s.state = state;
    const char* const name = state == Xel_ReStart ? "Xel_ReStart" : "Xel_Continue";
    if (neqf != s.neqf) return report.refuse<XE_NEQF_CHANGED>(name, s.neqf, neqf);
    // Flags are compared as true or false, so 1 and 2 count as equal.
    if ((vectol != 0) != (s.vectol != 0))
        return report.refuse<XE_VECTOL_CHANGED>(name, s.vectol ? "TRUE" : "FALSE", vectol ? "TRUE" : "FALSE");
    return change_events(report, neqg, altered, close_roots, s);
}

// Checks both arrays in full before copying, so a refusal leaves the stored tolerances as they
// were.
bool set_tolerances(const Report& report, const double atol[], const double rtol[], Xel_Adams_State& s)
{
    const std::ptrdiff_t count = tolerances(s);
    for (std::ptrdiff_t i = 0; i < count; ++i)
        if (!report.at_least(Text("a_tol[%1ld]", i), atol[i], 0.0, "0.0")) return false;
    for (std::ptrdiff_t i = 0; i < count; ++i)
        if (!report.at_least(Text("rtol[%1ld]", i), rtol[i], 0.0, "0.0")) return false;
    const double least = 4.0 * precision;
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        // A purely relative tolerance must be at least 4 * precision. With atol = 0, rtol = 0 is
        // refused; with atol = 1e-6, rtol = 0 passes.
        if (atol[i] != 0.0 || rtol[i] >= least) continue;
        const Text name("rtol[%1ld]", i);
        return report.refuse<XE_REAL_LT_COND>(Text("a_tol[%1ld] = 0.0", i), name, "4*eps", name, rtol[i], "4*eps",
                                              least);
    }
    // The tolerances lie behind the AdamsVectors::count vectors of length neqf, first rtol and
    // then atol, with count elements each.
    s.rtol = s.work + std::ptrdiff_t{AdamsVectors::count} * s.neqf;
    s.atol = s.rtol + count;
    std::copy_n(rtol, count, s.rtol);
    std::copy_n(atol, count, s.atol);
    return true;
}

}  // namespace
}  // namespace xel::ode

void d02qwc(Xel_ODE_State* state, Integer neqf, Boolean vectol, const double atol[], const double rtol[],
            Boolean single_step, Boolean crit, double tcrit, double hmax, Integer max_step, Integer neqg,
            Boolean* alter_g, Boolean close_roots, Xel_Adams_State* opt, XelError* fail)
{
    using namespace xel::ode;
    const xel::Report report("d02qwc", fail);
    Xel_Adams_State& s = *opt;
    const bool anew = *state == Xel_NewStart;
    // alter_g is read just for a change of settings with at least one event.
    const bool done = anew ? start_anew(report, neqf, vectol, neqg, close_roots, s)
                           : change_settings(report, *state, neqf, vectol, neqg, neqg >= 1 && *alter_g, close_roots, s);
    // Holds until the last test has passed, so d02qfc refuses a record whose setup stopped
    // halfway.
    s.setup_status = 2;
    if (!done) return;
    if (crit > 1) return report.error<XE_BOOL_NOT_SET>("crit");
    if (crit && std::isnan(tcrit)) return report.error<XE_BAD_PARAM>("tcrit");
    s.crit = crit;
    // Without crit the old tcrit stays in the record, but it is not used while the flag is off.
    if (crit) s.tcrit = tcrit;
    s.single_step = single_step != 0;
    // The sign of hmax has no meaning, so -0.1 and 0.1 set the same limit.
    s.hmax = std::fabs(hmax);
    // A max_step below 1 asks for the default of 1000.
    s.max_step = max_step < 1 ? 1000 : max_step;
    if (!set_tolerances(report, atol, rtol, s)) return;

    // From here on d02qfc accepts the record. The caller's state moves to Xel_Continue, while
    // s.state still tells the integrator how to start.
    s.setup_status = 1;
    *state = Xel_Continue;
    // alter_g is written under the same condition on neqg as it is read.
    if (neqg >= 1) *alter_g = FALSE;
    report.success();
}
