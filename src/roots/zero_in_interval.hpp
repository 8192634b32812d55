// A zero of a function in an interval, for both forms of the caller's function.
#pragma once

#include <cmath>

#include "frame/report.hpp"
#include "roots/bracketing.hpp"

namespace xel::roots {

// Tests f at a and then at b, then alternates: the search proposes a point, f is evaluated there,
// and the value feeds the next advance, until it is small enough or the search ends.
template <class F>
void find_zero(const Report& report, double a, double b, double* x, F f, double xtol, double ftol)
{
    report.errnum(0);
    if (!report.above("xtol", xtol, 0.0, "0.0")) return;
    // A NaN at either end fails both comparisons and is refused too.
    if (!(a < b || a > b)) return report.error<XE_2_REAL_ARG_EQ>("a", a, "b", b, "a", "b");

    // With ftol = 0 only the second test can accept an exact zero.
    const auto small_enough = [=](double value) { return std::fabs(value) < ftol || value == 0.0; };
    *x = a;
    BracketingSearch search{};
    search.c = f(a);
    if (small_enough(search.c)) return report.success();
    *x = b;
    double fx = f(b);

    Resume resume = Resume::start_with_values;
    double point = b, other = a;
    while (!small_enough(fx)) {
        const Bracketing outcome = search.advance(resume, {xtol, ZeroTolerance::absolute}, point, other, fx);
        // Here x keeps its value from before this advance; the exits below leave the new point in
        // it.
        if (outcome == Bracketing::same_signs) return report.error<XE_FUNC_END_VAL>("a", "b", "a");
        *x = point;
        if (outcome == Bracketing::probable_pole) return report.error<XE_PROBABLE_POLE>("[a,b]");
        if (outcome == Bracketing::no_improvement) return report.error<XE_XTOL_TOO_SMALL>(xtol);
        if (resume == Resume::ended) break;
        fx = f(point);
    }
    report.success();
}

}  // namespace xel::roots
