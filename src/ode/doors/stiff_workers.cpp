// The stiff engine and its pieces as functions of their own.
#include <cstdint>
#include <cstring>
#include <type_traits>

#include "linalg/factor/lu.hpp"
#include "ode/stiff_engine.hpp"
#include "ode/stiff_method.hpp"

namespace {

using xel::ode::StiffSettings;

// ---- The array in which callers keep the settings ----

// Calls visit(i, member) for each setting that stands in element i of the callers' array.
template <class Visit>
void visit_method(StiffSettings& s, Visit visit)
{
    // The three visit functions are the only table of which element holds which setting. Storing
    // and loading both go through it, so the two directions can't drift apart. A changed index
    // changes the layout that callers keep between calls.
    visit(0, s.tcrit), visit(1, s.mxstep), visit(2, s.mxhnil), visit(4, s.h0), visit(5, s.hmax), visit(6, s.hmin);
    visit(7, s.wish), visit(20, s.has_method);
    // The six constants take elements 22 to 27; element 21 before them is written by
    // set_method_in.
    for (int i = 0; i < 6; ++i) visit(22 + i, s.constants[i]);
    visit(28, s.functional), visit(29, s.alt_test), visit(30, s.method), visit(31, s.qmax), visit(32, s.ny2dim);
    visit(39, s.continues), visit(48, s.norm);
}
template <class Visit>
void visit_matrix(StiffSettings& s, Visit visit)
{
    // Kept apart from the method because d02nsc stores these three elements in a call of its own
    // and must not disturb the others.
    visit(33, s.has_matrix), visit(37, s.is_callers_matrix), visit(45, s.nwkjac);
}
template <class Visit>
void visit_progress(StiffSettings& s, Visit visit)
{
    // What the engine has reached so far. d02nmc stores these elements after each call and loads
    // them under a condition.
    visit(8, s.wished_size), visit(9, s.last_order), visit(10, s.last_step), visit(11, s.next_step);
    visit(12, s.reached), visit(13, s.tolsf), visit(14, s.hu), visit(15, s.h), visit(16, s.hmin_now);
    visit(17, s.hmax_now), visit(18, s.t_wanted), visit(19, s.l0);
}
constexpr Integer array_length = 50;  // the vectors stand behind it

auto storing_in(double rwk[])
{
    // The pointer is captured by value, so the visitor may outlive this call, but not the array.
    // Each member becomes a double; a bool turns into 0.0 or 1.0.
    return [rwk](int i, const auto& member) { rwk[i] = static_cast<double>(member); };
}

// A number that can't be a count becomes -1, which the engine refuses.
auto loading_from(const double rwk[])
{
    return [rwk]<class Member>(int i, Member& member) {
        const double value = rwk[i];
        // The type of the member decides. A double is taken as it is, and a bool is true for
        // anything but zero. Other members drop the fraction after a check of the range, since
        // converting a double that doesn't fit is undefined: 5.0 gives 5, while -3.0, 1e12 and NaN
        // give -1.
        if constexpr (std::is_same_v<Member, double>) member = value;
        else if constexpr (std::is_same_v<Member, bool>) member = value != 0.0;
        else member = value >= 0.0 && value <= INT32_MAX ? static_cast<Member>(value) : -1;
    };
}

// Shared by both doors for the method. set_method may change solver through the reference, and
// *ierr becomes 0 when it accepts the settings and 1 when it doesn't.
void set_method_in(double rwk[], const xel::ode::MethodSettings& wanted, Integer& solver, Integer* ierr)
{
    StiffSettings settings;
    *ierr = !set_method(settings, wanted, solver);
    // Without a valid neq the caller's array stays untouched. After any other refusal the settings
    // are stored all the same, so *ierr has to be looked at.
    if (wanted.neq < 1) return;
    visit_method(settings, storing_in(rwk));
    rwk[21] = 1.0;  // the constants wait for the first step
}

}  // namespace

