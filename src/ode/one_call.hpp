// What the solvers share that integrate over a range in one call: their arguments, the points of output, and the
// function that ends the integration.
#pragma once

#include <limits>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "ode/system.hpp"

namespace xel::ode {

using StopFunction = CallersFunction<double(Integer, double, const double[])>;
using OutputFunction = CallersFunction<void(Integer, double*, const double[])>;

// The range, the tolerance, and the functions that look on.
struct OneCall {
    Integer neq;
    double& x;  // the point reached
    double* y;  // the solution there
    double xend, tol;
    Xel_ErrorControl err_c;
    OutputFunction output;
    StopFunction g;  // the integration ends where it is 0

    bool is_valid(const Report& report) const
    {
        if (!report.at_least("neq", neq, 1) || !report.above("tol", tol, 0.0, "0.0")) return false;
        if (x == xend || !std::isfinite(xend - x))
            return report.refuse<XE_2_REAL_ARG_EQ>("t", x, "tend", xend, "t", "tend");
        return report.one_of("err_c", err_c, {Xel_Relative, Xel_Absolute, Xel_Mixed});
    }
    double direction() const { return xend > x ? 1.0 : -1.0; }

    double rtol() const { return err_c == Xel_Absolute ? 0.0 : tol; }
    // The absolute tolerance. A relative test needs it as a floor for components near zero, but it must not drown a
    // small tolerance, nor a solution whose unit makes all of it small. Call it before y changes.
    double atol() const { return err_c == Xel_Relative ? std::min(std::sqrt(precision), tol) * size_at_start() : tol; }

private:
    // The largest |y| at the start, at most 1; 1 also where all of y is 0, which tells nothing.
    double size_at_start() const
    {
        constexpr double least = 1e-100;  // far from where tolerances would underflow
        const double size = largest_of(neq, [this](std::ptrdiff_t i) { return y[i]; });
        return size > 0.0 ? std::clamp(size, least, 1.0) : 1.0;
    }
};

// The solvers count time from the start of the call: next to 0 numbers lie so close that a step can be as short as a
// jump of f needs it. Only the caller's functions see x.
class CallTime {
public:
    explicit CallTime(const OneCall& call) : start_(call.x), end_(call.xend) {}

    double length() const { return end_ - start_; }
    double at(double x) const { return x - start_; }
    // Never beyond the end, not even by a rounding error: f may have no value there.
    double x_at(double t) const { return std::fabs(t) < std::fabs(length()) ? start_ + t : end_; }

private:
    const double start_, end_;
};

// Points at which the caller looks at the solution; each one is chosen when the one before is handed over.
class OutputPoints {
public:
    explicit OutputPoints(const OneCall& call)
        : call_(call), f_(call.output), time_(call), x0_(call.x), dir_(call.direction())
    {
    }

    double next() const { return next_; }
    // Whether the next point is in the range, and no later than t.
    bool is_due(double t) const
    {
        return f_ && (t - time_.at(next_)) * dir_ >= 0.0 && (call_.xend - next_) * dir_ >= 0.0;
    }

    // Shows the solution y at the next point, and at the very first time the initial values. False when the point after
    // it is not ahead; behind the end of the range none is wanted.
    bool show(const double y[])
    {
        if (f_.evaluations() == 0) next_ = x0_;
        before_ = next_;
        f_(call_.neq, &next_, y);
        // A sum of steps misses the end by rounding errors, on either side, and would lose the last point.
        constexpr double next_to_nothing = 1e-6;  // beside the way from the point before
        if (std::fabs(next_ - call_.xend) < next_to_nothing * std::fabs(next_ - before_)) next_ = call_.xend;
        if (before_ == call_.xend) next_ = dir_ * std::numeric_limits<double>::infinity();
        return (next_ - before_) * dir_ > 0.0;
    }
    void report_fault(const Report& report) const
    {
        const Integer calls = f_.evaluations();
        if (next_ == before_) report.error<XE_XSOL_NOT_RESET>(calls);
        else if (calls == 1) report.error<XE_XSOL_SET_WRONG>(x0_, call_.xend, next_);
        else report.error<XE_XSOL_INCONSIST>(calls, before_, call_.xend, next_);
    }

private:
    const OneCall& call_;
    OutputFunction f_;
    const CallTime time_;
    const double x0_, dir_;
    double next_ = 0.0, before_ = 0.0;
};

}  // namespace xel::ode
