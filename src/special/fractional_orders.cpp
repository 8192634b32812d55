// Orders v >= 0 come from the functions of complex argument; -v by reflection with the function of the second kind.
#include "special/fractional_orders.hpp"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace xel::special {
namespace {

// Evaluates Bessel functions of real argument at quarter orders or over sequences of orders one
// apart. A BesselAtReal holds the argument and the outcome of its latest evaluation; the
// quarter_order and sequence functions check their arguments, run it, store the members obtained
// and pass the outcome to finish. The finish functions that take a Report work from the resulting
// ifail instead: for 1 they test the arguments again to name the wrong one, so those ranges must
// change together with the checks that set it.
struct Fraction {
    Integer numerator, denominator;
    double value;
};
// These pairs alone are valid. A pair has to match as written, so 2/4 is refused although 1/2 is
// listed.
constexpr Fraction fractions[] = {
    {0, 1, 0.0}, {1, 2, 0.5}, {1, 3, 1.0 / 3.0}, {1, 4, 0.25}, {2, 3, 2.0 / 3.0}, {3, 4, 0.75},
};

// The most orders that one sequence can have.
constexpr std::size_t most_orders = 102;

// Zero and sizes above 3 get separate messages under the same number 1.
bool accepts_quarter_order(const IfailReport& report, Integer nu)
{
    if (nu != 0 && nu >= -3 && nu <= 3) return true;
    return report.refuse(
        1,
        nu == 0 ? "\n ** On entry, abs(NU) .lt. 1: abs(NU) = %16ld" : "\n ** On entry, abs(NU) .gt. 3: abs(NU) = %16ld",
        std::llabs(nu));
}

}  // namespace

// Fills y with the functions of orders order, order + 1 and so on, and returns how many members
// from the front are usable. The outcome is overwritten on each call, so it speaks for the latest
// evaluation only.
template <class Function>
std::size_t BesselAtReal::evaluate(double order, std::span<Complex> y, Function function)
{
    const double size = modulus(z_);
    // Beyond whole_range the function isn't called at all; the 0 put in its place leads to
    // out_of_range below.
    const Integer zeros = size <= whole_range ? function(order, y) : 0;
    if (zeros >= 0) {
        outcome_ = size <= precise_range ? fine : size <= whole_range ? imprecise : out_of_range;
        return failed() ? 0 : y.size();
    }
    // A negative result is an error code, of which only overflow is told apart.
    outcome_ = zeros == bessel_overflow ? overflow : unconverged;
    // A single member can't be divided further; this also ends the recursion below.
    if (y.size() == 1) return 0;

    // The orders are tried one by one, up to the member that fails.
    std::size_t done = 0;
    while (done < y.size() && evaluate(order + static_cast<double>(done), y.subspan(done, 1), function) == 1) ++done;
    // The outcome left behind is that of the last member tried: if the third of five orders fails,
    // 2 is returned along with the third's outcome.
    return done;
}

std::size_t BesselAtReal::i(double order, bool scaled, std::span<Complex> y)
{
    return evaluate(order, y, [&](double v, std::span<Complex> part) { return bessel_i(z_, v, scaled, part); });
}

std::size_t BesselAtReal::k(double order, bool scaled, std::span<Complex> y)
{
    return evaluate(order, y, [&](double v, std::span<Complex> part) {
        // Reporting the pole as an overflow from inside the callback lets evaluate set the outcome
        // as for any other failure.
        return at_pole() ? bessel_overflow : bessel_k(z_, v, scaled, part);
    });
}

std::size_t BesselAtReal::j(double order, std::span<Complex> y)
{
    return evaluate(order, y, [&](double v, std::span<Complex> part) { return bessel_j(z_, v, false, part); });
}

std::size_t BesselAtReal::y(double order, std::span<Complex> y)
{
    return evaluate(order, y, [&](double v, std::span<Complex> part) {
        // The scratch array must be as long as the part asked for, so no sequence may exceed
        // most_orders.
        Complex work[most_orders];
        return at_pole() ? bessel_overflow : bessel_y(z_, v, false, part, {work, part.size()});
    });
}

// The outcome itself is the error number, so the values of the enumeration are part of what
// callers see.
void finish(const IfailReport& report, BesselAtReal::Outcome outcome, const char* work)
{
    switch (outcome) {
        case BesselAtReal::fine:
            return report.success();
        case BesselAtReal::overflow:
            return report.error(outcome, "\n ** %s abandoned due to the likelihood of overflow.", work);
        case BesselAtReal::imprecise:
            return report.error(outcome, "\n ** %s completed but some precision has been lost.", work);
        case BesselAtReal::out_of_range:
            return report.error(outcome, "\n ** %s abandoned due to total loss of precision.", work);
        case BesselAtReal::unconverged:
            return report.error(outcome, "\n ** %s abandoned due to failure to satisfy the termination condition.",
                                work);
    }
}

