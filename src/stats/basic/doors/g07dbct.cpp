// g07dbc: M-estimates of location and scale.
#include "frame/report.hpp"
#include "stats/basic/robust_location.hpp"
#include "xel/g07.h"

using namespace xel::stats;

namespace {

// Estimates location and scale by iteration. g07dbc checks its arguments, bounds_suit checks the
// constants the chosen psi function uses, and estimate_location improves the starting values.
// Those come from the caller or, failing a positive sigma, from the median and the median absolute
// deviation.
bool bounds_suit(const xel::Report& report, const Psi& psi, double dchi)
{
    // Indexed by psi.kind, so the order must match the Xel_PsiFun values counted from Xel_Lsq.
    constexpr const char* names[] = {"Xel_Lsq", "Xel_HuberFun", "Xel_HampelFun", "Xel_AndrewFun", "Xel_TukeyFun"};
    const char* const name = names[psi.kind];
    // Equal constants pass; a NaN is refused.
    const auto in_order = [&](const char* low, double a, const char* high, double b, const char* constraint) {
        if (a <= b) return true;
        return report.refuse<XE_2_REAL_ENUM_ARG_CONS>(low, a, high, b, "psifun", name, constraint);
    };
    if (psi.kind == Psi::huber && !(psi.c > 0.0))
        return report.refuse<XE_REAL_ENUM_ARG_CONS>("c", psi.c, "psifun", name, "c>0, psifun=Xel_HuberFun");
    if (psi.kind == Psi::hampel) {
        if (!(psi.h1 >= 0.0))
            return report.refuse<XE_REAL_ENUM_ARG_CONS>("h1", psi.h1, "psifun", name, "h1>=0, psifun=Xel_HampelFun");
        // Some may be zero, but not all three.
        if (psi.h1 == 0.0 && psi.h2 == 0.0 && psi.h3 == 0.0)
            return report.refuse<XE_3_REAL_ENUM_ARG_CONS>("h1", psi.h1, "h2", psi.h2, "h3", psi.h3, "psifun", name,
                                                          "h1=h2=h3 != 0.0, psifun=Xel_HampelFun");
        // The middle test decides which pair is named: for 2, 3, 1 it reports h1 against h3 before
        // h2 against h3 is reached.
        if (!in_order("h1", psi.h1, "h2", psi.h2, "h1<=h2, psifun=Xel_HampelFun") ||
            !in_order("h1", psi.h1, "h3", psi.h3, "h1<=h3, psifun=Xel_HampelFun") ||
            !in_order("h2", psi.h2, "h3", psi.h3, "h2<=h3, psifun=Xel_HampelFun"))
            return false;
    }
    // Least squares does without dchi, so any value passes there.
    if (psi.kind != Psi::least_squares && !(dchi > 0.0))
        return report.refuse<XE_REAL_ENUM_ARG_CONS>("dchi", dchi, "psifun", name, "dchi>0, psifun!=Xel_Lsq");
    return true;
}

}  // namespace

void g07dbc(Xel_SigmaEst sigma_est, Integer n, const double x[], Xel_PsiFun psifun, double c, double h1, double h2,
            double h3, double dchi, double* theta, double* sigma, Integer maxit, double tol, double rs[], Integer* nit,
            double sorted[], XelError* fail)
{
    const xel::Report report("g07dbc", fail);
    if (!report.above("n", n, 1) || !report.above("tol", tol, 0.0, "0.0") || !report.above("maxit", maxit, 0) ||
        !report.one_of("sigma_est", sigma_est, {Xel_SigmaSimul, Xel_SigmaBypas}) ||
        !report.one_of("psifun", psifun, {Xel_Lsq, Xel_HuberFun, Xel_HampelFun, Xel_AndrewFun, Xel_TukeyFun}))
        return;
    // Needs n above 1, checked above. Equal values have no spread to estimate a scale from.
    if (std::all_of(x + 1, x + n, [x](double value) { return value == x[0]; }))
        return report.error<XE_ALL_ELEMENTS_EQUAL>("x");
    const Psi psi{psifun - Xel_Lsq, c, h1, h2, h3};
    if (!bounds_suit(report, psi, dchi)) return;

    LocationEstimates estimates{*theta, *sigma, rs};
    // Zero, negative or NaN sigma asks for a start from the data, which replaces the caller's
    // theta as well. With a positive sigma both are kept and sorted is not filled.
    if (!(*sigma > 0.0)) {
        const MedianAndDeviation start = median_and_deviation(n, x, sorted);
        estimates.location = start.median;
        estimates.scale = start.deviation / upper_quartile;
    }
    const LocationProblem problem{n, x, psi, dchi, sigma_est == Xel_SigmaSimul, tol, maxit};
    // The estimates are updated in place and copied out before the code is reported, so they are
    // set even on an error.
    const Integer code = estimate_location(problem, estimates);
    *theta = estimates.location;
    *sigma = estimates.scale;
    *nit = estimates.steps;
    // Split off because this message needs maxit as an argument.
    if (code == XE_TOO_MANY) report.error<XE_TOO_MANY>(maxit);
    else report.conclude(code);
}
