// The rules and weights of the adaptive integrators, and the pieces that their drivers share, as functions of their
// own.
#include <algorithm>

#include "quadrature/algebraic.hpp"
#include "quadrature/chebyshev.hpp"
#include "quadrature/epsilon_table.hpp"
#include "quadrature/error_order.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"
#include "quadrature/infinite_range.hpp"
#include "quadrature/principal_value.hpp"
#include "quadrature/trigonometric.hpp"
#include "xel/internal/d01.h"

using namespace xel::quadrature;

namespace {

// Where an estimate is to be written. Only resabs and resasc may be null; the other three
// addresses are used without a test.
struct RuleResults {
    double *result, *abserr, *resabs, *resasc;
    Integer* fun_count;
};

// apply(f) gives the estimate; returns the number of evaluations.
template <class Apply>
Integer apply_to(Integrand f, const RuleResults& to, Apply apply)
{
    // The rule gets f by reference, so the evaluations read below are those made through this very
    // object.
    const Estimate e = apply(f);
    *to.result = e.integral;
    *to.abserr = e.error;
    if (to.resabs != nullptr) *to.resabs = e.magnitude;
    if (to.resasc != nullptr) *to.resasc = e.deviation;
    *to.fun_count += f.evaluations();
    // The caller's fun_count is added to and so runs on from call to call, while this number is
    // for the present rule alone.
    return f.evaluations();
}

template <int points>
auto kronrod(const KronrodPair<points>& rule, double a, double b)
{
    // The table is captured by reference and must outlive the returned function; the ends are
    // copied.
    return [=, &rule](Integrand& f) { return apply_rule(rule, f, a, b); };
}

auto weighted(Xel_WeightFunction w, double p1, double p2, double p3, double p4, Integer kp, double a, double b)
{
    return [=](Integrand& f) {
        const auto product = [&](double x) {
            // f is called in a statement of its own because C++ leaves the order of the operands
            // of a product open. This way the integrand is always called before the weight.
            const double value = f(x);
            return value * w(x, p1, p2, p3, p4, kp);
        };
        return apply_rule(kronrod_15, product, a, b);
    };
}

auto trigonometric(double a, double b, double omega, Integer trig, Integer level, MomentTable moments,
                   Integer* rows_used)
{
    // The captured moment table is a copy, which would be const in a lambda that isn't mutable.
    // The count of its rows is read only after the rule has run, so that it includes rows added on
    // the way.
    return [=](Integrand& f) mutable {
        const Estimate e = TrigonometricRule{f, omega, Trig{trig}, moments}(a, b, level);
        *rows_used = moments.used();
        return e;
    };
}

void apply_algebraic(Integrand f, const AlgebraicWeight& weight, double begin, double end, const double ma[],
                     const double mb[], const double la[], const double lb[], Integer* nev, RuleResults to)
{
    // Both sets start as zeros, so logarithmic moments that are not copied below are 0 and not
    // indeterminate.
    EndMoments lower{}, upper{};
    std::copy_n(ma, 25, lower.plain);
    std::copy_n(mb, 25, upper.plain);
    // la and lb are read only where the weight has a logarithm at that end. d01apw fills them
    // under the same condition, so its output for equal alfa, beta and kind fits here.
    if (weight.lower.logarithm) std::copy_n(la, 25, lower.logarithmic);
    if (weight.upper.logarithm) std::copy_n(lb, 25, upper.logarithmic);
    const auto uses_moments = AlgebraicRule{f, weight, lower, upper}.uses_moments(begin, end);
    // This is why the results are passed by value: the address can be dropped for one call. With
    // moments the caller's resasc keeps its former value; otherwise it is written.
    if (uses_moments) to.resasc = nullptr;
    *nev = apply_to(f, to, [&](Integrand& g) { return AlgebraicRule{g, weight, lower, upper}(begin, end); });
}

void apply_principal_value(Integrand f, double a, double b, double c, Integer* rule_flag, Integer* nev,
                           const RuleResults& to)
{
    // Keeps the whole estimate beyond apply_to, which returns only a count; the test of saturation
    // needs both error and deviation.
    Estimate e{};
    *nev = apply_to(f, to, [&](Integrand& g) { return e = apply_principal_value_rule(g, a, b, c); });
    // A flag of 3 becomes 2 if the error is 0.01 and the deviation 0.5, and stays 3 if the two are
    // equal. The caller must set it beforehand.
    if (!e.saturated()) --*rule_flag;
}

bool is_kind(Integer kind) { return kind >= 1 && kind <= 4; }

}  // namespace

