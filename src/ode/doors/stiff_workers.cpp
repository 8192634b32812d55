// The stiff engine and its pieces as functions of their own.
#include <cstring>

#include "linalg/factor/lu.hpp"
#include "ode/stiff_engine.hpp"
#include "ode/stiff_method.hpp"

// ---- Settings ----

void d02nvz(Integer neq, Integer ny2dim, Integer qmax, Integer* method, Boolean alt_test, double consts[6],
            double tcrit, double hmin, double hmax, double h0, Integer mxstep, Integer mxhnil, const char* norm,
            double rwk[], Integer* ierr)
{
    using namespace xel::ode;
    const MethodSettings settings{neq,  ny2dim, qmax, alt_test, consts, tcrit,
                                  hmin, hmax,   h0,   mxstep,   mxhnil, initial_of(norm)};
    *ierr = !set_method(StiffWords::of(rwk), settings, *method);
}

void d02nvc(Integer neq, Integer ny2dim, Integer qmax, const char* method, Boolean alt_test, double consts[6],
            double tcrit, double hmin, double hmax, double h0, Integer mxstep, Integer mxhnil, const char* norm,
            double rwk[], Integer* ierr)
{
    using namespace xel::ode;
    const char letter = initial_of(method);
    const bool is_functional = letter == 'F', is_known = is_functional || letter == 'N' || letter == 'D';
    const MethodSettings settings{
        is_known ? neq : 0, ny2dim, qmax, alt_test, consts, tcrit, hmin, hmax, h0, mxstep, mxhnil, initial_of(norm)};
    Integer solver = is_functional ? 20 : 2;
    *ierr = !set_method(StiffWords::of(rwk), settings, solver);
}

void d02nsc(Integer neq, Integer neqmax, const char* jacopt, Integer nwkjac, double rwk[], Integer* ierr)
{
    using namespace xel::ode;
    *ierr = !set_matrix(StiffWords::of(rwk), neq, neqmax, initial_of(jacopt), nwkjac);
}

// ---- The engine ----

void d02nmc(Integer neq, Integer neqmax, double* t, double tout, double y[], double yprime[], double rwk[],
            const double rtol[], const double a_tol[], Integer itol, Integer istat[], double yhist[], Integer ny2dim,
            double pmat[], Integer nwkjac, Integer[], Integer, Integer* iact, Integer*, Integer* ires, Integer* irevcm,
            Integer itask, Integer, Integer* ierr, Xel_Stiff_State* state)
{
    using namespace xel::ode;
    const StiffCall call{neq,   neqmax, *t,     tout, y,      yprime, rwk,   {rtol, a_tol, itol},
                         istat, yhist,  ny2dim, pmat, nwkjac, *iact,  *ires, itask};
    StiffResult result = StiffResult::success;
    *irevcm = static_cast<Integer>(advance(call, *state, StiffRequest{*irevcm}, result));
    if (*irevcm == 0) *ierr = static_cast<Integer>(result);
}

void d02nmw(Integer method, double k[12][13], double t[12][3])
{
    const xel::ode::MultistepTables& tables = xel::ode::tables_of(method);
    std::copy_n(tables.correction[0], 12 * 13, k[0]);
    std::copy_n(tables.test[0], 12 * 3, t[0]);
}

// ---- The matrix ----

void d02nmq(const double pmat[], Integer[], double b[], Integer neq, Integer* info, Xel_Stiff_State* state)
{
    *info = state->is_singular ? -1 : 0;
    if (state->is_singular) return;
    const std::ptrdiff_t n = neq;
    xel::solve_lu<double>(NoTranspose, neq, 1, {pmat, 1, n}, pmat + n * n, {b, 1, n});
}

void d02nmt(double a[], Integer lda, Integer n, const double v[], double h, double l0)
{
    for (std::ptrdiff_t j = 0; j < n; ++j)
        for (std::ptrdiff_t i = 0; i < n; ++i) a[j * lda + i] *= (1.0 - v[i]) / (h * l0) + v[i];
}

// ---- Weights, norms and the first step ----

void d02nnx(Integer neq, Integer itol, const double rtol[], const double a_tol[], const double y[], double w[],
            Integer* flag, Xel_Stiff_State*)
{
    const Integer vanishing = xel::ode::set_weights(neq, {rtol, a_tol, itol}, y, w);
    *flag = vanishing == 0 ? 1 : -vanishing;
}

double d02zac(Integer n, const double v[], const double w[], Integer* flag, Xel_Stiff_State* state)
{
    bool cut;
    const double norm = weighted_norm(xel::ode::WeightedNorm{state->norm}, n, v, w, &cut);
    *flag = cut;
    return norm;
}

void d02nnw(Integer neq, double t, double tout, double* h0, const double y[], const double yprime[], const double w[],
            const double rtol[], const double a_tol[], Integer itol, Xel_Stiff_State* state)
{
    if (*h0 == 0.0)
        *h0 = first_step(neq, t, tout, y, yprime, w, {rtol, a_tol, itol}, xel::ode::WeightedNorm{state->norm});
}

// ---- Inside a step ----

static void derivative_inside(const xel::ode::StepEnd& end, double t, Integer k, const double a[], Integer neq,
                              double yout[], Integer* flag, const Xel_Stiff_State& state)
{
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
    derivative_inside({yhist, ld, tcur, h, hu, q}, t, k, nullptr, neq, yout, flag, *state);
}

void d02xjy(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq, double h,
            double tcur, double hu, Integer q, double kind, Xel_Stiff_State* state)
{
    if (kind <= 2.0) derivative_inside({yhist, ld, tcur, h, hu, q}, t, k, nullptr, neq, yout, flag, *state);
}

static bool has_correction(const Xel_Stiff_State& state)
{
    return std::strcmp(state.tag, "D02NMX") == 0 && !state.alt_test;
}

void d02xkz(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq,
            const double a[], double h, double tcur, double hu, Integer q, Xel_Stiff_State* state)
{
    if (k >= 0 && k <= q && !has_correction(*state)) *flag = -3;
    else derivative_inside({yhist, ld, tcur, h, hu, q}, t, k, a, neq, yout, flag, *state);
}

void d02xkc(double t, double yout[], Integer neq, const double yhist[], Integer ld, Integer ncol, const double a[],
            Integer neqa, double tcur, Integer q, double hu, double h, Integer* status, Xel_Stiff_State* state)
{
    const bool fits = neq > 0 && neqa >= neq && ld >= neqa && q >= 1 && q < ncol;
    *status = !fits || !has_correction(*state) ? 1 : h == 0.0 || hu == 0.0 ? 2 : 0;
    if (*status != 0) return;
    xel::ode::interpolate({yhist, ld, tcur, h, hu, q}, neq, t, 0, state->method, a, yout);
    if ((t - tcur) * h > 0.0) *status = 3;
}
