#include "stats/timeseries/stable_steps.hpp"

#include <algorithm>
#include <cmath>

#include "stats/timeseries/autocorrelations.hpp"

namespace xel::stats {
namespace {

// Distances of partial autocorrelations from -1 and 1, which have no unit.
constexpr double width_of_edge = 0.1;    // from 0.05 to 0.2 all does as well
constexpr double least_distance = 1e-8;  // the likelihood goes with its square, of which nothing is left here

// In place. Those nearer to the edge than `distance` are put there; whether there were any.
bool find_partial_autocorrelations(Integer order, double distance, double c[])
{
    bool were_near = false;
    for (Integer j = order; j-- > 0;) {
        were_near = were_near || !(std::fabs(c[j]) <= 1.0 - distance);
        c[j] = std::clamp(c[j], distance - 1.0, 1.0 - distance);
        lower_order(j, c[j], c);
    }
    return were_near;
}

// The coordinate of a that steps lead through, and back.
double bend(double a)
{
    const double distance = 1.0 - std::fabs(a);
    if (distance >= width_of_edge) return a;
    return std::copysign(1.0 - width_of_edge * (1.0 + std::log(distance / width_of_edge)), a);
}
double straighten(double u)
{
    const double beyond = std::fabs(u) - (1.0 - width_of_edge);
    return beyond <= 0.0 ? u : std::copysign(1.0 - width_of_edge * std::exp(-beyond / width_of_edge), u);
}
double slope_of_straightened(double a) { return std::min(1.0, (1.0 - std::fabs(a)) / width_of_edge); }

}  // namespace

bool take_stable_step(Integer order, const double from[], const double step[], double to[])
{
    constexpr double least_rest = 0.4;  // of the distance from the edge; from 0.3 to 0.5 all does as well
    bool whole = true;
    std::copy_n(from, order, to);
    find_partial_autocorrelations(order, least_distance, to);
    for (Integer j = 0; j < order; ++j) {
        const double a = straighten(bend(to[j]) + step[j]), rest = least_rest * (1.0 - std::fabs(to[j]));
        whole = whole && 1.0 - std::fabs(a) >= rest;
        const double farthest = 1.0 - std::max(rest, least_distance);
        to[j] = std::clamp(a, -farthest, farthest);
        raise_order(j, to[j], to);
    }
    return whole;
}

void find_step_directions(Integer order, const double c[], double directions[], double work[])
{
    std::copy_n(c, order, work);
    find_partial_autocorrelations(order, least_distance, work);
    for (Integer j = 0; j < order; ++j) {
        // work holds the j coefficients that a_1, ..., a_j make, and behind them the others of these numbers.
        const double a = work[j], slope = slope_of_straightened(a);
        for (Integer i = 0; i < j; ++i) {
            directions[i * order + j] = 0.0;
            raise_order(j, a, directions + i * order);
        }
        double* const own = directions + j * order;
        for (Integer i = 0; i < j; ++i) own[i] = -slope * work[j - 1 - i];
        own[j] = slope;
        raise_order(j, a, work);
    }
}

bool take_off_edge(Integer order, double c[], double work[])
{
    constexpr double little = 1e-3;  // enough for the likelihood to differ by more than rounding errors
    std::copy_n(c, order, work);
    if (!find_partial_autocorrelations(order, little, work)) return false;
    for (Integer j = 0; j < order; ++j) raise_order(j, work[j], work);
    std::copy_n(work, order, c);
    return true;
}

}  // namespace xel::stats
