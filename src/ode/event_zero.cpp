#include "ode/event_zero.hpp"

#include <algorithm>
#include <cmath>

namespace xel::ode {
namespace {

constexpr Integer most_values = 500;
constexpr Integer values_per_mean = 5;     // the search watches the mean of |f| over so many values:
constexpr Integer means_towards_pole = 5;  // at a pole it more than doubles so often in succession
constexpr Integer values_to_stall = 4;     // values in succession without a gain: some lie beyond the minimum
constexpr Integer secant_steps = 3;        // steps before their progress is measured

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
    void look_for_other_sign();
    void keep_smaller_values(double size);
    bool has_stalled(double size);
    EventZero propose();
    EventZero converge();
    double least_fall() const;
    bool secant_step(double tol);
    bool secants_are_slow();
    void exchange();

    double &b_, &fb_, &c_, &fc_;
    const EventTolerance& tolerance_;
    Xel_Adams_Zero& s_;
    bool bracketed_ = false;  // the signs at b and c are opposite
    bool fresh_ = true;       // halve the whole interval next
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
    look_for_other_sign();
    if (bracketed_) {
        s_.zf_cprev = c_;
    } else {
        keep_smaller_values(size);
        if (has_stalled(size)) return EventZero::none;
    }
    return propose();
}

bool ZeroSearch::grows_without_end(double size)
{
    s_.zf_sum += size;
    if (s_.zf_neval < s_.zf_nlast + values_per_mean) return false;
    const double mean = s_.zf_sum / values_per_mean;
    s_.zf_nlast = s_.zf_neval;
    s_.zf_ngrow = mean > 2.0 * s_.zf_avgmax ? s_.zf_ngrow + 1 : 0;
    if (s_.zf_ngrow == means_towards_pole) return true;
    s_.zf_avgmax = std::max(s_.zf_avgmax, mean);
    s_.zf_notlow = mean > 0.5 * s_.zf_avgmin;
    s_.zf_avgmin = std::min(s_.zf_avgmin, mean);
    s_.zf_sum = 0.0;
    return false;
}

void ZeroSearch::look_for_other_sign()
{
    if (differ(fc_, fb_)) {
        bracketed_ = true;
    } else if (differ(fc_, s_.zf_fa)) {
        b_ = s_.zf_a;
        fb_ = s_.zf_fa;
        bracketed_ = true;
    }
}

// Without a change of sign c is the point with the smallest |f| again, between b and zf_cprev: the minimum may lie on
// either side of it.
void ZeroSearch::keep_smaller_values(double size)
{
    const double point = c_, value = fc_;
    if (size <= std::fabs(s_.zf_fa)) {
        const bool lies_towards_b = (c_ - s_.zf_a > 0.0) != (c_ - b_ > 0.0);
        if (lies_towards_b) {
            s_.zf_cprev = b_;
            s_.zf_fcprev = fb_;
        }
        b_ = s_.zf_a;
        fb_ = s_.zf_fa;
        return;
    }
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

// Whether several values have brought no gain of a hundredth. Close to the minimum there is none to be had.
bool ZeroSearch::has_stalled(double size)
{
    if (!(std::fabs(s_.zf_half) > s_.zf_stalltol * std::fabs(c_))) return false;
    s_.zf_nstall = size < 0.99 * s_.zf_fref ? 0 : s_.zf_nstall + 1;
    if (s_.zf_nstall == values_to_stall) return true;
    s_.zf_fref = size;
    return false;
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
    const bool is_narrow = !(std::fabs(s_.zf_half) > tol);
    if (is_narrow) return converge();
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
        const bool is_pole = !(std::fabs(fc_) <= s_.zf_fmax) || std::isnan(fb_);
        if (is_pole) return EventZero::singular;
        if ((c_ > b_ ? 1.0 : -1.0) != s_.zf_orient) exchange();
        return EventZero::crossing;
    }
    s_.zf_relw = least_fall();
    return s_.zf_fmin < std::fabs(fc_) * s_.zf_relw || s_.zf_notlow ? EventZero::none : EventZero::touching;
}

// How many times smaller than at the ends |f| is where it touches zero: the more, the wider the interval was in
// relation to t.
double ZeroSearch::least_fall() const
{
    const double width = 2.0 * s_.zf_relw;
    return std::max(10.0, width > 1.0 ? 1e10 : width * 1e10);
}

// Takes a secant step. False when the middle of the bracket is the better choice.
bool ZeroSearch::secant_step(double tol)
{
    double p = (c_ - s_.zf_a) * fc_, q = s_.zf_fa - fc_;
    if (p < 0.0) {
        p = -p;
        q = -q;
    }
    s_.zf_a = c_;
    s_.zf_fa = fc_;
    if (secants_are_slow()) return false;
    const double half = s_.zf_half;
    const bool is_too_short = p <= std::fabs(q) * tol, leads_beyond_middle = !(half * q > p);
    if (is_too_short) {
        c_ += std::copysign(tol, half);
    } else if (leads_beyond_middle) {
        // Where the other end is much larger, the zero lies close to this one all the same.
        if (std::fabs(fb_) < 1000.0 * std::fabs(fc_)) return false;
        c_ += std::copysign(std::max(0.01 * std::fabs(half), tol), half);
    } else {
        c_ += p / q;
    }
    return true;
}

// Whether the secant steps have narrowed the bracket by less than three halvings would.
bool ZeroSearch::secants_are_slow()
{
    if (++s_.zf_nsec <= secant_steps) return false;
    const double half = std::fabs(s_.zf_half);
    if (8.0 * half >= s_.zf_width) return true;
    s_.zf_nsec = 0;
    s_.zf_width = half;
    return false;
}

}  // namespace

EventZero advance(const EventInterval& at, const EventTolerance& tolerance, EventZero before, Xel_Adams_Zero& search)
{
    ZeroSearch zero(at, tolerance, search);
    return before == EventZero::wanted ? zero.take_value() : zero.start();
}

}  // namespace xel::ode
