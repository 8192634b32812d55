// The Adams engine and its pieces as functions of their own.
#include <cstddef>
#include <cstring>

#include "ode/adams_engine.hpp"
#include "ode/adams_step.hpp"
#include "xel/internal/d02.h"

// ---- Steps ----

void d02qfx(Integer* irevcm, double* tx, Integer* kg, double gval, Integer neqf, double* t, double y[], double tout,
            const double rtol[], const double atol[], Integer* iflag, double ypout[], double yp[], double yy[],
            double wt[], double p[], double phi[], double g_left[], double g_right[], double hist_t[], double hist_g[],
            double g_last[], double t_left[], double cand_left[], double cand_right[], double t_last_root[],
            double root_gap[], double tcrit, double* hnext, double* tolfac, double* tcurr, double hmax,
            Integer max_step, Integer* nsucc, Integer* nfail, Integer hist_next[], Integer g_state[], Integer cand_fn[],
            Integer hist_state[], Integer* root_index, Integer* root_kind, Integer neqg, Integer* zero_wt_index,
            Xel_Adams_State* opt, Xel_Adams_Step* step_state, Xel_Adams_Events* root_info)
{
    using namespace xel::ode;
    // Two solution arrays take part: yy becomes at.y, next to the weights and phi, while the
    // caller's own y enters the call further down as .y. Exchanging the two would compile, as both
    // are plain pointers to double.
    AdamsVectors at;
    at.n = neqf;
    at.yp_out = ypout;
    at.yp = yp;
    at.y = yy;
    at.weights = wt;
    at.predicted = p;
    at.phi = phi;
    // After advance() only irevcm, tx, kg and iflag are written below. Whatever else the engine
    // has to tell, such as a new t, hnext or root_index, can reach the caller only through what
    // this bundle refers to. The const protects the bundle, not the arrays behind its pointers.
    const AdamsCall call{.t = *t,
                         .y = y,
                         .tout = tout,
                         .rtol = rtol,
                         .atol = atol,
                         .tcrit = tcrit,
                         .hmax = hmax,
                         .max_step = max_step,
                         .at = at,
                         .events = {.count = neqg,
                                    .g_left = g_left,
                                    .t_left = t_left,
                                    .g_right = g_right,
                                    .g_last = g_last,
                                    .t_last_root = t_last_root,
                                    .g_state = g_state,
                                    .root_gap = root_gap,
                                    .hist_t = hist_t,
                                    .hist_g = hist_g,
                                    .cand_left = cand_left,
                                    .cand_right = cand_right,
                                    .hist_next = hist_next,
                                    .cand_fn = cand_fn,
                                    .hist_state = hist_state},
                         .hnext = *hnext,
                         .tolfac = *tolfac,
                         .tcurr = *tcurr,
                         .nsucc = *nsucc,
                         .nfail = *nfail,
                         .root_index = *root_index,
                         .root_kind = *root_kind,
                         .zero_wt_index = *zero_wt_index,
                         .record = *opt,
                         .method = *step_state,
                         .info = *root_info};
    // Begins with the caller's iflag, because advance() takes the ending as input as well as
    // output; what it leaves there goes back to iflag.
    AdamsEnding ending{*iflag};
    // One call is one move in a dialogue: irevcm names the request that the caller has just
    // answered, gval carries an event function's value, and the question that comes back says what
    // to evaluate next, at which t and for which k. The caller must hand irevcm back as it got it.
    const AdamsQuestion question = advance(call, AdamsRequest{*irevcm}, gval, ending);
    *irevcm = static_cast<Integer>(question.request);
    *tx = question.t;
    *kg = question.k;
    *iflag = static_cast<Integer>(ending);
}

