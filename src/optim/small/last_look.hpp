// A last look at the function before a point counts as its minimum. What a solver asks of the gradient and of the last
// step holds for the whole vector x. A variable with large numbers has a small slope and can be far from its place
// without showing in either. So each variable moves against its slope by a part of its own size, all at once: from a
// minimum that leads upwards. In a narrow valley that leads upwards from other points, too. There the slopes and the
// rise tell how far the function falls before, and a second look is taken where it should be lowest.
//
//     const LastLook::Verdict verdict = look.judge({n, x, g, &free}, f, negligible, diagonal, value);
//     if (verdict != LastLook::Verdict::lower) return LastLook::code_of(verdict);
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "optim/small/free_set.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

class LastLook {
public:
    struct Point {
        std::ptrdiff_t n;
        const double *x, *g;
        const FreeSet* set;  // NULL: all variables are free and have no bounds
    };
    enum class Verdict {
        minimum,
        lower,    // there is a lower point, so that the search for the minimum goes on
        stuck,    // there was one the last time, too, and the search hasn't moved since
        stopped,  // by the caller's function
    };
    // How the run ends with such a verdict; lower: it doesn't.
    static Integer code_of(Verdict verdict)
    {
        return verdict == Verdict::minimum ? XE_NOERROR : verdict == Verdict::stuck ? XW_COND_MIN : XE_USER_STOP;
    }

    // negligible: what f may fall by without need to go on. value(there, f_there) returns false when the caller's
    // function asks for an end. With a lower point, diagonal returns second derivatives: those that the function has if
    // all variables had equal shares in what it changed by beyond the promise of their slopes.
    template <class Value>
    Verdict judge(const Point& at, double f, double negligible, double diagonal[], Value&& value)
    {
        double* const there = diagonal;
        std::ptrdiff_t moved = 0;
        double promised = 0.0, f_there = 0.0;
        for (std::ptrdiff_t i = 0; i < at.n; ++i) {
            there[i] = displace(at, i);
            if (there[i] == at.x[i]) continue;  // at a bound the slope may be infinite
            ++moved;
            promised += at.g[i] * (there[i] - at.x[i]);
        }
        if (moved == 0) return Verdict::minimum;
        if (!value(there, f_there)) return Verdict::stopped;
        const double bend = 2.0 * (f_there - f - promised);
        if (!(f_there < f - negligible) && hides_fall(promised, bend, f, negligible)) {
            const double share = -promised / bend;
            for (std::ptrdiff_t i = 0; i < at.n; ++i) there[i] = at.x[i] + share * (there[i] - at.x[i]);
            if (!value(there, f_there)) return Verdict::stopped;
        }
        if (!std::isfinite(f_there) || !(f_there < f - negligible)) return Verdict::minimum;
        if (f == refuted_f_) return Verdict::stuck;
        refuted_f_ = f;
        ++refutations_;
        const double least = part * std::max(std::fabs(promised), std::fabs(f_there - f));
        spread(at, std::max(bend, least) / static_cast<double>(moved), diagonal);
        return Verdict::lower;
    }

    // The first lower point tells that what the solver knows of the Hessian is of no use, and the diagonal is better.
    bool has_found_first() const { return refutations_ == 1; }

private:
    // The part of its size by which a variable moves. At a minimum f changes by the order of its square then, which is
    // well above rounding errors.
    static constexpr double part = eps_025;

    // Whether a parabola with this slope and second derivative falls by more than a search could miss, before it rises.
    static bool hides_fall(double slope, double bend, double f, double negligible)
    {
        constexpr double several = 10.0;  // negligible falls
        const double least = std::max(several * negligible, errors_of_value(f));
        return slope < 0.0 && bend > 0.0 && slope * slope > 2.0 * bend * least;
    }

    static double distance(double x) { return part * (x != 0.0 ? std::fabs(x) : 1.0); }
    static double displace(const Point& at, std::ptrdiff_t i)
    {
        const double x = at.x[i];
        if (at.set != nullptr && !at.set->is_free(i)) return x;
        if (at.g[i] == 0.0) return x;
        const double there = x - std::copysign(distance(x), at.g[i]);
        return at.set != nullptr ? std::clamp(there, at.set->lower[i], at.set->upper[i]) : there;
    }
    static void spread(const Point& at, double share, double diagonal[])
    {
        for (std::ptrdiff_t i = 0; i < at.n; ++i) {
            const double step = distance(at.x[i]);
            diagonal[i] = share / step / step;
        }
    }

    Integer refutations_ = 0;
    double refuted_f_ = std::numeric_limits<double>::quiet_NaN();  // f where there was a lower point last
};

}  // namespace xel::optim
