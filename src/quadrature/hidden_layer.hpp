// Decays and layers beside the ends of a range that are much shorter than the range: a rule on all of it sees nothing
// of them, or only a foot that misleads the extrapolation. A peak in the middle, of which the rule sees nothing but
// its top, is such a layer for each half.
#pragma once

#include <cmath>

#include "quadrature/bisection.hpp"
#include "quadrature/integrand.hpp"

namespace xel::quadrature {

struct Layer {
    double end = 0.0, other_end = 0.0;  // of the range, or of a half of it
    double width = 0.0;                 // 0: there is no layer
    double held = 0.0;                  // what the layer holds of the integral, roughly
};
class Layers {
public:
    void add(const Layer& layer) { layers_[count_++] = layer; }
    explicit operator bool() const { return count_ > 0; }
    const Layer* begin() const { return layers_; }
    const Layer* end() const { return layers_ + count_; }

private:
    Layer layers_[4];
    int count_ = 0;
};

// A magnitude that isn't a number has seen nothing.
inline bool saw_nothing(const Outcome& outcome, Tolerance tolerance)
{
    return outcome.ending == Ending::success && !(outcome.magnitude > tolerance.absolute);
}

// Whether the first rule saw far more than was found in the end, and of one sign, unlike a wave: the top of a peak that
// the rules for the halves miss. Where the subintervals are too few, they were on their way to it.
inline bool has_lost_middle(const Outcome& outcome)
{
    constexpr double little = 0.1, nearly_all = 0.99;
    if (outcome.ending == Ending::too_few_subintervals) return false;
    return std::abs(outcome.integral) < little * outcome.magnitude &&
           std::abs(outcome.first) > nearly_all * outcome.magnitude;
}

// Whether the range may hide layers: the integrand seemed to be nothing, or what it does in the middle was lost, or the
// integration has failed, or it followed a foot to the layer at one end, beside which that of another one was nothing.
// Where rounding errors or a bad point ended it, the rules have seen all that they can.
inline bool may_hide_layers(const Outcome& outcome, double a, double b, Tolerance tolerance, Subintervals& list)
{
    constexpr double foot = 0.1;  // more of the integral than that is seen by the first rule where there is no layer
    constexpr double followed = 0.1;  // a subinterval beside the end, beside the range
    if (outcome.ending == Ending::rounding_errors || outcome.ending == Ending::bad_point) return false;
    if (outcome.ending != Ending::success) return list.limit() > 1;
    if (saw_nothing(outcome, tolerance) || has_lost_middle(outcome)) return true;
    const auto was_followed = [&](double end, double other_end) {
        list.turn_to_side_of(end, other_end);
        return list.length() < followed * std::abs(b - a);
    };
    return outcome.magnitude < foot * std::abs(outcome.integral) && (was_followed(a, b) || was_followed(b, a));
}

constexpr double narrow = 1.5e-3;     // a layer, beside a subinterval; the rules see wider ones
constexpr double wide_enough = 10.0;  // a subinterval, beside the layer in it

// The layer beside an end, if there is one: its width is the distance at which the integrand holds most, up to a factor
// of 10: more than is tolerated and than farther away, and much more than at the shortest, where a singularity holds
// most. That is only a layer where the integrand is nothing elsewhere.
inline Layer find_layer(Integrand& f, double end, double other_end, Tolerance tolerance, bool nothing_elsewhere)
{
    constexpr int decades = 16;   // below the length of the range
    constexpr double left = 0.1;  // the most that the shortest distance may hold, beside the largest
    const double range = other_end - end;
    double held = 0.0;
    Layer layer;
    for (int k = 1; k <= decades; ++k) {
        const double distance = range * std::pow(10.0, -k);
        if (end + distance == end) break;
        held = std::abs(distance * f(end + distance));
        if (std::isfinite(held) && held > layer.held) layer = {end, other_end, std::abs(distance), held};
    }
    const bool is_layer = layer.held > tolerance.absolute && layer.width < narrow * std::abs(range) &&
                          (nothing_elsewhere || held < left * layer.held);
    return is_layer ? layer : Layer{};
}

// The layers of a range, unless the integration has found a result and seen them: what they hold, or, where an error is
// left that only extrapolation has removed, their shape. In the middle singularities have that, too, but not without an
// error beside them.
inline Layers find_layers(Integrand& f, double a, double b, const Outcome& outcome, Tolerance tolerance,
                          Subintervals& list)
{
    const bool nothing = saw_nothing(outcome, tolerance);
    const double middle = 0.5 * (a + b);
    const auto is_hidden = [&](const Layer& layer) {
        list.turn_to_side_of(layer.end, layer.other_end);
        const bool is_extrapolated = layer.end != middle && list.error() > tolerance.bound(outcome.integral);
        if (is_extrapolated) return list.length() > wide_enough * layer.width;
        return layer.width < narrow * list.length() && std::abs(list.integral()) + list.error() < layer.held;
    };
    Layers layers;
    bool are_hidden = outcome.ending != Ending::success;
    const auto look_beside = [&](double end, double other_end) {
        const Layer layer = find_layer(f, end, other_end, tolerance, nothing);
        if (layer.width == 0.0) return;
        layers.add(layer);
        are_hidden = are_hidden || is_hidden(layer);
    };
    look_beside(a, b);
    look_beside(b, a);
    if (has_lost_middle(outcome)) {
        look_beside(middle, a);
        look_beside(middle, b);
    }
    return are_hidden ? layers : Layers{};
}

// Starts anew: bisects the range down to the layers. Gives the estimate for all of it, with which the integration goes
// on.
template <class Rule>
Estimate approach(Rule& rule, const Layers& layers, double a, double b, Subintervals& list)
{
    list.clear();
    list.add(a, b, rule(a, b, 0));
    double magnitude = 0.0, missed = 0.0;
    for (const Layer& layer : layers) {
        const auto turn_to_it = [&] { list.turn_to_side_of(layer.end, layer.other_end); };
        double beside_end = 0.0;
        for (turn_to_it(); list.length() > wide_enough * layer.width; turn_to_it()) {
            if (list.full()) {
                missed += layer.held;
                break;
            }
            const Bisection cut = list.bisect_unordered(rule);
            beside_end = cut.left.magnitude + cut.right.magnitude;
        }
        magnitude += beside_end;  // there is hardly anything elsewhere
    }
    list.order_by_error();
    return {list.total(), list.total_error() + missed, magnitude, no_deviation};
}

}  // namespace xel::quadrature