// Makes one move of a single Adams step for a caller who keeps the method's state in separate
// arrays. They are gathered into a local Xel_Adams_Step, the step begins or goes on, and the state
// is spread out again, so between two calls the caller must leave these arrays alone. The unnamed
// double is ignored.
void d02qfq(Integer* irevcm, double* tx, Integer neqf, double y[], double* x, double* h, double* eps, double wt[],
            Boolean* start, double* hold, Integer* k, Integer* k_last, Boolean* crash, double phi[], double p[],
            double yp[], double psi[12], double alpha[12], double beta[12], double sigma[13], double v[12],
            double w[12], double gcoef[13], Boolean* start_phase, Integer* n_same, Boolean* plain_sum,
            Integer* n_attempts, double two_eps, double, double* xold, Integer* k_coef, Integer* v_count,
            Integer v_pending[10], Integer* gi_count, double g_interp[11], Integer* nsucc, Integer* nfail,
            Xel_Adams_State* state)
{
    using namespace xel::ode;
    // Zeroed first, so that a member which the exchange below doesn't name has a definite value,
    // the same at each call.
    Xel_Adams_Step method{};
    // Goes in only: two_eps is passed by value, so there is nothing to copy it back to, and it
    // stays out of the exchange.
    method.two_eps = two_eps;
    // Copies all that the method keeps, one way or the other.
    const auto exchange = [&](auto copy) {
        // One list serves both directions, so what is restored and what is saved can't drift
        // apart. A member left out would fall back to zero at each call, as method is local. The
        // lengths must match the declared ones by hand: an array parameter such as psi[12] is only
        // a pointer, and the compiler doesn't check it.
        copy(psi, method.psi, 12);
        copy(alpha, method.alpha, 12);
        copy(beta, method.beta, 12);
        copy(sigma, method.sigma, 13);
        copy(v, method.v, 12);
        copy(w, method.w, 12);
        copy(gcoef, method.gcoef, 13);
        copy(g_interp, method.g_interp, 11);
        copy(v_pending, method.v_pending, 10);
        // Scalars go through the same copy as arrays of length 1, which is why the address of the
        // member is taken here.
        copy(start, &method.start, 1);
        copy(hold, &method.hold, 1);
        copy(k, &method.k, 1);
        copy(k_last, &method.k_last, 1);
        copy(start_phase, &method.start_phase, 1);
        copy(n_same, &method.n_same, 1);
        copy(plain_sum, &method.plain_sum, 1);
        copy(n_attempts, &method.n_attempts, 1);
        copy(xold, &method.xold, 1);
        copy(k_coef, &method.k_coef, 1);
        copy(v_count, &method.v_count, 1);
        copy(gi_count, &method.gi_count, 1);
    };
    // Caller to record. This has to come before the step is begun or continued, which would
    // otherwise work on zeros.
    exchange([](auto* callers, auto* ours, Integer n) { std::copy_n(callers, n, ours); });
    AdamsVectors at;
    at.n = neqf;
    at.yp = yp;
    at.y = y;
    at.weights = wt;
    at.predicted = p;
    at.phi = phi;
    // These six are not in the exchange, so a new x, h or eps, the two counts and the crash flag
    // can get back to the caller only through this bundle.
    const AdamsScalars now{*x, *h, *eps, *nsucc, *nfail, *crash};
    // The step object lives for one call. What it must remember beyond method is in the caller's
    // state, in step_saved and start_state, so the same state has to come with each call of a
    // step.
    AdamsStep step(at, now, method, state->step_saved, state->start_state);
    // The numbers 3 to 8 are requests that a step makes, so with one of them the caller is
    // bringing an answer. Anything else begins a new step: 5 leads to go_on(), 0 to begin().
    const bool answers = *irevcm >= 3 && *irevcm <= 8;
    *irevcm = static_cast<Integer>(answers ? step.go_on(AdamsRequest{*irevcm}, *tx) : step.begin(*tx));
    // Record to caller, after each move and not just at the end of the step: a step that waits for
    // an answer would otherwise lose its half-done work with the local record.
    exchange([](auto* callers, auto* ours, Integer n) { std::copy_n(ours, n, callers); });
}

void d02qfp(Integer* irevcm, Integer neq, double* tx, double b, const double y[], const double yprime[],
            const double etol[], Integer morder, double small, double big, double spy[], double pv[], double yp[],
            double sf[], double* h, Xel_Adams_State* state)
{
    using namespace xel::ode;
    // Finds a first step size by the same kind of dialogue. The object is built anew at each call,
    // so its progress has to live in state->start_state and in the work arrays spy, pv, yp and sf,
    // which the caller must not touch until the dialogue ends.
    AdamsStart start(
        neq, {.y = y, .yp = yprime, .weights = etol, .spread = spy, .perturbed = pv, .slopes = yp, .slopes_ahead = sf},
        morder, small, big, state->start_state);
    // Only 3 to 5 count as answers here, against 3 to 8 in d02qfq. The end of the range, b, is
    // used by begin() alone, and h is handed to go_on() alone, so the call that begins leaves h as
    // it was.
    const bool answers = *irevcm >= 3 && *irevcm <= 5;
    *irevcm = static_cast<Integer>(answers ? start.go_on(AdamsRequest{*irevcm}, *tx, *h) : start.begin(*tx, b));
}