// ---- Settings ----

void d02nvz(Integer neq, Integer ny2dim, Integer qmax, Integer* method, Boolean alt_test, double consts[6],
            double tcrit, double hmin, double hmax, double h0, Integer mxstep, Integer mxhnil, const char* norm,
            double rwk[], Integer* ierr)
{
    const char letter = xel::ode::initial_of(norm);
    set_method_in(rwk,
                  {.neq = neq,
                   .ny2dim = ny2dim,
                   .qmax = qmax,
                   .alt_test = alt_test,
                   .constants = consts,
                   .tcrit = tcrit,
                   .hmin = hmin,
                   .hmax = hmax,
                   .h0 = h0,
                   .mxstep = mxstep,
                   .mxhnil = mxhnil,
                   .norm = letter},
                  *method, ierr);
}

void d02nvc(Integer neq, Integer ny2dim, Integer qmax, const char* method, Boolean alt_test, double consts[6],
            double tcrit, double hmin, double hmax, double h0, Integer mxstep, Integer mxhnil, const char* norm,
            double rwk[], Integer* ierr)
{
    const char letter = xel::ode::initial_of(method);
    // Only F, N and D are known. Any other letter passes on neq = 0 below, which makes
    // set_method_in leave rwk alone.
    const bool is_functional = letter == 'F', is_known = is_functional || letter == 'N' || letter == 'D';
    // The numbers are those that d02nvz takes directly. solver is a local copy, so a change that
    // set_method makes to it doesn't reach the caller here.
    Integer solver = is_functional ? 20 : 2;
    set_method_in(rwk,
                  {.neq = is_known ? neq : 0,
                   .ny2dim = ny2dim,
                   .qmax = qmax,
                   .alt_test = alt_test,
                   .constants = consts,
                   .tcrit = tcrit,
                   .hmin = hmin,
                   .hmax = hmax,
                   .h0 = h0,
                   .mxstep = mxstep,
                   .mxhnil = mxhnil,
                   .norm = xel::ode::initial_of(norm)},
                  solver, ierr);
}

void d02nsc(Integer neq, Integer neqmax, const char* jacopt, Integer nwkjac, double rwk[], Integer* ierr)
{
    StiffSettings settings;
    *ierr = !set_matrix(settings, neq, neqmax, xel::ode::initial_of(jacopt), nwkjac);
    // A refused matrix leaves the array as it was, with the elements of an earlier call still in
    // place.
    if (*ierr == 0) visit_matrix(settings, storing_in(rwk));
}

// ---- The engine ----

void d02nmc(Integer neq, Integer neqmax, double* t, double tout, double y[], double yprime[], double rwk[],
            const double rtol[], const double a_tol[], Integer itol, Integer istat[], double yhist[], Integer ny2dim,
            double pmat[], Integer nwkjac, Integer[], Integer, Integer* iact, Integer*, Integer* ires, Integer* irevcm,
            Integer itask, Integer, Integer* ierr, Xel_Stiff_State* state)
{
    using namespace xel::ode;
    // The engine hands control back to the caller whenever it needs something, so the settings are
    // rebuilt from rwk on each entry and stored again on each exit. Between calls the caller must
    // leave rwk, the history and the state alone, except for what a request asks for.
    StiffSettings settings;
    visit_method(settings, loading_from(rwk));
    visit_matrix(settings, loading_from(rwk));
    // At the beginning the elements for the progress hold nothing yet, unless the caller has a wish.
    const bool has_begun = *irevcm != 0 || settings.continues;
    // On a first call without a wish the progress members keep the defaults of StiffSettings
    // instead of taking whatever the array contains. A nonzero *irevcm means that the caller
    // returns with the answer to a request.
    if (has_begun || settings.wish != StiffSettings::no_wish) visit_progress(settings, loading_from(rwk));
    const StiffCall call{.neq = neq,
                         .neqmax = neqmax,
                         .t = *t,
                         .tout = tout,
                         .y = y,
                         .yprime = yprime,
                         .settings = settings,
                         .vectors = {rwk + array_length, neqmax},
                         .tolerances = {rtol, a_tol, itol},
                         .istat = istat,
                         .yhist = yhist,
                         .ny2dim = ny2dim,
                         .pmat = pmat,
                         .nwkjac = nwkjac,
                         .iact = *iact,
                         .ires = *ires,
                         .itask = itask};
    StiffResult result = StiffResult::success;
    *irevcm = static_cast<Integer>(advance(call, *state, StiffRequest{*irevcm}, result));
    // While *irevcm isn't 0 the integration is still under way and *ierr isn't written. The caller
    // does what is asked and calls again; only at 0 does *ierr tell how it ended.
    if (*irevcm == 0) *ierr = static_cast<Integer>(result);
    // This also happens when a request goes out, because the next call knows only what stands in
    // rwk. The matrix settings aren't written back.
    visit_method(settings, storing_in(rwk));
    visit_progress(settings, storing_in(rwk));
}

