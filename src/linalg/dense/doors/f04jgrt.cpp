// f04jgr, f04jgs, f04jgt, f04jgu, f04jgv, f04jgw, f04jgx, f04jgy: norms that stay in range and a guarded triangular
// solution; those ending in _f take column-major matrices.
#include "frame/report.hpp"
#include "linalg/dense/guarded_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f04.h"

using xel::out_of_range;

// Thin doors over guarded arithmetic that carries a sum of squares as a scale and a scaled sum, so
// that squaring large or small elements does not leave the range. f04jgt extends such a pair,
// f04jgu turns one into a norm, and f04jgv does both for a single vector. The triangular doors
// share their routines between storage orders by changing the steps of the view.
void f04jgt(Integer n, const double x[], double* scale, double* sumsq, double, Boolean)
{
    // Starts from the caller's pair, so repeated calls build one sum over several vectors.
    xel::ScaledSum squares{*scale, *sumsq};
    xel::add_squares(n, x, squares);
    *scale = squares.scale;
    *sumsq = squares.sumsq;
}
void f04jgt_f(Integer n, const double x[], double* scale, double* sumsq, double tiny, Boolean cut)
{
    f04jgt(n, x, scale, sumsq, tiny, cut);
}

double f04jgu(double scale, double sumsq, double big) { return xel::guarded_norm({scale, sumsq}, big); }
double f04jgu_f(double scale, double sumsq, double big) { return xel::guarded_norm({scale, sumsq}, big); }

double f04jgv(Integer n, const double x[], double, double big)
{
    xel::ScaledSum squares;
    xel::add_squares(n, x, squares);
    return xel::guarded_norm(squares, big);
}
// Uses out_of_range itself as the bound; the 0.0 fills a parameter that f04jgv ignores.
double f04jgw(Integer n, const double x[]) { return f04jgv(n, x, 0.0, out_of_range); }

Boolean f04jgx(double num, double den, double small) { return xel::is_unsafe_quotient(num, den, small); }
Boolean f04jgx_f(double num, double den, double small) { return xel::is_unsafe_quotient(num, den, small); }

void f04jgy(Integer n, const double r[], Integer tdr, const double b[], double x[], Integer* pos, Integer* code)
{
    // Where both tests fail, as with n = 0 and tdr = -1, the code for tdr is given.
    if (tdr < n || n < 1) {
        *code = tdr < n ? XE_2_INT_ARG_LT : XE_INT_ARG_LT;
        return;
    }
    // Zero means solved. Otherwise the position told is one higher, so 2 becomes *pos = 3; *pos
    // and *code are untouched on success.
    const Integer unsolved = xel::solve_guarded(n, {r, tdr}, b, x);
    if (unsolved == 0) return;
    *pos = unsolved + 1;
    *code = XE_SVD_NOT_CONV;
}
// *ifail is 1 for refused sizes and 0 on success. A positive unsolved is raised by one, so 1
// becomes 2 and cannot be confused with a refusal.
void f04jgy_f(Integer n, const double r[], Integer ldr, const double b[], double x[], Integer* ifail)
{
    *ifail = 1;
    if (n < 1 || n > ldr) return;
    const Integer unsolved = xel::solve_guarded(n, {r, 1, ldr}, b, x);
    *ifail = unsolved == 0 ? 0 : unsolved + 1;
}

// out_of_range is returned both for a refused tdr and for a norm that cannot be given; *code tells
// the two apart.
double f04jgr(Integer n, const double r[], Integer tdr, double work[], Integer* code)
{
    if (tdr < n) {
        *code = XE_2_INT_ARG_LT;
        return out_of_range;
    }
    const double norm = xel::norm_of_inverse(n, {r, tdr}, work);
    if (norm == out_of_range) *code = XE_SVD_NOT_CONV;
    return norm;
}
// Has no code argument, so a result equal to out_of_range is the caller's sole sign of failure.
double f04jgr_f(Integer n, const double r[], Integer ldr, double work[])
{
    return xel::norm_of_inverse(n, {r, 1, ldr}, work);
}

double f04jgs(Integer n, const double r[], Integer tdr, Integer*) { return xel::norm_of_triangle(n, {r, tdr}); }
double f04jgs_f(Integer n, const double r[], Integer ldr) { return xel::norm_of_triangle(n, {r, 1, ldr}); }