double d02qfn(const double v[], Integer n)
{
    return xel::ode::largest_of(n, [=](std::ptrdiff_t i) { return v[i]; });
}

// ---- Inside a step ----

void d02qfr(double x, const double y[], double xout, double yout[], double ypout[], Integer nwant, Integer neqf,
            Integer k_last, const double phi[], Integer v_count, const Integer v_pending[], Integer gi_count,
            const double g_interp[], const double alpha[], const double g_prev[], const double w_prev[], double t_prev,
            const double y_start[])
{
    // The coefficients come singly here, whereas d02qfs and d02qzz let step_end() draw them from
    // the step's record. n is the full number of equations, neqf, even if nwant asks for fewer
    // components.
    xel::ode::interpolate({.t = x,
                           .t_before = t_prev,
                           .y = y,
                           .y_before = y_start,
                           .phi = phi,
                           .n = neqf,
                           .k_last = k_last,
                           .v_count = v_count,
                           .v_pending = v_pending,
                           .gi_count = gi_count,
                           .g_interp = g_interp,
                           .alpha = alpha,
                           .gcoef = g_prev,
                           .w = w_prev},
                          xout, nwant, yout, ypout);
}

// Here n is both the size of the system and the number of components wanted, so the whole solution
// is interpolated at xout.
void d02qfs(double xout, double yout[], double ypout[], Integer n, double x, const double y[], const double y_start[],
            const double phi[], const Xel_Adams_Step* step_state)
{
    xel::ode::interpolate(xel::ode::step_end(x, y, y_start, phi, n, *step_state), xout, n, yout, ypout);
}

// Like d02qfs, but for some of the components: with neqf = 5 and nwant = 2, step_end() still gets
// 5, and interpolate() fills 2 places of ywant and ypwant.
void d02qzz(double twant, double ywant[], double ypwant[], Integer nwant, Integer neqf, double x, const double y[],
            const double y_start[], const double phi[], const Xel_Adams_Step* step_state)
{
    xel::ode::interpolate(xel::ode::step_end(x, y, y_start, phi, neqf, *step_state), twant, nwant, ywant, ypwant);
}

// ---- Events ----

void d02qft(double* b, double* fb, double* c, double* fc, double re, double ae, Integer* iflag, Xel_Adams_Zero* zs)
{
    using namespace xel::ode;
    // A negative iflag says that the caller returns with the function value it was asked for; zero
    // or more begins a new search. What the search knows between calls is kept in zs.
    const EventZero before = *iflag < 0 ? EventZero::wanted : EventZero::start;
    *iflag = static_cast<Integer>(advance({.b = *b, .fb = *fb, .c = *c, .fc = *fc}, {re, ae}, before, *zs));
}

void d02qfw(Integer neqg, Integer* root_index, Integer* root_kind, double t_left[], double g_left[],
            double t_last_root[], double root_gap[], double g_last[], Integer hist_state[], Integer g_state[], double t,
            Xel_Adams_Events* info)
{
    // The braces make the members not set below null, among them g_right and the hist and cand
    // arrays, so start_events() must do without them.
    xel::ode::EventArrays events{};
    events.count = neqg;
    events.g_left = g_left;
    events.t_left = t_left;
    events.g_last = g_last;
    events.t_last_root = t_last_root;
    events.g_state = g_state;
    events.root_gap = root_gap;
    events.hist_state = hist_state;
    // Found without its namespace through the type of events.
    start_events(events, t, *root_index, *root_kind, *info);
}

