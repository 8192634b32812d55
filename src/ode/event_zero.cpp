#include "ode/event_zero.hpp"

#include <algorithm>
#include <cmath>

namespace xel::ode {
namespace {

constexpr Integer most_values = 500, values_per_window = 5;

bool differ(double f, double g) { return (f > 0.0) != (g > 0.0); }

class ZeroSearch {
public:
    ZeroSearch(const EventInterval& at, const EventTolerance& tolerance, Xel_Adams_Zero& s)
        : b_(at.b), fb_(at.fb), c_(at.c), fc_(at.fc), tolerance_(tolerance), s_(s)
    {
    }

    EventZero start();
    EventZero take_value();

private:
    bool grows_without_end(double size);
    EventZero classify(double size);
    EventZero propose();
    EventZero converge();
    bool secant_step(double tol);
    void exchange();

    double &b_, &fb_, &c_, &fc_;
    const EventTolerance& tolerance_;
    Xel_Adams_Zero& s_;
    bool bracketed_ = false;
    bool fresh_ = true;  // halve the whole interval next
};

EventZero ZeroSearch::start()
{
    const double first = std::fabs(fb_), second = std::fabs(fc_), width = std::fabs(b_ - c_);
    const double stall_tolerance = s_.zf_stalltol;
    s_ = {};
    s_.zf_stalltol = stall_tolerance;
    s_.zf_width = width;
    s_.zf_relw = width / std::max(std::fabs(b_), std::fabs(c_));
    s_.zf_orient = c_ > b_ ? 1.0 : -1.0;
    s_.zf_a = b_;
    s_.zf_fa = fb_;
    s_.zf_cprev = c_;
    s_.zf_fcprev = fc_;
    s_.zf_fmax = s_.zf_fref = std::max(first, second);
    s_.zf_fmin = s_.zf_avgmin = s_.zf_avgmax = std::min(first, second);
    bracketed_ = differ(fb_, fc_);
    return propose();
}

EventZero ZeroSearch::take_value()
{
    const double size = std::fabs(fc_);
    if (grows_without_end(size)) return EventZero::singular;
    fresh_ = false;
    if (differ(fc_, fb_)) {
        bracketed_ = true;
    } else if (differ(fc_, s_.zf_fa)) {
        b_ = s_.zf_a;
        fb_ = s_.zf_fa;
        bracketed_ = true;
    }
    if (!bracketed_) return classify(size);
    s_.zf_cprev = c_;
    return propose();
}

// Towards a pole the average size of the values in each window more than doubles.
bool ZeroSearch::grows_without_end(double size)
{
    s_.zf_sum += size;
    if (s_.zf_neval < s_.zf_nlast + values_per_window) return false;
    const double average = s_.zf_sum / values_per_window;
    s_.zf_nlast = s_.zf_neval;
    s_.zf_ngrow = average > 2.0 * s_.zf_avgmax ? s_.zf_ngrow + 1 : 0;
    if (s_.zf_ngrow == 5) return true;
    s_.zf_avgmax = std::max(s_.zf_avgmax, average);
    s_.zf_notlow = average > 0.5 * s_.zf_avgmin;
    s_.zf_avgmin = std::min(s_.zf_avgmin, average);
    s_.zf_sum = 0.0;
    return false;
}

// All values have one sign so far: keep the smaller ones, and watch for progress.
EventZero ZeroSearch::classify(double size)
{
    const double point = c_, value = fc_;
    if (size <= std::fabs(s_.zf_fa)) {
        b_ = s_.zf_a;
        fb_ = s_.zf_fa;
    } else {
        const bool same_side = (c_ - s_.zf_a > 0.0) == (c_ - b_ > 0.0);
        if (same_side) {
            s_.zf_cprev = point;
            s_.zf_fcprev = value;
            fresh_ = true;
        } else {
            b_ = point;
            fb_ = value;
        }
        c_ = s_.zf_a;
        fc_ = s_.zf_fa;
        s_.zf_a = point;
        s_.zf_fa = value;
    }
    if (std::fabs(s_.zf_half) > s_.zf_stalltol * std::fabs(c_)) {
        s_.zf_nstall = size < 0.99 * s_.zf_fref ? 0 : s_.zf_nstall + 1;
        if (s_.zf_nstall == 4) return EventZero::none;
        s_.zf_fref = size;
    }
    return propose();
}

void ZeroSearch::exchange()
{
    s_.zf_a = c_;
    s_.zf_fa = fc_;
    c_ = b_;
    fc_ = fb_;
    b_ = s_.zf_a;
    fb_ = s_.zf_fa;
}

EventZero ZeroSearch::propose()
{
    if (std::fabs(fc_) > std::fabs(fb_)) {
        exchange();
        s_.zf_cprev = c_;
        s_.zf_fcprev = fc_;
    }
    s_.zf_half = 0.5 * (b_ - c_);
    const double tol = tolerance_.relative * std::fabs(c_) + tolerance_.absolute;
    if (!(std::fabs(s_.zf_half) > tol)) return converge();
    if (fc_ == 0.0) return EventZero::exact;
    if (s_.zf_neval >= most_values) return EventZero::abandoned;

    if (bracketed_) {
        if (!secant_step(tol)) c_ += s_.zf_half;
    } else {
        s_.zf_a = c_;
        s_.zf_fa = fc_;
        const bool halve_all = fresh_ || s_.zf_cprev == c_;
        c_ += 0.5 * ((halve_all ? b_ : s_.zf_cprev) - c_);
    }
    ++s_.zf_neval;
    return EventZero::wanted;
}

EventZero ZeroSearch::converge()
{
    if (bracketed_) {
        if (!(std::fabs(fc_) <= s_.zf_fmax) || std::isnan(fb_)) return EventZero::singular;
        if ((c_ > b_ ? 1.0 : -1.0) != s_.zf_orient) exchange();
        return EventZero::crossing;
    }
    const double width = 2.0 * s_.zf_relw;
    const double factor = std::max(10.0, width > 1.0 ? 1e10 : width * 1e10);
    s_.zf_relw = factor;
    return s_.zf_fmin < std::fabs(fc_) * factor || s_.zf_notlow ? EventZero::none : EventZero::touching;
}

// False when the middle of the bracket is the better choice.
bool ZeroSearch::secant_step(double tol)
{
    double p = (c_ - s_.zf_a) * fc_, q = s_.zf_fa - fc_;
    if (p < 0.0) {
        p = -p;
        q = -q;
    }
    s_.zf_a = c_;
    s_.zf_fa = fc_;
    const double half = s_.zf_half;
    if (++s_.zf_nsec > 3) {
        if (8.0 * std::fabs(half) >= s_.zf_width) return false;
        s_.zf_nsec = 0;
        s_.zf_width = std::fabs(half);
    }
    if (p <= std::fabs(q) * tol) {
        c_ += std::copysign(tol, half);
    } else if (!(half * q > p)) {
        // Beyond the middle. Where the other end is much larger, the zero lies close to this one.
        if (std::fabs(fb_) < 1000.0 * std::fabs(fc_)) return false;
        c_ += std::copysign(std::max(0.01 * std::fabs(half), tol), half);
    } else {
        c_ += p / q;
    }
    return true;
}

}  // namespace

EventZero advance(const EventInterval& at, const EventTolerance& tolerance, EventZero before, Xel_Adams_Zero& search)
{
    ZeroSearch zero(at, tolerance, search);
    return before == EventZero::wanted ? zero.take_value() : zero.start();
}

}  // namespace xel::ode