void finish(const Report& report, Integer ifail)
{
    switch (ifail) {
        case BesselAtReal::fine:
            return report.success();
        case BesselAtReal::overflow:
            return report.error<XE_OVERFLOW_LIKELY>();
        // Lost precision is only a warning, since the results are still delivered.
        case BesselAtReal::imprecise:
            return report.warning<XW_SOME_PRECISION_LOSS>();
        case BesselAtReal::out_of_range:
            return report.error<XE_TOTAL_PRECISION_LOSS>();
        default:
            return report.error<XE_TERMINATION_FAILURE>();
    }
}

double quarter_order_i(const char* routine, double x, Integer nu, bool scaled, Integer* ifail)
{
    const IfailReport report(routine, ifail);
    const char* const indent = scaled ? " " : "";  // the scaled function prints x a column further right
    // K is infinite at 0, so negative orders need x > 0, whereas positive ones accept 0. A NaN is
    // refused by both tests.
    if (nu < 0 && !(x > 0.0)) {
        report.error(1, "\n ** On entry, X .le. 0.0 when NU .lt. 0: \n    X = %s%13.5e, NU = %16ld", indent, x, nu);
        return 0.0;
    }
    if (nu > 0 && !(x >= 0.0)) {
        report.error(1, "\n ** On entry, X .lt. 0.0 when NU .gt. 0: \n    X = %s%13.5e, NU = %16ld", indent, x, nu);
        return 0.0;
    }
    if (!accepts_quarter_order(report, nu)) return 0.0;

    const double order = 0.25 * std::abs(nu);
    BesselAtReal bessel(x);
    Complex i{0.0, 0.0}, k{0.0, 0.0};
    bessel.i(order, scaled, {&i, 1});
    if (nu < 0 && !bessel.failed()) {
        bessel.k(order, scaled, {&k, 1});
        if (scaled) k *= std::exp(-2.0 * x);  // it carries e^x where e^-x is wanted
    }
    finish(report, bessel.outcome(), "Evaluation");
    return bessel.failed() ? 0.0 : i.re + 2.0 / pi * waves_of_pi_times(order).sin * k.re;
}

// K is even in its order, so nu = -3 and nu = 3 both evaluate order 0.75.
double quarter_order_k(const char* routine, double x, Integer nu, bool scaled, Integer* ifail)
{
    const IfailReport report(routine, ifail);
    if (!(x > 0.0)) {
        report.error(1, "\n ** On entry, X .le. 0.0: X = %13.5e", x);
        return 0.0;
    }
    if (!accepts_quarter_order(report, nu)) return 0.0;

    BesselAtReal bessel(x);
    Complex k{0.0, 0.0};
    bessel.k(0.25 * std::abs(nu), scaled, {&k, 1});
    finish(report, bessel.outcome(), "Evaluation");
    return bessel.failed() ? 0.0 : k.re;
}

void finish_quarter_order_i(const Report& report, Integer ifail, double x, Integer nu)
{
    report.errnum(ifail);
    if (ifail != 1) return finish(report, ifail);
    if (nu < 0 && !(x > 0.0)) return report.error<XE_REAL_INT>("x", x, "nu", nu, "x > 0.0 when nu < 0");
    if (nu > 0 && !(x >= 0.0)) return report.error<XE_REAL_INT>("x", x, "nu", nu, "x >= 0.0 when nu > 0");
    // With x ruled out by the two tests above, nu is the only argument left to blame.
    report.error<XE_INT>("nu", nu, "1 <= abs(nu) <= 3");
}

// Tests x before nu, in the order of quarter_order_k, so both name the same fault.
void finish_quarter_order_k(const Report& report, Integer ifail, double x, Integer nu)
{
    report.errnum(ifail);
    if (ifail != 1) return finish(report, ifail);
    if (!(x > 0.0)) return report.error<XE_REAL>("x", x, "x > 0.0");
    report.error<XE_INT>("nu", nu, "1 <= abs(nu) <= 3");
}

// Fills b with K of orders ia/ja to ia/ja + nl, so b needs nl + 1 places. For ia = 1, ja = 3, nl =
// 2 the orders are 1/3, 4/3 and 7/3.
void sequence_of_k(const char* routine, double x, Integer ia, Integer ja, Integer nl, bool scaled, double b[],
                   Integer* ifail)
{
    const IfailReport report(routine, ifail);
    if (!(x > 0.0)) return report.error(1, "\n ** On entry, X .le. 0.0: X = %13.5e", x);
    if (nl < 0) return report.error(1, "\n ** On entry, NL .lt. 0: NL = %16ld", nl);
    if (nl > 100) return report.error(1, "\n ** On entry, NL .gt. 100: NL = %16ld", nl);
    const auto fraction = std::find_if(std::begin(fractions), std::end(fractions),
                                       [=](const Fraction& f) { return f.numerator == ia && f.denominator == ja; });
    if (fraction == std::end(fractions))
        return report.error(1,
                            "\n ** On entry, IA and JA do not constitute a valid pair (IA,JA):\n"
                            "    IA = %16ld, JA = %16ld",
                            ia, ja);

    BesselAtReal bessel(x);
    Complex k[most_orders];
    const std::size_t done = bessel.k(fraction->value, scaled, {k, static_cast<std::size_t>(nl) + 1});
    // Only the members obtained are copied; after a failure the rest of b keeps its old contents.
    std::transform(k, k + done, b, [](Complex member) { return member.re; });
    finish(report, bessel.outcome(), "Computation");
}

