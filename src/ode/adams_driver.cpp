/*
 * Carries one call's integration from the start of its range to xend by answering the engine's
 * questions itself. The driver counts t from 0 at the start of the range, and CallTime turns that
 * into the caller's x before f or g is called. run() provides memory, shows the first output
 * point, fills the engine's record once, then integrates from one stopping point to the next. The
 * record s_ carries the state between those stretches, so set_up() must come before the first
 * integrate_to().
 */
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
          time_(call),
          f_(f),
          g_(call.g),
          output_(call),
          rtol_(call.rtol()),
          atol_(call.atol())
    {
    }

    void run();

private:
    void set_up(double* work);
    AdamsEnding integrate_to(double xout);
    void report_end(AdamsEnding ending) const;

    const Report& report_;
    const OneCall& call_;
    const CallTime time_;
    System f_;
    StopFunction g_;
    OutputPoints output_;
    double rtol_, atol_;
    double t_ = 0.0;
    // adams_call() cuts this into five blocks of neqg numbers. With one stop function, five
    // numbers fill it exactly.
    double event_[5] = {};
    Integer event_state_ = 0;
    Xel_Adams_State s_{};
};

void AdamsDriver::run()
{
    double* work;
    // AdamsVectors lays out 5 vectors of neq numbers and then phi, which leaves 21 - 5 = 16
    // columns for phi.
    const WorkArrays memory(array(work, call_.neq, AdamsVectors::count));
    if (!memory) return report_.out_of_memory();
    if (call_.output && !output_.show(call_.y)) return output_.report_fault(report_);
    set_up(work);

    for (;;) {
        const double xout = output_.is_due(time_.length()) ? output_.next() : call_.xend;
        const AdamsEnding ending = integrate_to(xout);
        if (ending != AdamsEnding::at_tout && ending != AdamsEnding::within_step) return report_end(ending);
        const bool is_wanted = call_.output && output_.next() == xout;
        if (is_wanted && !output_.show(call_.y)) return output_.report_fault(report_);
        if (xout == call_.xend) return report_end(ending);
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
    s_.tcrit = time_.length();
    s_.max_step = 1000;
    s_.step_state.crit = TRUE;
    s_.root_info.roots_on = s_.root_info.g_altered = static_cast<bool>(g_);
}

AdamsEnding AdamsDriver::integrate_to(double xout)
{
    const AdamsCall call = adams_call(s_, t_, call_.y, time_.at(xout));
    AdamsEnding ending;
    // A negative ending leaves start_code at failed. Setting it back to going_on makes the next
    // advance() continue from the point reached, where it would otherwise reset the method and
    // begin again.
    do {
        double value = 0.0;
        AdamsQuestion question = advance(call, AdamsRequest::none, value, ending);
        while (question.request != AdamsRequest::none) {
            question.t = time_.x_at(question.t);
            // The codes below all_events are requests for f; those from it on concern the stop
            // function.
            if (question.request < AdamsRequest::all_events) evaluate(f_, question, call);
            else value = g_(call_.neq, question.t, call_.y);
            const bool is_first = question.request == AdamsRequest::all_events;
            // The engine reads the first event values from g_left and ignores value for this
            // request, so the answer has to be stored here.
            if (is_first) call.events.g_left[0] = value;
            question = advance(call, question.request, value, ending);
        }
        // The limit on the number of steps is for callers who may want to stop there: the driver goes on.
        s_.step_state.start_code = start_code::going_on;
    } while (ending == AdamsEnding::many_steps || ending == AdamsEnding::stiff);
    call_.x = time_.x_at(t_);
    return ending;
}

void AdamsDriver::report_end(AdamsEnding ending) const
{
    switch (ending) {
        case AdamsEnding::at_tout:
        case AdamsEnding::within_step:
            // With a stop function, reaching xend means that no event ended the integration, which
            // counts as an error.
            if (g_) return report_.error<XE_NO_SIGN_CHANGE>();
            return report_.success();
        case AdamsEnding::event:
        case AdamsEnding::event_at_tout:
        case AdamsEnding::event_within_step_at_tout:
            return report_.success();
        case AdamsEnding::accuracy:
            // t_ still at 0 means that not even the first step met the tolerance; otherwise the
            // message also tells how far the integration came.
            if (t_ == 0.0) return report_.error<XE_TOL_TOO_SMALL>(call_.tol);
            return report_.error<XE_TOL_PROGRESS>(call_.tol, call_.x);
        default:
            return report_.error<XE_INTERNAL_ERROR>();
    }
}

}  // namespace

void integrate_smooth(const Report& report, const OneCall& call, System f) { AdamsDriver(report, call, f).run(); }

}  // namespace xel::ode
