/*
 * Runs the d02 differential equation routines on two small systems: f, whose solution from (1, 0)
 * is (cos t, -sin t), and y'' = y for some of the boundary value problems. Routines that work on a
 * record from earlier calls are wrapped in functions that do the setup, the steps leading up to
 * the routine and the release in one go; the sweep runs these through call, with the routine's
 * name. Errors travel through the one fail pointer: a later stage runs only while its code is
 * XE_NOERROR, but the release happens either way.
 */
#include "xel/d02.h"

#include <cmath>

#include "sweep/sweep.hpp"

namespace {

void f(Integer, double, const double y[], double yp[], Xel_Comm*)
{
    yp[0] = xel::sweep::answer(y[1]);
    yp[1] = xel::sweep::answer(-y[0]);
}
void jacobian(Integer, double, const double[], double pw[], Xel_Comm*)
{
    // The derivatives of f, row by row: pw[1] is that of yp[0] by y[1], and pw[2] that of yp[1] by
    // y[0].
    pw[0] = pw[3] = xel::sweep::answer(0.0);
    pw[1] = 1.0;
    pw[2] = -1.0;
}
// Changes sign at t = 0.7, which lies inside the range from 0 to 1 that by_adams is given.
double event(Integer, double t, const double[], const double[], Integer, Xel_Comm*)
{
    return xel::sweep::answer(t - 0.7);
}
double stop(Integer, double t, const double[], Xel_Comm*) { return xel::sweep::answer(t - 0.7); }
// Moves the output point on from where it stands, so 0.25 is followed by 0.5.
void next_point(Integer, double* xsol, const double[], Xel_Comm*) { *xsol = xel::sweep::answer(*xsol + 0.25); }

void release(Xel_RK_State& state) { d02ppc(&state); }
void release(Xel_Adams_State& state) { d02qyc(&state); }

// The functions of a suite work on a record that others have prepared: each line goes the way up to its function.
class RungeKutta {
public:
    // The setup fills state and reports to fail. The object keeps that pointer for its later
    // calls, so fail has to outlive it.
    RungeKutta(Integer neq, double tstart, const double yinit[], double tend, double tol, const double thres[],
               Xel_RK_Method method, Xel_RK_Task task, double hinit, XelError* fail)
        : neq_(neq), tend_(tend), fail_(fail)
    {
        d02pvc(neq, tstart, yinit, tend, tol, thres, method, task, Xel_ErrorAssess_on, hinit, &state, fail);
    }
    // Runs after a failed setup too; state starts out zeroed for that case.
    ~RungeKutta() { d02ppc(&state); }
    // Looks at the caller's error, so it also notices failures of routines called directly with
    // state, as long as they got the same fail.
    bool is_well() const { return fail_->code == XE_NOERROR; }
    // The results go to the object's own arrays of two, so neq can't be larger than 2 here. Its
    // users set the suite up with Xel_RK_onestep, while go_to_end goes with Xel_RK_range.
    void step() { d02pdc(neq_, f, &t, y, yp, &state, nullptr, fail_); }
    void go_to_end() { d02pcc(neq_, f, tend_, &t, y, yp, largest, &state, nullptr, fail_); }