void d02nmw(Integer method, double k[12][13], double t[12][3])
{
    const xel::ode::MultistepTables& tables = xel::ode::tables_of(method);
    // Both tables are copied as flat runs of 156 and 36 numbers, which needs the same row lengths
    // on both sides.
    std::copy_n(tables.correction[0], 12 * 13, k[0]);
    std::copy_n(tables.test[0], 12 * 3, t[0]);
}

// ---- The matrix ----

void d02nmq(const double pmat[], Integer[], double b[], Integer neq, Integer* info, Xel_Stiff_State* state)
{
    *info = state->is_singular ? -1 : 0;
    // A singular matrix has no usable factors, so b is left as it is and *info = -1 is the only
    // result.
    if (state->is_singular) return;
    const std::ptrdiff_t n = neq;
    // The factors fill the first n * n elements of pmat, column by column, and the pivots follow
    // as doubles. For neq = 3 they begin at pmat[9], so pmat needs at least 12 elements.
    xel::solve_lu<double>(NoTranspose, neq, 1, {pmat, 1, n}, pmat + n * n, {b, 1, n});
}

void d02nmt(double a[], Integer lda, Integer n, const double v[], double h, double l0)
{
    // Scales row i of a matrix stored by columns. With h * l0 = 0.25, a row with v[i] = 0 is
    // multiplied by 4, and one with v[i] = 1 keeps its values. h * l0 must not be 0, not even when
    // all v[i] are 1, because 0 / 0 would give NaN.
    for (std::ptrdiff_t j = 0; j < n; ++j)
        for (std::ptrdiff_t i = 0; i < n; ++i) a[j * lda + i] *= (1.0 - v[i]) / (h * l0) + v[i];
}

// ---- Weights, norms and the first step ----

void d02nnx(Integer neq, Integer itol, const double rtol[], const double a_tol[], const double y[], double w[],
            Integer* flag, Xel_Stiff_State*)
{
    // A result of 0 means that no weight vanishes, and *flag becomes 1. Otherwise the number comes
    // back negative, so 3 gives -3; success is thus 1 here and not 0.
    const Integer vanishing = xel::ode::set_weights(neq, {rtol, a_tol, itol}, y, w);
    *flag = vanishing == 0 ? 1 : -vanishing;
}

double d02zac(Integer n, const double v[], const double w[], Integer* flag, Xel_Stiff_State* state)
{
    bool cut;
    // The kind of norm comes from the state, which must have been set up before. *flag becomes 1
    // when weighted_norm reports a cut and 0 otherwise.
    const double norm = weighted_norm(xel::ode::WeightedNorm{state->norm}, n, v, w, &cut);
    *flag = cut;
    return norm;
}

