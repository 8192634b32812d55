// The drivers of the adaptive integrators as functions of their own: the same cores, on the caller's arrays.
#include <algorithm>
#include <cstdio>

#include "frame/messages.hpp"
#include "quadrature/algebraic.hpp"
#include "quadrature/finite_range.hpp"
#include "quadrature/fourier_integral.hpp"
#include "quadrature/infinite_range.hpp"
#include "quadrature/principal_value.hpp"
#include "quadrature/trigonometric.hpp"
#include "xel/internal/d01.h"

using namespace xel::quadrature;

namespace {

// Runs the adaptive integrators on arrays that the caller owns. An entry point binds its range and
// special arguments into a closure; drive builds a subinterval list over the arrays, calls the
// closure with it and writes the outcome through Results. The two Fourier entry points take
// drive_series instead, which works on FourierIntervals. Entry points come in pairs: one takes a
// plain function, the other a function with an Xel_Comm.
struct Results {
    double *result, *abserr;
    // neval is set to the evaluations of one run, while fun_count is added to, so the caller must
    // give it a starting value: from 100, a run of 63 evaluations leaves 163.
    Integer *neval, *status, *fun_count;
    // Needs room for 512 characters where drive is used, and is null for drive_series, which
    // writes no message.
    char* message;
};

// integrate(f, tolerance, subintervals) gives the outcome. count receives the number of subintervals.
template <class Integrate>
void drive(Integrand f, const SubintervalArrays& arrays, Integer limit, Tolerance tolerance, Integer* count,
           const Results& to, Integrate integrate)
{
    Subintervals list(arrays, limit);
    // f and list go in by reference, so their counts are right only once this call has returned;
    // that is why they are read below and not before.
    const Outcome outcome = integrate(f, tolerance, list);
    *count = list.count();
    *to.result = outcome.integral;
    *to.abserr = outcome.error;
    *to.neval = f.evaluations();
    *to.fun_count += f.evaluations();
    *to.status = static_cast<Integer>(outcome.ending);
    // Named so that it lasts until the messages below are formatted; an unnamed temporary would be
    // gone at the end of its own statement.
    const xel::PlainNumbers numbers;
    // With a mirror point, the subinterval is reported together with its reflection about zero,
    // whose ends change places: 2 to 3 goes with -3 to -2.
    const double begin = outcome.bad_begin, end = outcome.bad_end;
    // The message is written for these two endings only and otherwise keeps its old content, so
    // status has to be looked at first. Longer text is cut to 511 characters and a terminating
    // zero.
    if (outcome.ending == Ending::bad_point)
        std::snprintf(to.message, 512, xel::messages[XE_QUAD_BAD_SUBDIV], begin, end);
    else if (outcome.ending == Ending::bad_point_or_mirror)
        std::snprintf(to.message, 512, xel::messages[XE_QUAD_BAD_SUBDIV_INTS], begin, end, -end, -begin);
}

// The series counterpart of drive. The largest number of subintervals goes to level[0], while the
// number of intervals stays in the intervals record, from which the entry points copy it.
void drive_series(const xel::Report& report, Integrand f, double a, double omega, Trig trig, double epsabs,
                  MomentTable moments, const SubintervalArrays& arrays, FourierIntervals& intervals, const Results& to)
{
    // intervals is passed on as the caller's own object, so most_subintervals must be read after
    // this call.
    const SeriesOutcome outcome = integrate_series(report, f, a, omega, trig, epsabs, moments, arrays, intervals);
    *arrays.level = intervals.most_subintervals;
    *to.result = outcome.integral;
    *to.abserr = outcome.error;
    *to.neval = f.evaluations();
    *to.fun_count += f.evaluations();
    *to.status = static_cast<Integer>(outcome.ending);
}

// What each driver integrates.
auto singular(double a, double b)
{
    // The ends are copied into the closure, which is called after this function has returned. The
    // integrand comes by reference, so its evaluations are counted in drive's own f.
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) {
        return integrate_singular(f, a, b, tolerance, list);
    };
}

// A key outside 1 to 6 is not refused but moved to the nearer end: 0 becomes 1 and 9 becomes 6.
auto smooth(double a, double b, Integer key)
{
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) {
        return integrate_smooth(f, a, b, std::clamp<Integer>(key, 1, 6), tolerance, list);
    };
}

// npts2 is two more than the number of break points handed on: with npts2 = 5, the integrator is
// told of three.
auto piecewise(double a, double b, Integer npts2, const double points[], double pts[])
{
    // points and pts are captured as pointers, so both arrays must stay alive until drive returns.
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) {
        return integrate_between(f, a, b, points, npts2 - 2, pts, tolerance, list);
    };
}

auto infinite(double bound, Integer inf)
{
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) {
        return integrate_infinite(f, Range{inf}, bound, tolerance, list);
    };
}

// rows_used is written when the closure runs, not when it is made, and receives the row count that
// moments reports after the integration.
auto trigonometric(double a, double b, double omega, Integer trig, MomentTable moments, Integer* rows_used)
{
    // mutable lets the integration change the captured moments, a copy of the table record;
    // without it the captures would be const.
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) mutable {
        const Outcome outcome = integrate_trigonometric(f, a, b, omega, Trig{trig}, moments, tolerance, list);
        *rows_used = moments.used();
        return outcome;
    };
}

