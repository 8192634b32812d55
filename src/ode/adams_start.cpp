#include "ode/adams_start.hpp"

namespace xel::ode {
namespace {

// The shape of the next perturbation: along a given direction, or of a given size in each component.
enum Kind : Integer { along_slopes = 1, along_weights = 2, by_changes = 3, by_weights = 4 };
bool has_direction(Integer kind) { return kind == along_slopes || kind == by_changes; }

// Zero goes down.
double with_sign_of(double size, double sign) { return sign > 0.0 ? std::fabs(size) : -std::fabs(size); }

}  // namespace

AdamsRequest AdamsStart::begin(double& t, double b)
{
    s_.a = t;
    s_.dx = b - t;
    s_.abs_dx = std::fabs(s_.dx);
    s_.power = 2.0 / (order_ + 1);
    s_.relper = std::pow(tiniest_, 0.375);
    s_.ynorm = norm(at_.y);
    const double size = std::fabs(t);
    s_.da = with_sign_of(std::max(std::min(s_.relper * size, s_.abs_dx), 100.0 * tiniest_ * size), s_.dx);
    if (s_.da == 0.0) s_.da = s_.relper * s_.dx;
    t = s_.a + s_.da;
    return AdamsRequest::start_slopes;
}

AdamsRequest AdamsStart::go_on(AdamsRequest answered, double& t, double& h)
{
    if (answered == AdamsRequest::start_slopes) take_slopes_ahead();
    else if (take_perturbed_slopes(answered)) {
        h = step();
        return AdamsRequest::none;
    }
    return perturb(t);
}

void AdamsStart::take_slopes_ahead()
{
    double *const ahead = at_.spread, *const here = at_.slopes, *const difference = at_.perturbed;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        ahead[j] = at_.slopes_ahead[j] / weight(j);
        here[j] = at_.yp[j] / weight(j);
        difference[j] = ahead[j] - here[j];
    }
    const double change = norm(difference);
    s_.dfdxb = change < big_ * std::fabs(s_.da) ? change / std::fabs(s_.da) : big_;
    s_.ypnorm = norm(here);
    s_.fbnd = std::max(s_.ypnorm, norm(ahead));

    s_.icase = s_.ypnorm == 0.0 ? along_weights : along_slopes;
    std::copy_n(at_.yp, n_, at_.spread);
    std::copy_n(s_.ypnorm == 0.0 ? at_.weights : at_.yp, n_, at_.slopes);
    s_.dfdub = 0.0;
    s_.lk = static_cast<Integer>(std::min<std::ptrdiff_t>(n_ + 1, 3));
    s_.kk = 0;
}

AdamsRequest AdamsStart::perturb(double& t)
{
    ++s_.kk;
    const double* const direction = at_.slopes;
    s_.ypnorm = norm(direction);
    s_.dely = with_sign_of(1.0, s_.dx);
    if (has_direction(s_.icase)) {
        double size = s_.abs_dx;
        const double least = s_.relper * s_.ynorm;
        if (size * s_.ypnorm < least) size = least < big_ * s_.ypnorm ? least / s_.ypnorm : big_;
        for (std::ptrdiff_t j = 0; j < n_; ++j)
            if (std::fabs(size * direction[j]) > at_.weights[j]) size = std::fabs(at_.weights[j] / direction[j]);
        s_.dely = with_sign_of(size, s_.dx);
    }
    for (std::ptrdiff_t j = 0; j < n_; ++j) at_.perturbed[j] = at_.y[j] + s_.dely * direction[j];
    t = s_.kk == 2 ? s_.a + s_.da : s_.a;
    return s_.kk == 2 ? AdamsRequest::start_moved : AdamsRequest::start_perturbed;
}

// True when the slopes have been looked at often enough.
bool AdamsStart::take_perturbed_slopes(AdamsRequest answered)
{
    const double* const before = answered == AdamsRequest::start_moved ? at_.slopes_ahead : at_.yp;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        at_.perturbed[j] = at_.slopes[j] - before[j];
        at_.slopes[j] /= weight(j);
    }
    s_.fbnd = std::max(s_.fbnd, norm(at_.slopes));
    const double change = norm(at_.perturbed);
    if (change != 0.0) {
        const double distance = std::fabs(s_.dely) * s_.ypnorm;
        if (!(change < big_ * distance)) {
            s_.dfdub = big_;
            return true;
        }
        s_.dfdub = std::max(s_.dfdub, change / distance);
    }
    if (s_.kk == s_.lk) return true;
    choose_direction(change);
    return false;
}

void AdamsStart::choose_direction(double change)
{
    s_.icase = s_.kk == s_.lk - 1 ? by_weights : by_changes;
    double* const direction = at_.slopes;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        double dy = std::fabs(at_.perturbed[j]);
        if (s_.icase == by_weights) dy = std::max(s_.relper * std::fabs(at_.y[j]), at_.weights[j]);
        else if (dy == 0.0) dy = std::max(change, at_.weights[j]);
        if (at_.spread[j] == 0.0) at_.spread[j] = direction[j];
        direction[j] = at_.spread[j] < 0.0 ? -dy : dy;
    }
}

double AdamsStart::step() const
{
    double h = s_.abs_dx;
    const double change = s_.dfdxb + s_.dfdub * s_.fbnd;  // bounds the second derivative
    const double rate = change == 0.0 ? s_.fbnd : std::sqrt(0.5 * change);
    if (rate * h > 1.0) h = 1.0 / rate;
    if (h * s_.dfdub > 1.0) h = 1.0 / s_.dfdub;
    h = std::max(h, 100.0 * tiniest_ * std::fabs(s_.a));
    if (h == 0.0) h = tiniest_ * std::fabs(s_.a + s_.dx);
    return with_sign_of(h, s_.dx);
}

}  // namespace xel::ode
