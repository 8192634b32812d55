// d02pvc: sets up a Runge-Kutta integration.
#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "ode/rk_call.hpp"
#include "ode/rk_pairs.hpp"

namespace xel::ode {
namespace {

bool has_valid_arguments(const Report& report, const Xel_RK_Machine& machine, Integer neq, double tstart, double tend,
                         double tol, const double thres[], Xel_RK_Method method, Xel_RK_Task task,
                         Xel_ErrorAssess errass)
{
    if (!report.one_of("task", task, {Xel_RK_range, Xel_RK_onestep}) || !report.at_least("neq", neq, 1) ||
        !report.one_of("errass", errass, {Xel_ErrorAssess_off, Xel_ErrorAssess_on}) ||
        !report.one_of("method", method, {Xel_RK_2_3, Xel_RK_4_5, Xel_RK_7_8}))
        return false;
    // Equal ends are refused here. An end that is not a number passes this test and is caught in
    // d02pvc, where the range turns out not to be finite.
    if (!(tstart != tend)) return report.refuse<XE_2_REAL_ARG_EQ>("tstart", tstart, "tend", tend, "tstart", "tend");
    // Written as a condition to be met, so that a tol that is not a number fails it.
    if (!(machine.round_off <= tol && tol <= 0.01))
        return report.refuse<XE_REAL_RANGE_CONS>("tol", tol, "10*machine precision", machine.round_off, "tol",
                                                 "10*machine precision  <= tol <= 0.01");
    for (Integer i = 0; i < neq; ++i) {
        // The bound is above zero, so zero and negative thresholds are refused too.
        if (thres[i] >= machine.tiny) continue;
        return report.refuse<XE_REAL_ARRAY_INPUT>("thres", i, thres[i], "thres", i, ">= ", machine.tiny);
    }
    return true;
}

// Lays out the vectors of the workspace. Returns its length, or -1 where indices don't reach so far.
std::ptrdiff_t lay_out(Xel_RK_State& s, const StageStorage& stages)
{
    // Indices count from 1, and a vector begins at work + index - 1. With neq = 3 the first
    // vectors get 1, 4 and 7, the stages get 22, and four columns of stages bring next to 34, a
    // length of 33.
    std::ptrdiff_t next = 1;
    bool fits = true;
    const auto place = [&](Integer& index, std::ptrdiff_t vectors = 1) {
        // Tests the index before it is narrowed. One that is too large clears fits for good, and
        // the cast value goes unused because the result is -1.
        fits = fits && next <= INT32_MAX;
        index = static_cast<Integer>(next);
        next += vectors * s.problem.neq;
    };
    place(s.i_thres);
    place(s.i_errest);
    place(s.i_wt);
    place(s.i_yold);
    place(s.i_scratch);
    place(s.i_y);
    place(s.i_yp);
    place(s.i_stages, stages.columns);

    Xel_RK_Assessment& second = s.assessment;
    // Without assessment these indices stay at 1, a valid index that takes no room.
    second.i_zstages = second.i_zy = second.i_zyp = second.i_zerrest = second.i_zerr = second.i_zynew = 1;
    if (second.errass_on) {
        // The second integration shares the stages of the first, unless they must outlive the
        // step; then it gets its own columns.
        second.i_zstages = s.i_stages;
        if (stages.outlives_step) place(second.i_zstages, stages.columns);
        place(second.i_zy);
        place(second.i_zyp);
        place(second.i_zerrest);
        place(second.i_zerr);
        place(second.i_zynew);
    }
    return fits ? next - 1 : -1;
}

// Begins a problem: sets all of the record but the pointers to memory and the machine constants, which stay.
void start_problem(Xel_RK_State& s, Integer neq, double tstart, double tend, double tol, double hinit, Xel_RK_Task task,
                   Xel_ErrorAssess errass)
{
    s.range_task = task == Xel_RK_range;
    const double range = std::fabs(tend - tstart), shortest = smallest_step(s, tstart, tend);
    const double wished = std::fabs(hinit);
    // A wish outside the span from the smallest step to the whole range counts as none. Over a
    // range of 10, hinit = -0.5 gives 0.5, while hinit = 20 gives 0.
    const double first = wished >= shortest && wished <= range ? wished : 0.0;
    s.problem = {tstart, tend, tend > tstart ? 1.0 : -1.0, first, tol, neq};
    s.progress = {};
    s.progress.t = s.progress.told = tstart;
    // Without a usable wish, the provisional step is a fraction of the range, but not below the
    // smallest step.
    s.progress.h = first != 0.0 ? first : std::max(range / s.constants.ratio_cube, shortest);
    s.progress.first = TRUE;
    s.assessment = {};
    s.assessment.t_max_err = tstart;
    s.assessment.errass_on = errass == Xel_ErrorAssess_on;
}

}  // namespace
}  // namespace xel::ode

void d02pvc(Integer neq, double tstart, const double yinit[], double tend, double tol, const double thres[],
            Xel_RK_Method method, Xel_RK_Task task, Xel_ErrorAssess errass, double hinit, Xel_RK_State* rkstate,
            XelError* fail)
{
    using namespace xel::ode;
    Xel_RK_State& s = *rkstate;
    s = {};
    s.init1 = -11111;
    s.init2 = -23456;
    s.interp_nwant = -1;
    forget_calls(s);
    call_of(s, RkFunction::setup) = call::severe_error;  // until all is done
    s.machine = machine_constants();

    const xel::Report report("d02pvc", fail);
    if (!has_valid_arguments(report, s.machine, neq, tstart, tend, tol, thres, method, task, errass)) return;

    // Pairs are numbered from 1, which stands for Xel_RK_2_3. The choice comes before
    // start_problem, which reads s.constants.
    const StageStorage stages = choose_pair(method - Xel_RK_2_3 + 1, s.machine, s.pair, s.constants);
    start_problem(s, neq, tstart, tend, tol, hinit, task, errass);
    s.work = xel::allocate<double>(lay_out(s, stages));
    if (s.work == nullptr) return report.out_of_memory();
    const double range = std::fabs(tend - tstart), shortest = smallest_step(s, tstart, tend);
    // An infinite range fails here too, although both ends passed the earlier tests.
    if (!(range >= shortest && std::isfinite(range)))
        return report.error<XE_2_REAL_ARG_TOO_CLOSE>("tend", tend, "tstart", tstart, "tend", "tstart", ">=", shortest);

    // The vectors can be located once lay_out has set the indices and the memory is there.
    const RkVectors at(s);
    std::copy_n(thres, neq, at.thres);
    std::copy_n(yinit, neq, at.y);
    // The test is needed: without assessment i_zerr is 1, the place of the thresholds, and the
    // fill would wipe them out.
    if (s.assessment.errass_on) std::fill_n(s.work + s.assessment.i_zerr - 1, neq, 0.0);
    call_of(s, RkFunction::setup) = call::succeeded;
    report.success();
}