// Runs a loop over the event functions from outside: the first call asks for function 1, and each
// later one takes gval for function k and asks for the next. With neqg = 2 there are three calls:
// ask for 1, check 1 and ask for 2, check 2 and report with irevcm = 0. The first call doesn't
// look at neqg, so there must be at least one function.
void d02qfu(Integer* irevcm, Integer* k, double gval, Integer neqg, Integer* root_index, Integer* root_kind,
            double g_left[], double t_last_root[], double root_gap[], double g_last[], Integer g_state[], double t,
            Xel_Adams_State* opt, Xel_Adams_Events* info)
{
    constexpr Integer event_at_end = static_cast<Integer>(xel::ode::AdamsRequest::event_at_end);
    // Any other irevcm means a new round. It returns before gval is looked at, since nothing has
    // been evaluated yet.
    if (*irevcm != event_at_end) {
        *irevcm = event_at_end;
        *k = 1;
        return;
    }
    // count stays 0, because the loop over the functions is in this dialogue and not in
    // check_event_at_end().
    xel::ode::EventArrays events{};
    events.g_left = g_left;
    events.g_last = g_last;
    events.t_last_root = t_last_root;
    events.g_state = g_state;
    events.root_gap = root_gap;
    // k counts from 1 for the caller and from 0 in the arrays, hence the - 1. The selection is in
    // opt, so it lasts from one function to the next until the report reads it.
    check_event_at_end(events, *k - 1, gval, t, opt->root_scan.selected, *info);
    // While functions remain, irevcm still holds event_at_end, so the caller goes on with the new
    // k.
    if (++*k <= neqg) return;
    *irevcm = 0;
    // Comes only after the last function has been checked, since an earlier report could miss an
    // event of a later function.
    xel::ode::report_event_at_end(t, opt->root_scan.selected, *root_index, *root_kind, *info);
}

void d02qfv(Integer* irevcm, double* tg, Integer* kg, double gval, Integer neqf, double* t, double y[], double yp[],
            double tout, double x, const double yy[], const double p[], const double phi[],
            Xel_Adams_Interpolant interp, Integer neqg, double g_left[], double g_right[], double g_last[],
            double hist_t[], double hist_g[], double t_left[], double cand_left[], double cand_right[],
            double t_last_root[], double root_gap[], Integer cand_fn[], Integer hist_next[], Integer g_state[],
            Integer hist_state[], Integer* root_index, Integer* root_kind, Integer* zf_flag, Xel_Adams_State* opt,
            const Xel_Adams_Step* interp_data, Xel_Adams_Events* info)
{
    using namespace xel::ode;
    const EventArrays events{.count = neqg,
                             .g_left = g_left,
                             .t_left = t_left,
                             .g_right = g_right,
                             .g_last = g_last,
                             .t_last_root = t_last_root,
                             .g_state = g_state,
                             .root_gap = root_gap,
                             .hist_t = hist_t,
                             .hist_g = hist_g,
                             .cand_left = cand_left,
                             .cand_right = cand_right,
                             .hist_next = hist_next,
                             .cand_fn = cand_fn,
                             .hist_state = hist_state};
    // y_before is read from p, the array that d02qfq hands to a step as its predicted values. The
    // record is built anew at each call, so yy, p and phi must stay unchanged while the caller
    // answers requests.
    const EventStep step{
        .neqf = neqf, .x = x, .y = yy, .y_before = p, .phi = phi, .interpolant = interp, .method = *interp_data};
    const EventResults results{*t, y, yp, *root_index, *root_kind, *zf_flag};
    // The search object also lasts for one call only; its memory is in info and in root_zero and
    // root_scan of opt.
    EventSearch search(events, step, tout, results, *info, opt->root_zero, opt->root_scan);
    AdamsRequest request{*irevcm};
    // Two requests mark an answer. take_all() gets no gval, as one number can't hold the values of
    // all functions, while take() needs it. Any other irevcm begins the search.
    if (request == AdamsRequest::all_events_ahead) request = search.take_all();
    else if (request == AdamsRequest::event) request = search.take(gval);
    else request = search.begin();
    *irevcm = static_cast<Integer>(request);
    *tg = search.t_wanted();
    *kg = search.wanted();
}