// The capture copies the weight itself, not the reference, so the closure does not depend on the
// caller's object.
auto algebraic(const AlgebraicWeight& weight)
{
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) {
        return integrate_algebraic(f, weight, tolerance, list);
    };
}

auto principal_value(double a, double b, double c)
{
    return [=](Integrand& f, Tolerance tolerance, Subintervals& list) {
        return integrate_principal_value(f, a, b, c, tolerance, list);
    };
}

}  // namespace

// order serves as the count argument too: drive stores the number of subintervals in order[0]
// after the integration is done with the array.
void d01ajv(Xel_Integrand f, double a, double b, double epsabs, double epsrel, double beg[], double end[], double err[],
            double res[], Integer limit, Integer order[], double* result, double* abserr, Integer* neval,
            Integer* status, Integer* fun_count, char message[])
{
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel}, order,
          {result, abserr, neval, status, fun_count, message}, singular(a, b));
}

void d01sjv(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, double beg[], double end[],
            double err[], double res[], Integer limit, Integer order[], double* result, double* abserr, Integer* neval,
            Integer* status, Integer* fun_count, char message[], Xel_Comm* comm)
{
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          order, {result, abserr, neval, status, fun_count, message}, singular(a, b));
}

void d01akv(Xel_Integrand f, double a, double b, Integer key, double epsabs, double epsrel, double beg[], double end[],
            double err[], double res[], Integer limit, Integer order[], double* result, double* abserr, Integer* neval,
            Integer* num_subint, Integer* status, Integer* fun_count, char message[])
{
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          num_subint, {result, abserr, neval, status, fun_count, message}, smooth(a, b, key));
    // Set after drive, so that order[0] ends up with the count here as it does in d01ajv.
    order[0] = *num_subint;
}

void d01skv(Xel_IntegrandWithComm f, double a, double b, Integer key, double epsabs, double epsrel, double beg[],
            double end[], double err[], double res[], Integer limit, Integer order[], double* result, double* abserr,
            Integer* neval, Integer* num_subint, Integer* status, Integer* fun_count, char message[], Xel_Comm* comm)
{
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          num_subint, {result, abserr, neval, status, fun_count, message}, smooth(a, b, key));
    order[0] = *num_subint;
}

// level takes the place of order as the count argument: level[0] ends as the number of
// subintervals, and order is left as the integration made it.
void d01alv(Xel_Integrand f, double a, double b, Integer npts2, const double points[], double pts[], double epsabs,
            double epsrel, double beg[], double end[], double err[], double res[], Integer limit, Integer order[],
            Integer level[], Integer /*raised*/[], double* result, double* abserr, Integer* neval, Integer* status,
            Integer* fun_count, char message[])
{
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order, .level = level}, limit,
          {epsabs, epsrel}, level, {result, abserr, neval, status, fun_count, message},
          piecewise(a, b, npts2, points, pts));
}

void d01slv(Xel_IntegrandWithComm f, double a, double b, Integer npts2, const double points[], double pts[],
            double epsabs, double epsrel, double beg[], double end[], double err[], double res[], Integer limit,
            Integer order[], Integer level[], Integer /*raised*/[], double* result, double* abserr, Integer* neval,
            Integer* status, Integer* fun_count, char message[], Xel_Comm* comm)
{
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order, .level = level}, limit,
          {epsabs, epsrel}, level, {result, abserr, neval, status, fun_count, message},
          piecewise(a, b, npts2, points, pts));
}

void d01amv(Xel_Integrand f, double bound, Integer inf, double epsabs, double epsrel, double beg[], double end[],
            double err[], double res[], Integer limit, Integer order[], double* result, double* abserr, Integer* neval,
            Integer* status, Integer* fun_count, char message[])
{
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel}, order,
          {result, abserr, neval, status, fun_count, message}, infinite(bound, inf));
}

void d01smv(Xel_IntegrandWithComm f, double bound, Integer inf, double epsabs, double epsrel, double beg[],
            double end[], double err[], double res[], Integer limit, Integer order[], double* result, double* abserr,
            Integer* neval, Integer* status, Integer* fun_count, char message[], Xel_Comm* comm)
{
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          order, {result, abserr, neval, status, fun_count, message}, infinite(bound, inf));
}

void d01anv(Xel_Integrand f, double a, double b, double epsabs, double epsrel, double beg[], double end[], double err[],
            double res[], double moments[], Integer max_rows, Integer limit, Integer order[], Integer level[],
            double* result, double* abserr, double omega, Integer trig, Integer call_no, Integer* rows_used,
            Integer* neval, Integer* status, Integer* fun_count, char message[])
{
    // A first call, with call_no 1, starts with no rows in the moment table and does not read
    // *rows_used. A later call takes over what the earlier one left: with *rows_used = 3 the table
    // starts with three rows, so moments and *rows_used must be kept between the calls.
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order, .level = level}, limit,
          {epsabs, epsrel}, level, {result, abserr, neval, status, fun_count, message},
          trigonometric(a, b, omega, trig, {moments, max_rows, call_no == 1 ? 0 : *rows_used}, rows_used));
}

