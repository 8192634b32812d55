#include "ode/adams_driver.hpp"

#include "frame/workspace.hpp"
#include "ode/adams_engine.hpp"

namespace xel::ode {
namespace {

class AdamsDriver {
public:
    AdamsDriver(const Report& report, const OneCall& call, System f)
        : report_(report),
          call_(call),
          f_(f),
          g_(call.g),
          output_(call),
          x0_(call.x),
          rtol_(call.rtol()),
          atol_(call.atol())
    {
    }

    void run();

private:
    void set_up(double* work);
    AdamsEnding integrate_to(double tout);
    void report_end(AdamsEnding ending) const;

    const Report& report_;
    const OneCall& call_;
    System f_;
    StopFunction g_;
    OutputPoints output_;
    const double x0_;
    double rtol_, atol_;
    double event_[5] = {};
    Integer event_state_ = 0;
    Xel_Adams_State s_{};
};

void AdamsDriver::run()
{
    double* work;
    const WorkArrays memory(array(work, call_.neq, AdamsVectors::count));
    if (!memory) return report_.out_of_memory();
    if (call_.output && !output_.show(call_.y)) return output_.report_fault(report_);
    set_up(work);

    for (;;) {
        const double tout = output_.lies_ahead(call_.xend) ? output_.next() : call_.xend;
        const AdamsEnding ending = integrate_to(tout);
        if (ending != AdamsEnding::at_tout && ending != AdamsEnding::within_step) return report_end(ending);
        const bool is_wanted = call_.output && output_.next() == tout;
        if (is_wanted && !output_.show(call_.y)) return output_.report_fault(report_);
        if (tout == call_.xend) return report_end(ending);
    }
}

void AdamsDriver::set_up(double* work)
{
    s_.neqf = call_.neq;
    s_.neqg = g_ ? 1 : 0;
    s_.work = work;
    s_.rtol = &rtol_;
    s_.atol = &atol_;
    s_.ev_reals5 = event_;
    s_.ev_ints = &event_state_;
    s_.tcrit = call_.xend;
    s_.max_step = 1000;
    s_.step_state.crit = TRUE;
    s_.root_info.roots_on = s_.root_info.g_altered = static_cast<bool>(g_);
}

AdamsEnding AdamsDriver::integrate_to(double tout)
{
    const AdamsCall call = adams_call(s_, call_.x, call_.y, tout);
    AdamsEnding ending;
    do {
        double value = 0.0;
        AdamsQuestion question = advance(call, AdamsRequest::none, value, ending);
        while (question.request != AdamsRequest::none) {
            if (question.request < AdamsRequest::all_events) evaluate(f_, question, call);
            else value = g_(call_.neq, question.t, call_.y);
            const bool is_first = question.request == AdamsRequest::all_events;
            if (is_first) call.events.g_left[0] = value;
            question = advance(call, question.request, value, ending);
        }
        // The limit on the number of steps is for callers who may want to stop there: the driver goes on.
        s_.step_state.start_code = start_code::going_on;
    } while (ending == AdamsEnding::many_steps || ending == AdamsEnding::stiff);
    return ending;
}

void AdamsDriver::report_end(AdamsEnding ending) const
{
    switch (ending) {
        case AdamsEnding::at_tout:
        case AdamsEnding::within_step:
            if (g_) return report_.error<XE_NO_SIGN_CHANGE>();
            return report_.success();
        case AdamsEnding::event:
        case AdamsEnding::event_at_tout:
        case AdamsEnding::event_within_step_at_tout:
            return report_.success();
        case AdamsEnding::accuracy:
            if (call_.x == x0_) return report_.error<XE_TOL_TOO_SMALL>(call_.tol);
            return report_.error<XE_TOL_PROGRESS>(call_.tol, call_.x);
        default:
            return report_.error<XE_INTERNAL_ERROR>();
    }
}

}  // namespace

void integrate_smooth(const Report& report, const OneCall& call, System f) { AdamsDriver(report, call, f).run(); }

}  // namespace xel::ode
