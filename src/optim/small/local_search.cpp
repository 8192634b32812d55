#include "optim/small/local_search.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

constexpr double far = 1e6;  // beyond that nothing is near

LocalSearch::Ending LocalSearch::run()
{
    const Ending first = explore_variables();
    if (first != Ending::lower || free.count < 2) return first;
    if (!make_up_direction()) return Ending::no_change;
    search_line();
    turn_back();
    if (!function.is_stopped()) search_line();
    if (function.is_stopped()) return Ending::stopped;
    return found_f < f - errors_of_value(f) ? Ending::lower : Ending::none_lower;
}

// Prepares a search along the line through both points, from the lower one of them.
void LocalSearch::turn_back()
{
    for (std::ptrdiff_t i = 0; i < function.n; ++i) p[i] = at.x[i] - found_x[i];
    if (!(f < found_f)) return;
    std::copy_n(at.x, function.n, found_x);
    std::copy_n(at.g, function.n, found_g);
    found_f = f;
}

// Moves all variables towards their farther bounds until the function changes. With one variable that tells whether
// there is a lower point.
LocalSearch::Ending LocalSearch::explore_variables()
{
    double room = far, near = far;
    for (std::ptrdiff_t i = 0; i < function.n; ++i) {
        p[i] = 0.0;
        if (!free.is_free(i)) continue;
        const double up = free.upper[i] - at.x[i], down = at.x[i] - free.lower[i];
        p[i] = down <= up ? 1.0 : -1.0;
        room = std::min(room, std::max(up, down));
        near = std::min({far, up, down});
    }
    const auto changes_at = [&](double length) {
        for (std::ptrdiff_t i = 0; i < function.n; ++i) found_x[i] = at.x[i] + length * p[i];
        function.evaluate(found_x, found_f, found_g);
        if (!std::isfinite(found_f)) found_f = std::numeric_limits<double>::infinity();
        return std::fabs(found_f - f) >= visible_change(f);
    };
    const bool single = free.count < 2;
    bool changes = false;
    // Bounds may be closer than the usual distance, or so close that half of the room is 0, which would never grow.
    double length = std::min(function.first_distance(), 0.5 * room);
    for (; length > 0.0 && length <= room && !changes; length *= 5.0) {
        changes = changes_at(length);
        if (function.is_stopped()) return Ending::stopped;
        if (changes && (!single || found_f < f)) return Ending::lower;
    }
    if (!single) return Ending::no_change;
    const bool changes_behind = changes_at(-std::min(near, length));
    if (function.is_stopped()) return Ending::stopped;
    if (changes_behind && found_f < f) return Ending::lower;
    return changes || changes_behind ? Ending::none_lower : Ending::no_change;
}

// Makes p a direction of all free variables, in turns up and down, so that few functions are constant along it. A unit
// step stays within the bounds.
bool LocalSearch::make_up_direction()
{
    const Integer odd = free.count % 2;
    Integer k = 0;
    double sign = 1.0, weight = 0.3579;
    for (std::ptrdiff_t i = 0; i < function.n; ++i) {
        if (!free.is_free(i)) continue;
        p[i] *= sign;
        if (k++ + odd < free.count - odd) sign = -sign;
        else {  // the last two have unequal parts, as there is nobody for the odd one
            p[i] *= weight;
            weight = 1.0 - weight;
        }
    }
    double room = free.room(found_x, p, far, precision);
    negate(function.n, p);
    const double room_behind = free.room(found_x, p, far, precision);
    if (room > room_behind) negate(function.n, p);
    room = std::max(room, room_behind);
    if (!(room >= precision)) return false;
    scale(function.n, std::min(room, 1.0), p);
    return true;
}

void LocalSearch::search_line()
{
    const std::ptrdiff_t n = function.n;
    negate(n, p);
    const double room_behind = free.room(found_x, p, far, precision);
    negate(n, p);
    ExploredLine line{found_x, found_g, p, found_f, free.room(found_x, p, far, precision), room_behind};
    const double p_norm = norm(n, p);
    if (!function.find_descent(line, bounded_quotient(function.first_distance(), p_norm))) return;
    found_f = line.f;
    const DescentLine from{line.f, line.slope, norm(n, found_x), p_norm, 1.0};
    const double end = std::min(line.room, at.most_steps(p, p_norm));
    const LineOutcome found = function.search(from, from.limits(0.0, end),
                                              first_trial(found_f, expected, line.slope, end), found_x, p, found_g);
    if (!found) return;
    found_f = found.f;
    step = found.step;
}

}  // namespace xel::optim
