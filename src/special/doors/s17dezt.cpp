// s17dez_f and the workers behind it: sequences of the modified Bessel functions in the right half plane, each method
// on its own, and the continuation of K to the left. Their results are those of src/special/bessel_engines.hpp.
#include <algorithm>
#include <limits>

#include "special/bessel_engines.hpp"
#include "special/uniform_expansions.hpp"
#include "xel/internal/s17.h"
#include "xel/internal/s18.h"

using namespace xel::special;

namespace {

std::span<Complex> members(Complex y[], Integer n) { return {y, static_cast<std::size_t>(n)}; }

// scaling 2 asks for e^-Re z I and e^z K.
Complex shift_of_i(Complex z, Integer scaling) { return {scaling == 2 ? -z.re : 0.0, 0.0}; }
Complex shift_of_k(Complex z, Integer scaling) { return scaling == 2 ? z : Complex{0.0, 0.0}; }

// K of large order at z turned into the right half plane, or continued from there.
Integer turned_k(Complex z, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], const BesselLimits& limits)
{
    // z = -2 + i becomes 2 - i; a z on the imaginary axis stays as it is.
    const Complex w = z.re < 0.0 ? -z : z;
    // With mr 0 the result belongs to w, not to a z in the left half plane.
    if (mr == 0) return right_k(w, fnu, shift_of_k(w, scaling), members(y, n), limits);
    // continued_k takes the point on the right but its result belongs to the negative of that
    // point, so the shift is taken at -w.
    return continued_k(w, mr, fnu, shift_of_k(-w, scaling), members(y, n), limits);
}

}  // namespace

// Runs the series whatever the size of z and fnu; choosing a fitting method is up to the caller.
void s17dgr_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double tol, double explim,
              double)
{
    *nzero = right_i_by_series(z, fnu, shift_of_i(z, scaling), members(y, n), {.precision = tol, .exponent = explim});
}

void s17dgt_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double tol)
{
    // There is no exponent limit among the arguments, so the default holds. If the recurrence
    // would be too long, nzero gets bessel_unconverged and y is not written.
    const BesselLimits limits{.precision = tol};
    *nzero = recurrence_is_short(z, limits)
               ? right_i_by_recurrence(z, fnu, shift_of_i(z, scaling), members(y, n), limits)
               : bessel_unconverged;
}

// Runs the expansion without a test of its own here; asymlim is handed on as the asymptotic limit.
void s17dgy_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double asymlim,
              double tol, double explim, double)
{
    *nzero = right_i_by_expansion(z, fnu, shift_of_i(z, scaling), members(y, n),
                                  {.precision = tol, .exponent = explim, .asymptotic = asymlim});
}

void s17dgx_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double tol, double explim,
              double)
{
    // Large orders too are reached by the recurrence here.
    constexpr double no_limit = std::numeric_limits<double>::infinity();
    *nzero = right_k(z, fnu, shift_of_k(z, scaling), members(y, n),
                     {.precision = tol, .exponent = explim, .order = no_limit});
}

// Tests whether members leave the range of doubles and computes none of them; y is written just
// where members are to be zero.
void s17dev_f(Complex z, double fnu, Integer scaling, Integer kind, Integer n, Complex y[], Integer* nzero, double tol,
              double explim, double)
{
    const BesselLimits limits{.precision = tol, .exponent = explim};
    // The test is made at the point turned to the right half plane, and the shift must be taken at
    // that same point.
    const Complex w = z.re < 0.0 ? -z : z;
    *nzero = kind == 2 ? right_k_out_of_range(w, fnu, shift_of_k(w, scaling), n, limits)
                       : right_i_out_of_range(w, fnu, shift_of_i(w, scaling), n, limits);
    // A positive count clears the end of y: n = 5 with a count of 2 sets y[3] and y[4] to 0. Zero
    // or a negative status leaves y alone.
    if (*nzero > 0) std::fill_n(y + (n - *nzero), *nzero, Complex{0.0, 0.0});
}