    Xel_RK_State state{};
    double t, y[2], yp[2], largest[2];

private:
    Integer neq_;
    double tend_;
    XelError* fail_;
};

void by_range(Integer neq, double tstart, const double yinit[], double tend, double tol, const double thres[],
              Xel_RK_Method method, double hinit, double twant, double* tgot, double yout[], double ypout[],
              double yabsmax[], XelError* fail)
{
    // The results go straight to the caller's arrays, not to those of the suite. The sweep asks
    // for twant = 0.7 with tend = 1.0.
    RungeKutta suite(neq, tstart, yinit, tend, tol, thres, method, Xel_RK_range, hinit, fail);
    if (suite.is_well()) d02pcc(neq, f, twant, tgot, yout, ypout, yabsmax, &suite.state, nullptr, fail);
}
void by_steps(Integer neq, double tstart, const double yinit[], double tend, double tol, const double thres[],
              Xel_RK_Method method, double hinit, double* tnow, double yout[], double ypout[], XelError* fail)
{
    RungeKutta suite(neq, tstart, yinit, tend, tol, thres, method, Xel_RK_onestep, hinit, fail);
    if (suite.is_well()) d02pdc(neq, f, tnow, yout, ypout, &suite.state, nullptr, fail);
}

const double start[] = {1.0, 0.0}, ones[] = {1.0, 1.0};

void move_end(double tend_new, double* tnow, double yout[], XelError* fail)
{
    RungeKutta suite(2, 0.0, start, 0.1, 1e-6, ones, Xel_RK_7_8, Xel_RK_onestep, 0.0, fail);
    while (suite.is_well() && suite.t != 0.1) suite.step();
    // Here t is exactly 0.1, the old end, unless something failed. The new end gives the next step
    // somewhere to go: the sweep passes 0.2.
    if (suite.is_well()) d02pwc(tend_new, &suite.state, fail);
    if (suite.is_well()) suite.step();
    *tnow = suite.t;
    std::copy_n(suite.y, 2, yout);
}
void look_inside(double twant, Xel_SolDeriv reqest, Integer nwant, double yint[], double ypint[], Xel_RK_Method method,
                 XelError* fail)
{
    RungeKutta suite(2, 0.0, start, 1.0, 1e-6, ones, method, Xel_RK_onestep, 0.0, fail);
    // d02pxc works on what a step has left in state, so one step has to come first.
    if (suite.is_well()) suite.step();
    if (suite.is_well()) d02pxc(2, twant, reqest, nwant, yint, ypint, f, &suite.state, nullptr, fail);
}
void assess(Integer neq, double rms_err[], double* max_err, double* t_max_err, XelError* fail)
{
    // The run is for two equations whatever neq is; only d02pzc gets neq.
    RungeKutta suite(2, 0.0, start, 1.0, 1e-6, ones, Xel_RK_4_5, Xel_RK_range, 0.0, fail);
    if (suite.is_well()) suite.go_to_end();
    if (suite.is_well()) d02pzc(neq, rms_err, max_err, t_max_err, &suite.state, fail);
}

void by_adams(Integer neqf, const double atol[], const double rtol[], Boolean single_step, Boolean crit, double tcrit,
              double hmax, Integer max_step, Integer neqg, Boolean close_roots, double* t, double y[], double tout,
              double yp[], XelError* fail)
{
    Xel_Adams_State opt{};
    // d02qwc takes state and altered by address, so both need variables of their own.
    Xel_ODE_State state = Xel_NewStart;
    Boolean altered = FALSE;
    d02qwc(&state, neqf, TRUE, atol, rtol, single_step, crit, tcrit, hmax, max_step, neqg, &altered, close_roots, &opt,
           fail);
    if (fail->code == XE_NOERROR) d02qfc(neqf, f, t, y, tout, event, nullptr, &opt, fail);
    // Has to come before d02qyc, which releases what opt holds. It copies two values whatever neqf
    // is.
    if (fail->code == XE_NOERROR) std::copy_n(opt.ypout, 2, yp);
    d02qyc(&opt);
}
void look_inside_adams(double twant, Integer nwant, double ywant[], double ypwant[], XelError* fail)
{
    Xel_Adams_State opt{};
    Xel_ODE_State state = Xel_NewStart;
    Boolean altered = FALSE;
    double t = 0.0, y[] = {1.0, 0.0};
    // ones serves as both tolerances, which makes this a loose run. With neqg = 0 there is no
    // event function to pass below.
    d02qwc(&state, 2, TRUE, ones, ones, FALSE, FALSE, 0.0, 0.0, 0, 0, &altered, FALSE, &opt, fail);
    if (fail->code == XE_NOERROR) d02qfc(2, f, &t, y, 1.0, nullptr, nullptr, &opt, fail);
    if (fail->code == XE_NOERROR) d02qzc(2, twant, nwant, ywant, ypwant, &opt, fail);
    d02qyc(&opt);
}

// y'' = y
void f_of_eps(Integer, double, double, const double y[], double yp[], Xel_Comm*)
{
    yp[0] = xel::sweep::answer(y[1]);
    yp[1] = xel::sweep::answer(y[0]);
}
void end_values(Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*)
{
    // Both residuals vanish when the first component is 1 on the left and 0 on the right. From 0
    // to 1 the solution is then sinh(1 - x) / sinh(1).
    bc[0] = xel::sweep::answer(ya[0] - 1.0);
    bc[1] = xel::sweep::answer(yb[0]);
}
// Writes only the two entries off the diagonal of the 2 by 2 matrix. For y'' = y the other two
// have to be zero already.
void coefficients(Integer, double, double values[], Xel_Comm*) { values[1] = values[2] = xel::sweep::answer(1.0); }

}  // namespace