// The order x, nl, pair follows sequence_of_k, and the pair is blamed when the other two are in
// range.
void finish_sequence_of_k(const Report& report, Integer ifail, double x, Integer ia, Integer ja, Integer nl)
{
    report.errnum(ifail);
    if (ifail != 1) return finish(report, ifail);
    if (!(x > 0.0)) return report.error<XE_REAL>("x", x, "x > 0.0");
    if (nl < 0 || nl > 100) return report.error<XE_INT>("nl", nl, "0 <= nl <= 100");
    report.error<XE_INT_2>("ia", ia, "ja", ja, "ia and ja must constitute a valid pair (ia,ja)");
}

// Puts order a in b[0] and then goes up for positive nl, down for negative, filling at most |nl| +
// 1 places. With a = 0.25 and nl = -2 the orders are 0.25, -0.75 and -1.75.
void sequence_of_first_kind(const char* routine, FirstKind kind, double x, double a, Integer nl, Complex b[],
                            Integer* ifail)
{
    const IfailReport report(routine, ifail);
    if (!(a >= 0.0)) return report.error(1, "\n ** On entry, A .lt. 0.0: A = %13.5e", a);
    if (a >= 1.0) return report.error(1, "\n ** On entry, A .ge. 1.0: A = %13.5e", a);
    // The largest sequence, |nl| = 101, has 102 members and just fits most_orders.
    if (std::llabs(nl) > 101)
        return report.error(1, "\n ** On entry, abs(NL) .gt. 101: abs(NL) = %16ld", std::llabs(nl));
    if (nl < 0 && x == 0.0) return report.error(1, "\n ** On entry, X .eq. 0.0 when NL .lt. 0: NL = %16ld", nl);

    BesselAtReal bessel(x);
    const auto first_kind = [&](double order, std::span<Complex> y) {
        return kind == FirstKind::i ? bessel.i(order, false, y) : bessel.j(order, y);
    };
    // For x >= 0 the imaginary part is set to exactly 0; a negative x with a fractional order
    // gives truly complex values.
    const auto keep = [x](Complex value) { return Complex{value.re, x < 0.0 ? value.im : 0.0}; };

    Complex first[most_orders];
    const std::size_t members = nl < 0 ? 1 : static_cast<std::size_t>(nl) + 1;
    const std::size_t done = first_kind(a, {first, members});
    std::transform(first, first + done, b, keep);
    if (nl < 0 && !bessel.failed()) {
        // Orders -v for v = 1 - a, 2 - a, ... The sines and cosines of pi v are those of pi a but for the sign, and
        // keep their digits for small a. For a = 0 the second kind falls out; it may well overflow.
        const double v = 1.0 - a;
        // Starts at zero so that for a = 0, where the second kind is skipped, its term adds
        // nothing.
        Complex second[most_orders] = {};
        // first can be reused because order a has already been copied to b[0].
        std::size_t common = first_kind(v, {first, static_cast<std::size_t>(-nl)});
        if (a != 0.0 && common > 0)
            common = kind == FirstKind::i ? bessel.k(v, false, {second, common}) : bessel.y(v, {second, common});
        Waves turn = waves_of_pi_times(a);
        // Each step raises v by 1, which flips both signs. For a = 0.25 the first v is 0.75: its
        // sine equals that of a, 0.707, and its cosine is the negative, hence the minus before
        // turn.cos.
        for (std::size_t n = 0; n < common; ++n, turn = {-turn.sin, -turn.cos})
            b[n + 1] = keep(kind == FirstKind::i ? first[n] + 2.0 / pi * turn.sin * second[n]
                                                 : -turn.cos * first[n] - turn.sin * second[n]);
    }
    finish(report, bessel.outcome(), "Computation");
}

// Tests x before a and nl, so when several arguments are wrong the report names x first.
void finish_sequence_of_first_kind(const Report& report, Integer ifail, double x, double a, Integer nl)
{
    report.errnum(ifail);
    if (ifail != 1) return finish(report, ifail);
    if (nl < 0 && x == 0.0) return report.error<XE_REAL_INT>("x", x, "nl", nl, "x != 0.0 when nl < 0");
    if (!(a >= 0.0 && a < 1.0)) return report.error<XE_REAL>("a", a, "0.0 <= a < 1.0");
    report.error<XE_INT>("nl", nl, "abs(nl) <= 101");
}

}  // namespace xel::special