// Numbers and places count from 1 outside, while reorder takes its rank from 0. The half that
// keeps the number maxerr must have the larger error or an equal one, since the newest half is
// sought only behind it. With limit 10, last 3, errors 0.3, 0.5, 0.1, order 1, 2 and maxerr 1, the
// order becomes 2, 1, 3, maxerr 2 and errmax 0.5.
void d01ajx(Integer limit, Integer last, Integer* maxerr, double* errmax, const double err[], Integer order[],
            Integer* nrmax)
{
    Integer rank = *nrmax - 1;
    reorder<1>(limit, last, err, order, *maxerr, rank);
    *nrmax = rank + 1;
    *errmax = err[*maxerr - 1];
}

// n and nres are both changed: nres rises by one a call, and n can fall. The caller keeps epstab,
// res3la and nres untouched between calls, except for appending the next element and raising n.
// epstab needs two places beyond the last element.
void d01ajy(Integer* n, double epstab[], double* result, double* abserr, double res3la[], Integer* nres)
{
    const Limit limit = extrapolate(epstab, *n, res3la, *nres);
    *result = limit.value;
    *abserr = limit.error;
}

void d01anx(const double[], const double fval[], double cheb12[], double cheb24[])
{
    const ChebyshevSeries series = interpolate(fval);
    // A series of degree n has n + 1 coefficients, hence 13 and 25. The first argument, the
    // points, is not used.
    std::copy_n(series.degree_12, 13, cheb12);
    std::copy_n(series.degree_24, 25, cheb24);
}

double d01any(double x, double omega, double, double, double, Integer trig)
{
    // Tests trig before the cast, so that other values give a weight of 0 and never reach
    // trigonometric_weight. The unnamed arguments give the function the form in which weighted
    // calls its w.
    return trig == 1 || trig == 2 ? trigonometric_weight(x, omega, Trig{trig}) : 0.0;
}

double d01apy(double x, double a, double b, double alfa, double beta, Integer kind)
{
    // A kind outside 1 to 4 gives 0 without a weight being built.
    return is_kind(kind) ? AlgebraicWeight(a, b, alfa, beta, kind)(x) : 0.0;
}

// The sign changes at c: with c = 1.5, x = 2 gives 2 and x = 1 gives -2. x must differ from c.
double d01aqz(double x, double c, double, double, double, Integer) { return 1.0 / (x - c); }

void d01apw(double alfa, double beta, double ma[], double mb[], double la[], double lb[], Integer kind)
{
    // The moments are made without an interval: both ends are 0, and only alfa, beta and kind tell
    // one call's results from another's. One set can therefore serve many subintervals.
    const AlgebraicWeight weight(0.0, 0.0, alfa, beta, kind);
    const EndMoments lower = moments_of(weight.lower), upper = moments_of(weight.upper).mirrored();
    std::copy_n(lower.plain, 25, ma);
    std::copy_n(upper.plain, 25, mb);
    // Without a logarithm at an end, the array for it is left as it was.
    if (weight.lower.logarithm) std::copy_n(lower.logarithmic, 25, la);
    if (weight.upper.logarithm) std::copy_n(upper.logarithmic, 25, lb);
}

void d01ajz(Xel_Integrand f, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
            Integer* fun_count)
{
    // The count that apply_to returns is dropped, as fun_count already has it.
    apply_to(f, {result, abserr, resabs, resasc, fun_count}, kronrod(kronrod_21, a, b));
}

void d01sjz(Xel_IntegrandWithComm f, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
            Integer* fun_count, Xel_Comm* comm)
{
    apply_to({f, comm}, {result, abserr, resabs, resasc, fun_count}, kronrod(kronrod_21, a, b));
}

void d01akz(Xel_Integrand f, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
            Integer* fun_count)
{
    apply_to(f, {result, abserr, resabs, resasc, fun_count}, kronrod(kronrod_61, a, b));
}

void d01skz(Xel_IntegrandWithComm f, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
            Integer* fun_count, Xel_Comm* comm)
{
    apply_to({f, comm}, {result, abserr, resabs, resasc, fun_count}, kronrod(kronrod_61, a, b));
}

void d01apz(Xel_Integrand f, Xel_WeightFunction w, double p1, double p2, double p3, double p4, Integer kp, double a,
            double b, double* result, double* abserr, double* resabs, double* resasc, Integer* fun_count)
{
    apply_to(f, {result, abserr, resabs, resasc, fun_count}, weighted(w, p1, p2, p3, p4, kp, a, b));
}