void d01snv(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, double beg[], double end[],
            double err[], double res[], double moments[], Integer max_rows, Integer limit, Integer order[],
            Integer level[], double* result, double* abserr, double omega, Integer trig, Integer call_no,
            Integer* rows_used, Integer* neval, Integer* status, Integer* fun_count, char message[], Xel_Comm* comm)
{
    // The old *rows_used is read while these arguments are built, before the closure overwrites
    // it.
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order, .level = level}, limit,
          {epsabs, epsrel}, level, {result, abserr, neval, status, fun_count, message},
          trigonometric(a, b, omega, trig, {moments, max_rows, call_no == 1 ? 0 : *rows_used}, rows_used));
}

void d01apv(Xel_Integrand f, double a, double b, double alfa, double beta, double epsabs, double epsrel, double beg[],
            double end[], double err[], double res[], Integer limit, Integer order[], Integer kind, double* result,
            double* abserr, Integer* neval, Integer* status, Integer* fun_count, char message[])
{
    // The ends of the range go into the weight, so the integrator gets no separate a and b.
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel}, order,
          {result, abserr, neval, status, fun_count, message}, algebraic({a, b, alfa, beta, kind}));
}

void d01spv(Xel_IntegrandWithComm f, double a, double b, double alfa, double beta, double epsabs, double epsrel,
            double beg[], double end[], double err[], double res[], Integer limit, Integer order[], Integer kind,
            double* result, double* abserr, Integer* neval, Integer* status, Integer* fun_count, char message[],
            Xel_Comm* comm)
{
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          order, {result, abserr, neval, status, fun_count, message}, algebraic({a, b, alfa, beta, kind}));
}

void d01aqv(Xel_Integrand f, double a, double b, double c, double epsabs, double epsrel, double beg[], double end[],
            double err[], double res[], Integer limit, Integer order[], double* result, double* abserr, Integer* neval,
            Integer* num_subint, Integer* status, Integer* fun_count, char message[])
{
    drive(f, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          num_subint, {result, abserr, neval, status, fun_count, message}, principal_value(a, b, c));
    // Repeats the count in order[0], over whatever the run left there.
    order[0] = *num_subint;
}

void d01sqv(Xel_IntegrandWithComm f, double a, double b, double c, double epsabs, double epsrel, double beg[],
            double end[], double err[], double res[], Integer limit, Integer order[], double* result, double* abserr,
            Integer* neval, Integer* num_subint, Integer* status, Integer* fun_count, char message[], Xel_Comm* comm)
{
    drive({f, comm}, {.begin = beg, .end = end, .error = err, .integral = res, .order = order}, limit, {epsabs, epsrel},
          num_subint, {result, abserr, neval, status, fun_count, message}, principal_value(a, b, c));
    order[0] = *num_subint;
}

// This pair takes fail as well: the series run gets a report, while status still receives the
// ending.
void d01asv(Xel_Integrand f, double a, double epsabs, double beg[], double end[], double err[], double res[],
            double moments[], Integer max_rows, double interval_error[], double interval_result[],
            Integer interval_flag[], Integer max_intervals, Integer limit, Integer order[], Integer level[],
            double* result, double* abserr, double omega, Integer trig, Integer* intervals, Integer* neval,
            Integer* status, Integer* fun_count, char /*message*/[], XelError* fail)
{
    // The results come before the errors here, the reverse of the parameter list; both are double
    // arrays, so the compiler would not notice a swap.
    FourierIntervals progress{interval_result, interval_error, interval_flag, max_intervals, limit};
    // The report names d01asc, not this function. The moment table is given no row count, unlike
    // in d01anv, so no rows of an earlier call are announced to it.
    drive_series({"d01asc", fail}, f, a, omega, Trig{trig}, epsabs, {moments, max_rows},
                 {.begin = beg, .end = end, .error = err, .integral = res, .order = order, .level = level}, progress,
                 {result, abserr, neval, status, fun_count, nullptr});
    *intervals = progress.count;
}

void d01ssv(Xel_IntegrandWithComm f, double a, double epsabs, double beg[], double end[], double err[], double res[],
            double moments[], Integer max_rows, double interval_error[], double interval_result[],
            Integer interval_flag[], Integer max_intervals, Integer limit, Integer order[], Integer level[],
            double* result, double* abserr, double omega, Integer trig, Integer* intervals, Integer* neval,
            Integer* status, Integer* fun_count, char /*message*/[], XelError* fail, Xel_Comm* comm)
{
    // Has to be a named object, as the number of intervals is read from it after the run.
    FourierIntervals progress{interval_result, interval_error, interval_flag, max_intervals, limit};
    drive_series({"d01ssc", fail}, {f, comm}, a, omega, Trig{trig}, epsabs, {moments, max_rows},
                 {.begin = beg, .end = end, .error = err, .integral = res, .order = order, .level = level}, progress,
                 {result, abserr, neval, status, fun_count, nullptr});
    *intervals = progress.count;
}
