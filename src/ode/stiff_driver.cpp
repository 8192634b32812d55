/*
 * Runs the engine of stiff_engine.cpp over one range and answers its requests: slopes, columns for
 * differences, matrices and the ends of steps. The engine works in a time that begins at 0, and
 * time_ converts this to the caller's x wherever f, the Jacobian or g is called. After each
 * successful step g is tested for a change of sign before output points are shown, so none beyond
 * the event appears. The outcome reaches the caller through the report, with x and y at the place
 * that was reached.
 */
#include "ode/stiff_driver.hpp"

#include "frame/workspace.hpp"
#include "ode/stiff_engine.hpp"
#include "roots/bracketing.hpp"

namespace xel::ode {
namespace {

constexpr Integer highest_order = 5;
// With fewer equations differences are cheap, and a new Jacobian for each matrix finds sooner what has changed.
constexpr Integer least_to_keep_jacobian = 30;

class StiffDriver {
public:
    StiffDriver(const Report& report, const OneCall& call, System f, Xel_ODE_Jacobian jac, Xel_Comm* comm)
        : report_(report), call_(call), time_(call), f_(f), jac_(jac), comm_(comm), g_(call.g), output_(call)
    {
    }

    void run();

private:
    // find_root returns found_root with x and y already set, so run leaves at once. bad_output and
    // failed go through the engine as a stop, and report_end tells them apart.
    enum class Look { go_on, found_root, bad_output, failed };

    void set_up(StiffSettings& settings, std::ptrdiff_t nwkjac) const;
    void form_matrix(const StiffCall& engine) const;
    Look look_at_step(const StiffCall& engine, const Xel_Stiff_State& state);
    Look show_up_to(double limit, const StepEnd& end, const StiffVectors& at);
    Look find_root(const StepEnd& end, const StiffVectors& at, double g_end);
    void report_end(StiffResult result, Look look) const;