SWEEP("d02")
{
    const Values y = list(1, 0);
    const double tol = 1e-7;
    for (const Integer control : {Xel_Relative, Xel_Mixed}) {
        CALL(d02cjc, extent(2), f, 0.0, y, 1.0, tol, control, nullptr, nullptr, nullptr);
        CALL(d02ejc, extent(2), f, nullptr, 0.0, y, 1.0, tol, control, nullptr, nullptr, nullptr);
    }
    // The same problem with callbacks: next_point moves the output on, and stop has its zero at
    // 0.7, before the end at 1.
    CALL(d02cjc, extent(2), f, 0.0, y, 1.0, tol, Xel_Mixed, next_point, stop, nullptr);
    CALL(d02ejc, extent(2), f, jacobian, 0.0, y, 1.0, tol, Xel_Mixed, next_point, stop, nullptr);

    CALL(d02pvc, extent(2), 0.0, y, 1.0, tol, list(1, 1), Xel_RK_4_5, Xel_RK_range, Xel_ErrorAssess_on, 0.0,
         record(Xel_RK_State{}, [](Xel_RK_State& state) { release(state); }));
    for (const Integer method : {Xel_RK_2_3, Xel_RK_4_5, Xel_RK_7_8}) {
        call("d02pcc", by_range, extent(2), 0.0, y, 1.0, 1e-6, list(1, 1), method, 0.1, 0.7, out(), out(2), out(2),
             out(2));
        call("d02pdc", by_steps, extent(2), 0.0, y, 1.0, 1e-6, list(1, 1), method, 0.1, work(), work(2), work(2));
    }
    call("d02pwc", move_end, 0.2, out(), out(2));
    call("d02pxc", look_inside, 0.05, Xel_SolDer, 2, out(2), out(2), Xel_RK_4_5);
    call("d02pzc", assess, extent(2), out(2), out(), out());
    // This call and the next get a zeroed record that no setup has filled.
    CALL(d02pyc, out(), out(), out(), out(), out(), record(Xel_RK_State{}));
    CALL(d02ppc, record(Xel_RK_State{}));

    CALL(d02qwc, Integer{Xel_NewStart}, extent(2), TRUE, list(tol, tol), list(tol, tol), FALSE, FALSE, 0.0, 0.0, 0, 3,
         FALSE, TRUE, record(Xel_Adams_State{}, [](Xel_Adams_State& state) { release(state); }));
    call("d02qfc", by_adams, extent(2), list(tol, tol), list(tol, tol), FALSE, TRUE, 2.0, 0.0, 0, 1, TRUE, 0.0, y, 1.0,
         out(2));
    call("d02qzc", look_inside_adams, 0.9, 2, out(2), out(2));
    CALL(d02qyc, record(Xel_Adams_State{}));

    // Space for 60 mesh points. The solution has two values at each of them, hence the 2 * room.
    const Integer room = 60;
    CALL(d02gac, extent(2), f, 0.0, 1.0, list(1, 0, 0, 0), std::vector<Integer>{0, 0, 1, 1}, extent(room), 0,
         work(room), work(2 * room), 1e-4, nullptr);
    CALL(d02gbc, extent(2), coefficients, nullptr, 0.0, 1.0, list(1, 0, 0, 0), list(0, 0, 1, 0), list(1, 0),
         extent(room), 0, work(room), work(2 * room), 1e-4, nullptr);
    Values ends{std::vector<Complex>(room)};
    // Index 9 is the last of the 10 entries announced to d02rac below. The rest stay zero, so the
    // first and last of the ten are 0 and 1.
    ends.elements[9].re = 1.0;
    CALL(d02rac, extent(2), 0.0, f_of_eps, 1, 0, end_values, Integer{Xel_DefInitMesh}, extent(room), 10, ends,
         work(2 * room), 1e-4, work(2), nullptr, nullptr, nullptr, nullptr, nullptr);
}