namespace {

// Copies what the search for close pairs keeps between its requests from the caller's arrays to the record, or back.
template <class Copy>
void exchange_dips(double dvals[], Boolean flags[], Integer ivals[], Xel_Adams_Scan& scan, Copy copy)
{
    // The caller's arrays need room for 21 doubles, 21 integers and 9 flags: two single members of
    // the scan come first in dvals and in ivals, then 19 values from the dips in each. The dips
    // are copied as three blocks of bytes, so they are addressed as char.
    char* const dips = reinterpret_cast<char*>(&scan.dips);
    constexpr std::size_t integers = offsetof(Xel_Adams_Dips, k), booleans = offsetof(Xel_Adams_Dips, real_zeros);
    constexpr std::size_t end = offsetof(Xel_Adams_Dips, went_ahead) + sizeof(Boolean);
    // Checks that the blocks have the expected sizes without gaps. It can't notice two members of
    // the same type changing places, which would silently change the meaning of the caller's array
    // elements.
    static_assert(integers == 19 * sizeof(double) && booleans == integers + 19 * sizeof(Integer) &&
                  end == booleans + 9 * sizeof(Boolean));
    // The caller's side is the first argument throughout, and the copy passed in decides the
    // direction. Both are void pointers there, so a mix-up would compile.
    copy(dvals, &scan.tend, sizeof(double));
    copy(dvals + 1, &scan.t_held, sizeof(double));
    copy(dvals + 2, dips, integers);
    copy(ivals, &scan.stage, sizeof(Integer));
    // This is the scan's own k, not the member k of the dips, with which the block of integers
    // begins.
    copy(ivals + 1, &scan.k, sizeof(Integer));
    copy(ivals + 2, dips + integers, booleans - integers);
    copy(flags, dips + booleans, end - booleans);
}

}  // namespace

void d02qfg(Boolean* pending, Integer* irevcm, double* tg, Integer* kg, double gval, Integer neqf, double* t,
            double y[], double ypout[], double tcurr, const double yy[], const double p[], const double phi[],
            Xel_Adams_Interpolant interp, Integer neqg, double g_left[], double g_right[], double hist_t[],
            double hist_g[], double t_left[], double cand_left[], double cand_right[], double t_last_root[],
            double root_gap[], Integer cand_fn[], Integer hist_next[], Integer g_state[], Integer hist_state[],
            Integer* root_index, Integer* root_kind, const Xel_Adams_Step* step_state, Xel_Adams_Events* root_info,
            Xel_Adams_Zero*, double dvals[], Boolean flags[], Integer ivals[])
{
    using namespace xel::ode;
    // g_last is null, for this function has no such parameter; the search for close pairs must not
    // use it.
    const EventArrays events{.count = neqg,
                             .g_left = g_left,
                             .t_left = t_left,
                             .g_right = g_right,
                             .g_last = nullptr,
                             .t_last_root = t_last_root,
                             .g_state = g_state,
                             .root_gap = root_gap,
                             .hist_t = hist_t,
                             .hist_g = hist_g,
                             .cand_left = cand_left,
                             .cand_right = cand_right,
                             .hist_next = hist_next,
                             .cand_fn = cand_fn,
                             .hist_state = hist_state};
    const EventStep step{
        .neqf = neqf, .x = tcurr, .y = yy, .y_before = p, .phi = phi, .interpolant = interp, .method = *step_state};
    // Only fills the place that EventResults has for it; the caller has no parameter to receive
    // it.
    Integer zero_flag = 0;
    const EventResults results{*t, y, ypout, *root_index, *root_kind, zero_flag};
    Xel_Adams_Scan scan{};
    // Reads the three arrays before anything is written to them, so they must hold a definite
    // state even at the very first call. Members of the scan that exchange_dips() doesn't name are
    // zero at each call and can't carry anything over.
    exchange_dips(dvals, flags, ivals, scan,
                  [](void* callers, void* ours, std::size_t size) { std::memcpy(ours, callers, size); });
    const EventContext context{events, step, results, *root_info, scan};
    // Takes gval if an analysis is under way, and begins one if not. Whatever the search then asks
    // for, other than none, reaches the caller as the request event. kg counts from 1, so scan.k =
    // 0 asks for function 1.
    DipSearch dips(context);
    *pending = (dips.is_analysing() ? dips.take(gval) : dips.analyse()) != AdamsRequest::none;
    *irevcm = static_cast<Integer>(*pending ? AdamsRequest::event : AdamsRequest::none);
    *tg = scan.t_held;
    *kg = scan.k + 1;
    // Must precede the copy back, or ivals[0] would keep the stage of a search that is over.
    if (!*pending) scan.stage = static_cast<Integer>(EventStage::idle);
    exchange_dips(dvals, flags, ivals, scan,
                  [](void* callers, void* ours, std::size_t size) { std::memcpy(callers, ours, size); });
}