void d01spz(Xel_IntegrandWithComm f, Xel_WeightFunction w, double p1, double p2, double p3, double p4, Integer kp,
            double a, double b, double* result, double* abserr, double* resabs, double* resasc, Integer* fun_count,
            Xel_Comm* comm)
{
    apply_to({f, comm}, {result, abserr, resabs, resasc, fun_count}, weighted(w, p1, p2, p3, p4, kp, a, b));
}

// inf is cast to a Range without a test, so the caller must pass a value that Range knows.
void d01amz(Xel_Integrand f, double boun, Integer inf, double a, double b, double* result, double* abserr,
            double* resabs, double* resasc, Integer* fun_count)
{
    apply_to(f, {result, abserr, resabs, resasc, fun_count},
             [=](Integrand& g) { return apply_infinite_rule(g, Range{inf}, boun, a, b); });
}

void d01smz(Xel_IntegrandWithComm f, double boun, Integer inf, double a, double b, double* result, double* abserr,
            double* resabs, double* resasc, Integer* fun_count, Xel_Comm* comm)
{
    apply_to({f, comm}, {result, abserr, resabs, resasc, fun_count},
             [=](Integrand& g) { return apply_infinite_rule(g, Range{inf}, boun, a, b); });
}

// rows_used goes both ways: it tells the table how many rows of moments are already filled, and
// gets the new count after the rule. It must be set before the first call and handed on unchanged
// with the same moments.
void d01anw(Xel_Integrand f, double a, double b, double omega, Integer trig, Integer lev, Integer max_rows,
            Integer /*reuse*/, double* result, double* abserr, Integer* nev, double* absint, double* dev,
            Integer* rows_used, double moments[], Integer* fun_count)
{
    *nev = apply_to(f, {result, abserr, absint, dev, fun_count},
                    trigonometric(a, b, omega, trig, lev, MomentTable(moments, max_rows, *rows_used), rows_used));
}

void d01snw(Xel_IntegrandWithComm f, double a, double b, double omega, Integer trig, Integer lev, Integer max_rows,
            Integer /*reuse*/, double* result, double* abserr, Integer* nev, double* absint, double* dev,
            Integer* rows_used, double moments[], Integer* fun_count, Xel_Comm* comm)
{
    *nev = apply_to({f, comm}, {result, abserr, absint, dev, fun_count},
                    trigonometric(a, b, omega, trig, lev, MomentTable(moments, max_rows, *rows_used), rows_used));
}

// a and b are the ends that the weight belongs to, lo and hi those of the piece to integrate. This
// rule reports no integral of |f|, hence the null address.
void d01apx(Xel_Integrand f, double a, double b, double lo, double hi, double alfa, double beta, const double ma[],
            const double mb[], const double la[], const double lb[], double* result, double* abserr, double* resasc,
            Integer kind, Integer* nev, Integer* fun_count)
{
    apply_algebraic(f, {a, b, alfa, beta, kind}, lo, hi, ma, mb, la, lb, nev,
                    {result, abserr, nullptr, resasc, fun_count});
}

void d01spx(Xel_IntegrandWithComm f, double a, double b, double lo, double hi, double alfa, double beta,
            const double ma[], const double mb[], const double la[], const double lb[], double* result, double* abserr,
            double* resasc, Integer kind, Integer* nev, Integer* fun_count, Xel_Comm* comm)
{
    apply_algebraic({f, comm}, {a, b, alfa, beta, kind}, lo, hi, ma, mb, la, lb, nev,
                    {result, abserr, nullptr, resasc, fun_count});
}

// Neither resabs nor resasc is reported; what the deviation tells reaches the caller only through
// rule_flag.
void d01aqy(Xel_Integrand f, double a, double b, double c, double* result, double* abserr, Integer* rule_flag,
            Integer* nev, Integer* fun_count)
{
    apply_principal_value(f, a, b, c, rule_flag, nev, {result, abserr, nullptr, nullptr, fun_count});
}

void d01sqy(Xel_IntegrandWithComm f, double a, double b, double c, double* result, double* abserr, Integer* rule_flag,
            Integer* nev, Integer* fun_count, Xel_Comm* comm)
{
    apply_principal_value({f, comm}, a, b, c, rule_flag, nev, {result, abserr, nullptr, nullptr, fun_count});
}