    const Report& report_;
    const OneCall& call_;
    const CallTime time_;
    System f_;
    const Xel_ODE_Jacobian jac_;
    Xel_Comm* const comm_;
    StopFunction g_;
    OutputPoints output_;
    double t_before_ = 0.0, g_before_ = 0.0;  // where the last step began
};

void StiffDriver::run()
{
    const std::ptrdiff_t n = call_.neq;
    // Kept only for differences; otherwise the two arrays get no rows and the engine a null
    // pointer.
    const bool keeps_jacobian = jac_ == nullptr && n >= least_to_keep_jacobian;
    double *yprime, *vectors, *yhist, *pmat;
    KeptJacobian jacobian{};
    const WorkArrays memory(array(yprime, n), array(vectors, 4 * n), array(yhist, n, highest_order + 1),
                            array(pmat, n, n + 1), array(jacobian.columns, keeps_jacobian ? n : 0, n),
                            array(jacobian.first_residual, keeps_jacobian ? n : 0));
    if (!memory) return report_.out_of_memory();

    if (call_.output && !output_.show(call_.y)) return output_.report_fault(report_);
    if (g_) {
        g_before_ = g_(call_.neq, call_.x, call_.y);
        // The event is at the start, so x and y stay as they are. From here on g_before_ is never
        // zero, which look_at_step relies on.
        if (g_before_ == 0.0) return report_.success();
    }
    StiffSettings settings;
    set_up(settings, n * (n + 1));
    const StiffVectors at(vectors, n);

    Integer istat[22], iact = 0, ires = 0;
    const double rtol = call_.rtol(), atol = call_.atol();
    double reached = 0.0;
    // The engine writes t, iact, ires and the settings through this record, and reads the
    // tolerances by address, so these locals have to outlive the loop.
    const StiffCall engine{
        .neq = call_.neq,
        .neqmax = call_.neq,
        .t = reached,
        .tout = time_.length(),
        .y = call_.y,
        .yprime = yprime,
        .settings = settings,
        .vectors = at,
        .tolerances = {&rtol, &atol, 1},
        .istat = istat,
        .yhist = yhist,
        .ny2dim = highest_order + 1,
        .pmat = pmat,
        .nwkjac = n * (n + 1),
        .iact = iact,
        .ires = ires,
        .itask = 4,
        .by_rows = true,
        .jacobian = keeps_jacobian ? &jacobian : nullptr,
    };
    Xel_Stiff_State state{};
    StiffResult result = StiffResult::success;
    Look look = Look::go_on;
    StiffRequest request = advance(engine, state, StiffRequest::none, result);
    while (request != StiffRequest::none) {
        switch (request) {
            case StiffRequest::column:
                // The answer to a column goes to at.correction, while slopes go to at.residual;
                // the engine looks for each in its own array.
                f_(call_.neq, time_.x_at(settings.t_wanted), call_.y, at.correction);
                break;
            case StiffRequest::matrix:
                form_matrix(engine);
                break;
            case StiffRequest::step_end:
                // Another iact means that the step has failed. It then stays untouched, and the
                // engine makes its fresh start.
                if (iact == after_step::go_on) look = look_at_step(engine, state);
                if (look == Look::found_root) return report_.success();
                if (look != Look::go_on) iact = after_step::stop;
                break;
            default:
                f_(call_.neq, time_.x_at(settings.t_wanted), call_.y, at.residual);
        }
        request = advance(engine, state, request, result);
    }
    // Set before the report, as the message about lost progress quotes x.
    call_.x = time_.x_at(reached);
    report_end(result, look);
}

void StiffDriver::set_up(StiffSettings& settings, std::ptrdiff_t nwkjac) const
{
    // The range itself serves as the limit that steps mustn't pass, and with itask 4 the engine
    // fits its last steps to it.
    double default_constants[6] = {};
    Integer backward_differentiation = 2;
    set_method(settings,
               {call_.neq, highest_order + 1, highest_order, FALSE, default_constants, time_.length(), 0.0,
                std::fabs(time_.length()), 0.0, 0, 0, 'A'},
               backward_differentiation);
    set_matrix(settings, call_.neq, call_.neq, jac_ != nullptr ? 'A' : 'N', nwkjac);
}

void StiffDriver::form_matrix(const StiffCall& engine) const
{
    // The result is I - h l0 J, built in place over the Jacobian. The engine stores h and l0 with
    // each request, so both belong to this matrix. With h = 0.1, l0 = 1 and -50 on the diagonal of
    // J, the element becomes 5 + 1 = 6.
    const std::ptrdiff_t n = call_.neq;
    const StiffSettings& settings = engine.settings;
    double* const p = engine.pmat;
    jac_(call_.neq, time_.x_at(settings.t_wanted), call_.y, p, comm_);
    const double factor = -settings.h * settings.l0;
    for (std::ptrdiff_t k = 0; k < n * n; ++k) p[k] *= factor;
    // Element (i, i) is at i * n + i whether the matrix is stored by rows or by columns: 0, 4 and
    // 8 for n = 3.
    for (std::ptrdiff_t i = 0; i < n; ++i) p[i * (n + 1)] += 1.0;
}

StiffDriver::Look StiffDriver::look_at_step(const StiffCall& engine, const Xel_Stiff_State& state)
{
    const StepEnd end{engine.yhist, call_.neq, state.tcur, state.h, state.hu, state.order_last};
    const StiffVectors& at = engine.vectors;
    if (g_) {
        const double g_end = g_(call_.neq, time_.x_at(end.t), call_.y);
        // A g_end of zero or NaN counts as a change too, so g_before_ keeps a strict sign.
        const bool stays = g_before_ > 0.0 ? g_end > 0.0 : g_end < 0.0;
        if (!stays) return find_root(end, at, g_end);
        g_before_ = g_end;
    }
    // Only now, since find_root needs the beginning of this step.
    t_before_ = end.t;
    return show_up_to(end.t, end, at);
}

StiffDriver::Look StiffDriver::show_up_to(double limit, const StepEnd& end, const StiffVectors& at)
{
    while (output_.is_due(limit)) {
        // Interpolates into at.residual, so whatever was there is gone after each point that is
        // shown.
        interpolate(end, call_.neq, time_.at(output_.next()), 0, 2, at.correction, at.residual);
        if (!output_.show(at.residual)) return Look::bad_output;
    }
    return Look::go_on;
}

// Finds the event inside the step, in a variable that is 1 where the step began and 2 at its end.
StiffDriver::Look StiffDriver::find_root(const StepEnd& end, const StiffVectors& at, double g_end)
{
    // The search works on a number between 1 and 2, so its relative tolerance is a fraction of the
    // step, even where t is near zero. From t = 3.0 to 3.4, sigma = 1.25 is t = 3.1.
    const auto place = [&](double sigma) { return std::lerp(t_before_, end.t, sigma - 1.0); };
    const auto solution_at = [&](double t) { interpolate(end, call_.neq, t, 0, 2, at.correction, at.residual); };

    roots::BracketingSearch search{};
    // The search gets the values at both ends, g_before_ at sigma = 1 and g_end at 2, and g is
    // evaluated only in between.
    search.c = g_end;
    double sigma = 1.0, other = 2.0, g = g_before_;
    roots::Resume resume = roots::Resume::start_with_values;
    const roots::ZeroTolerance tolerance{5.0 * precision, roots::ZeroTolerance::relative};
    roots::Bracketing outcome = search.advance(resume, tolerance, sigma, other, g);
    while (resume != roots::Resume::ended) {
        solution_at(place(sigma));
        g = g_(call_.neq, time_.x_at(place(sigma)), at.residual);
        outcome = search.advance(resume, tolerance, sigma, other, g);
    }
    if (outcome != roots::Bracketing::found) return Look::failed;

    const double root = place(sigma);
    show_up_to(root, end, at);  // a fault there doesn't matter any more
    // Has to follow show_up_to, which uses the same array. The search may also have evaluated
    // another point last.
    solution_at(root);
    std::copy_n(at.residual, call_.neq, call_.y);
    call_.x = time_.x_at(root);
    return Look::found_root;
}

void StiffDriver::report_end(StiffResult result, Look look) const
{
    switch (result) {
        case StiffResult::success:
        case StiffResult::success_at_limit:
            // An event would have ended the run earlier, so with a g the end of the range means
            // that its sign never changed.
            if (g_) return report_.error<XE_NO_SIGN_CHANGE>();
            return report_.success();
        case StiffResult::accuracy:
        case StiffResult::failed_error_tests:
        case StiffResult::no_convergence:
            return report_.error<XE_TOL_PROGRESS>(call_.tol, call_.x);
        case StiffResult::accuracy_at_start:
            return report_.error<XE_TOL_TOO_SMALL>(call_.tol);
        case StiffResult::stopped:
            // A failed search for the event also arrives as stopped and falls through to the
            // internal error.
            if (look == Look::bad_output) return output_.report_fault(report_);
            [[fallthrough]];
        default:
            return report_.error<XE_INTERNAL_ERROR>();
    }
}

}  // namespace

void integrate_stiff(const Report& report, const OneCall& call, System f, Xel_ODE_Jacobian jac, Xel_Comm* comm)
{
    StiffDriver(report, call, f, jac, comm).run();
}

}  // namespace xel::ode
