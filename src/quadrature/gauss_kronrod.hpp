// Pairs of a Gauss rule and the Kronrod rule that has its nodes and as many again, and one: the second gives the
// integral, their difference the error.
#pragma once

#include <array>
#include <cmath>

#include "quadrature/estimate.hpp"

namespace xel::quadrature {

// The nodes >= 0 from the outermost one to the centre; each stands for both signs. Every second node is one of the
// Gauss rule; the others have the Gauss weight 0.
template <int points>
struct KronrodPair {
    static constexpr int centre = points / 2;

    double node[centre + 1];
    double weight[centre + 1];
    double gauss_weight[centre + 1];
};

// The order in which the pairs of nodes are visited, and their values summed.
enum class NodeOrder { gauss_nodes_first, inwards };

using ValuePair = std::array<double, 2>;

// The values at x and y, from a function of one point or of two.
template <class Function>
ValuePair values_at(Function& f, double x, double y)
{
    if constexpr (requires { f(x, y); }) {
        return f(x, y);
    } else {
        const double first = f(x);
        return {first, f(y)};
    }
}

template <NodeOrder order = NodeOrder::gauss_nodes_first, int points, class Function>
Estimate apply_rule(const KronrodPair<points>& rule, Function&& f, double a, double b)
{
    constexpr int centre = KronrodPair<points>::centre;
    const double middle = 0.5 * (a + b), half = 0.5 * (b - a), half_length = std::abs(half);

    const double central = f(middle);
    double gauss = rule.gauss_weight[centre] * central;
    double kronrod = rule.weight[centre] * central;
    double magnitude = std::abs(kronrod);

    ValuePair value[centre];
    for (int k = 0; k < centre; ++k) {
        constexpr int gauss_pairs = centre / 2;
        const int j = order == NodeOrder::inwards ? k : k < gauss_pairs ? 2 * k + 1 : 2 * (k - gauss_pairs);
        const double offset = half * rule.node[j];
        value[j] = values_at(f, middle - offset, middle + offset);
        const double sum = value[j][0] + value[j][1];
        gauss += rule.gauss_weight[j] * sum;
        kronrod += rule.weight[j] * sum;
        magnitude += rule.weight[j] * (std::abs(value[j][0]) + std::abs(value[j][1]));
    }

    // An empty range holds nothing, even where f is infinite.
    if (half == 0.0) return {};

    const double mean = 0.5 * kronrod;
    double deviation = rule.weight[centre] * std::abs(central - mean);
    for (int j = 0; j < centre; ++j)
        deviation += rule.weight[j] * (std::abs(value[j][0] - mean) + std::abs(value[j][1] - mean));

    Estimate e{kronrod * half, std::abs((kronrod - gauss) * half), magnitude * half_length, deviation * half_length};
    // The difference overstates the error of the better rule, the more so the smaller it is.
    if (e.deviation != 0.0 && e.error != 0.0) {
        const double ratio = 200.0 * e.error / e.deviation;
        e.error = e.deviation * std::min(1.0, ratio * std::sqrt(ratio));
    }
    constexpr double rounding = 50.0 * precision;
    if (e.magnitude > smallest / rounding) e.error = std::max(rounding * e.magnitude, e.error);
    return e;
}

}  // namespace xel::quadrature