// The recurrence runs over any range of numbers, so that no member is left to another method.
void s17dey_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Integer, Integer* nleft,
              double ordlim, double tol, double explim, double)
{
    *nleft = 0;
    *nzero = right_i_of_large_order(z, fnu, shift_of_i(z, scaling), members(y, n),
                                    {.precision = tol, .exponent = explim, .order = ordlim});
}

// Passes on to s17dey_f, with 0 for the parameter that has no name there, so nleft comes back as
// 0.
void s17dex_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Integer* nleft,
              double ordlim, double tol, double explim, double scalelim)
{
    s17dey_f(z, fnu, scaling, n, y, nzero, 0, nleft, ordlim, tol, explim, scalelim);
}

// Takes the same path as s17dex_f and gives the same results for the same arguments.
void s17det_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Integer* nleft,
              double ordlim, double tol, double explim, double scalelim)
{
    s17dey_f(z, fnu, scaling, n, y, nzero, 0, nleft, ordlim, tol, explim, scalelim);
}

void s17dez_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double asymlim,
              double ordlim, double tol, double explim, double)
{
    *nzero = right_i(z, fnu, shift_of_i(z, scaling), members(y, n),
                     {.precision = tol, .exponent = explim, .asymptotic = asymlim, .order = ordlim});
}

// A scale common to two neighbours cancels in their ratio, so there is no scaling, no exponent
// limit and no count to return.
void s17der_f(Complex z, double fnu, Integer n, Complex ratios[], double tol)
{
    right_i_ratios(z, fnu, members(ratios, n), {.precision = tol});
}

void s17des_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Complex kpair[],
              double tol, double explim, double)
{
    const BesselLimits limits{.precision = tol, .exponent = explim};
    // The pair is an output and a test; the Wronskian worker is not handed it. Any nonzero status
    // ends the work with y unwritten: one above bessel_overflow is reported as bessel_overflow, a
    // lower one is passed on.
    const Integer status = right_k(z, fnu, shift_of_k(z, scaling), members(kpair, 2), limits);
    *nzero = status != 0 ? std::min(status, Integer{bessel_overflow})
                         : right_i_by_wronskian(z, fnu, shift_of_i(z, scaling), members(y, n), limits);
}

// w is the point where K is wanted, and continued_k takes its negative: for w = -3 + i that is 3 -
// i. The shift is still that of w.
void s17dgz_f(Complex w, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], Integer* nzero,
              double asymlim, double tol, double explim, double)
{
    *nzero = continued_k(-w, mr, fnu, shift_of_k(w, scaling), members(y, n),
                         {.precision = tol, .exponent = explim, .asymptotic = asymlim});
}

// Turns zn as s17dgz_f turns w, but also sets the order limit from the caller.
void s17dlz_f(Complex zn, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], Integer* nzero,
              double asymlim, double ordlim, double tol, double explim, double)
{
    *nzero = continued_k(-zn, mr, fnu, shift_of_k(zn, scaling), members(y, n),
                         {.precision = tol, .exponent = explim, .asymptotic = asymlim, .order = ordlim});
}

// Leaves the half plane to turned_k: mr 0 gives K on the right, any other mr the continuation. The
// asymptotic and order limits are the defaults.
void s17dly_f(Complex zn, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], Integer* nzero, double tol,
              double explim, double)
{
    *nzero = turned_k(zn, fnu, scaling, mr, n, y, {.precision = tol, .exponent = explim});
}

// Both expansions stand behind s17dly_f, which knows where each holds.
void s18dcy_f(Complex z, double fnu, Integer kode, Integer mr, Integer n, Complex y[], Integer* nz, double tol,
              double elim, double alim)
{
    // alim lands in a parameter without a name and so has no effect.
    s17dly_f(z, fnu, kode, mr, n, y, nz, tol, elim, alim);
}

void s18dcz_f(Complex z, double fnu, Integer kode, Integer mr, Integer n, Complex y[], Integer* nz, double tol,
              double elim, double alim)
{
    // The same call as in s18dcy_f, so the two entries are interchangeable.
    s17dly_f(z, fnu, kode, mr, n, y, nz, tol, elim, alim);
}
