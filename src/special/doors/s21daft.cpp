// s21daf_f: the general elliptic integral of the second kind for a complex argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "special/complex_elliptic.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Checks akp and z against one bound, then evaluates; result is returned only if
// second_kind_integral says it converged. Argument faults are number 1 and a failed iteration is
// number 2, both returning zero.
Complex s21daf_f(Complex z, double akp, double a, double b, Integer* ifail)
{
    constexpr Complex none{0.0, 0.0};
    constexpr double bound = second_kind_limit;

    const xel::IfailReport report("S21DAF", ifail);
    // The parameter pack lets one helper serve messages with no values, one or two; their count
    // and types must match the format string.
    const auto refuse = [&](Integer number, const char* message, auto... values) {
        report.error(number, message, values...);
        return none;
    };
    if (std::fabs(akp) > bound)
        return refuse(1,
                      "\n ** On entry, abs(akp) is too large: abs(akp) = %13.5e\n"
                      "It must not exceed %13.5e",
                      std::fabs(akp), bound);
    // Only the right half-plane is accepted, its edge Re(z) = 0 included, while the imaginary part
    // may have either sign.
    if (z.re < 0.0) return refuse(1, "\n ** On entry, Re(z) < 0.0: Re(z) = %13.5e", z.re);
    if (z.re > bound)
        return refuse(1, "\n ** On entry, Re(z) is too large: Re(z) = %13.5e\nIt must not exceed %13.5e", z.re, bound);
    if (std::fabs(z.im) > bound)
        return refuse(1,
                      "\n ** On entry, abs(Im(z)) is too large: abs(Im(z)) = %13.5e\n"
                      "It must not exceed %13.5e",
                      std::fabs(z.im), bound);

    Complex result;
    if (!second_kind_integral(z, akp, a, b, result))
        return refuse(2, "\n ** The iterative procedure used to evaluate the integral has failed to converge.");
    report.success();
    return result;
}