void d02nnw(Integer neq, double t, double tout, double* h0, const double y[], const double yprime[], const double w[],
            const double rtol[], const double a_tol[], Integer itol, Xel_Stiff_State* state)
{
    // Only an exact 0.0 asks for a computed step; any other value is the caller's choice and
    // stays. The weights in w have to be ready, for instance from d02nnx.
    if (*h0 == 0.0)
        *h0 = first_step(neq, t, tout, y, yprime, w, {rtol, a_tol, itol}, xel::ode::WeightedNorm{state->norm});
}

// ---- Inside a step ----

static void derivative_inside(const xel::ode::StepEnd& end, double t, Integer k, const double a[], Integer neq,
                              double yout[], Integer* flag, const Xel_Stiff_State& state)
{
    // *flag is input as well as output: 0 on entry asks for the check that t lies in the last
    // step, and another value allows extrapolation. The order k is checked in both cases. As a
    // failure leaves -1 or -2 behind, callers must set *flag again before the next call, or the
    // check of t would be skipped. yout is written only on success.
    if (k < 0 || k > end.order) {
        *flag = -1;
    } else if (*flag == 0 && !lies_in_step(end, t)) {
        *flag = -2;
    } else {
        interpolate(end, neq, t, k, state.method, a, yout);
        *flag = 0;
    }
}

void d02xjz(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq, double h,
            double tcur, double hu, Integer q, Xel_Stiff_State* state)
{
    // The null in place of a means that no correction goes into the interpolation; d02xkz passes
    // one.
    derivative_inside({.history = yhist, .stride = ld, .t = tcur, .h = h, .hu = hu, .order = q}, t, k, nullptr, neq,
                      yout, flag, *state);
}

void d02xjy(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq, double h,
            double tcur, double hu, Integer q, double kind, Xel_Stiff_State* state)
{
    // For a larger kind nothing happens at all: yout and *flag keep their values, so *flag doesn't
    // tell that the call was skipped.
    if (kind <= 2.0)
        derivative_inside({.history = yhist, .stride = ld, .t = tcur, .h = h, .hu = hu, .order = q}, t, k, nullptr, neq,
                          yout, flag, *state);
}

static bool has_correction(const Xel_Stiff_State& state)
{
    // Both must hold: the tag in the state has to match, and the alternative test must be off.
    return std::strcmp(state.tag, "D02NMX") == 0 && !state.alt_test;
}

void d02xkz(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq,
            const double a[], double h, double tcur, double hu, Integer q, Xel_Stiff_State* state)
{
    // An order k out of range is left to derivative_inside, so it gives -1 even when there is no
    // correction either. The -3 in turn comes before the check of t.
    if (k >= 0 && k <= q && !has_correction(*state)) *flag = -3;
    else
        derivative_inside({.history = yhist, .stride = ld, .t = tcur, .h = h, .hu = hu, .order = q}, t, k, a, neq, yout,
                          flag, *state);
}

void d02xkc(double t, double yout[], Integer neq, const double yhist[], Integer ld, Integer ncol, const double a[],
            Integer neqa, double tcur, Integer q, double hu, double h, Integer* status, Xel_Stiff_State* state)
{
    // Wrong sizes or a missing correction give 1, and only then does a zero step give 2. The
    // history needs q + 1 columns, so q = 5 asks for ncol of 6 or more.
    const bool fits = neq > 0 && neqa >= neq && ld >= neqa && q >= 1 && q < ncol;
    *status = !fits || !has_correction(*state) ? 1 : h == 0.0 || hu == 0.0 ? 2 : 0;
    if (*status != 0) return;
    xel::ode::interpolate({.history = yhist, .stride = ld, .t = tcur, .h = h, .hu = hu, .order = q}, neq, t, 0,
                          state->method, a, yout);
    // Points beyond tcur in the direction of h give 3 as a warning: yout holds the extrapolated
    // solution already. With tcur = 2 and h = 0.1, t = 2.05 gives a positive product; with h =
    // -0.1, t = 1.95 does. A point before the step isn't reported.
    if ((t - tcur) * h > 0.0) *status = 3;
}
