// s17dew_f, s17deu_f: the parameters and sums of the uniform expansions for large order.
#include <algorithm>

#include "special/uniform_expansions.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

namespace {

// Parts of z that are nothing beside the order become 0. False: z itself has, and the parameters are set to what an
// argument at the limit has.
bool clear_small_parts(Complex& z, double order, double exponent_limit, Complex* amp, Complex* elog, Complex* eroot)
{
    // With order 100 and an exponent limit of 700 this is about 1e-302.
    const double negligible = order * std::exp(-exponent_limit);
    if (std::fabs(z.re) < negligible) z.re = 0.0;
    if (std::fabs(z.im) < negligible) z.im = 0.0;
    // z is a reference, so on true the caller goes on with the cleared parts.
    if (!(z == Complex{0.0, 0.0})) return true;
    *elog = {2.0 * exponent_limit + order, 0.0};
    *eroot = {order, 0.0};
    *amp = {1.0, 0.0};
    return false;
}

}  // namespace

// Works in two steps. With *nterms 0 the expansion is computed and its terms are kept in work; a
// later call with *nterms and work unchanged sums the same terms again, for either kind, without
// looking at z.
void s17dew_f(Complex z, double fnu, Integer kind, Integer paramonly, double tol, Integer* nterms, Complex* amp,
              Complex* elog, Complex* eroot, Complex* dsum, Complex work[], double explim)
{
    constexpr int most_terms = DebyeExpansion::most_terms;
    // The amplitude sits just behind the terms, so work needs most_terms + 1 elements.
    Complex& amplitude = work[most_terms];
    // About 1.2533 for kind 2 and 0.3989 otherwise.
    const double constant = kind == 2 ? std::sqrt(0.5 * xel::pi) : 1.0 / std::sqrt(2.0 * xel::pi);

    DebyeExpansion e;
    if (*nterms == 0) {
        // On this return dsum, nterms and work are left as they were.
        if (!clear_small_parts(z, fnu, explim, amp, elog, eroot)) return;
        e = debye_expansion(z, fnu, tol, paramonly == 0);
        *elog = e.log;
        *eroot = e.root;
        // Kept without the constant, which depends on kind, so that a later call may ask for the
        // other kind.
        amplitude = e.amplitude;
        *amp = e.amplitude * constant;
        // *nterms is still 0 here, so the next call computes the expansion anew.
        if (paramonly != 0) return;
        *nterms = e.count;
        std::copy_n(e.terms, e.count, work);
    } else {
        // elog and eroot are not written on this path and must still hold the first call's values.
        e.count = *nterms;
        std::copy_n(work, e.count, e.terms);
    }
    *dsum = debye_sum(e, kind == 2);
    *amp = amplitude * constant;
}

void s17deu_f(Complex z, double fnu, Integer paramonly, double tol, Complex* amp, Complex* airyarg, Complex* elog,
              Complex* eroot, Complex* afac, Complex* bfac, double explim)
{
    // afac and bfac stay unset on this return, whatever paramonly is.
    if (!clear_small_parts(z, fnu, explim, amp, elog, eroot)) {
        *airyarg = {1.0, 0.0};
        return;
    }
    // Here paramonly must be exactly 1 to skip the factors, while s17dew_f takes any nonzero
    // value.
    const OlverExpansion e = olver_expansion(z, fnu, tol, paramonly != 1);
    *elog = e.log;
    *eroot = e.root;
    *amp = e.amplitude;
    *airyarg = e.argument;
    if (paramonly == 1) return;
    *afac = e.ai_factor;
    *bfac = e.derivative_factor;
}
