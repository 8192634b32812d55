#include "optim/sparse_qp/ratio_test.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {

Integer WorkingTolerance::reset(const Program& p, Integer iteration)
{
    constexpr double visible = eps_067;
    Integer moved = 0;
    reset_at = iteration;
    for (Integer j = 0; j < p.a.variables(); ++j) {
        if (!is_nonbasic(p.status[j])) continue;
        const double below = std::fabs(p.x[j] - p.lower[j]), above = std::fabs(p.x[j] - p.upper[j]);
        const double distance = std::min(below, above);
        if (!(distance <= now)) continue;
        p.x[j] = below <= above ? p.lower[j] : p.upper[j];
        moved += distance > visible;
    }
    now = start;
    return moved;
}

Integer WorkingTolerance::reset_at_optimum(const Program& program, Integer iteration, bool feasible)
{
    if (iteration == reset_at || resets[feasible] >= 2) return 0;
    ++resets[feasible];
    return reset(program, iteration);
}

StepLimit find_limit(const Program& p, const VariableMove moves[], Integer count, bool infeasible,
                     const StepRules& rules)
{
    const double tolerance = rules.tolerance.now;
    const VariableMove* const end = moves + count;
    // Whether the variable is beyond the bound that it moves to: it can't stop there. comes_back: beyond the bound that
    // it moves from, where it may stop when it comes back.
    const auto is_beyond = [&](const VariableMove& move) {
        return infeasible && (move.rate > 0.0 ? p.x[move.variable] - p.upper[move.variable] > tolerance
                                              : p.lower[move.variable] - p.x[move.variable] > tolerance);
    };
    const auto comes_back = [&](const VariableMove& move) {
        return infeasible && (move.rate > 0.0 ? p.lower[move.variable] - p.x[move.variable] > tolerance
                                              : p.x[move.variable] - p.upper[move.variable] > tolerance);
    };
    const auto distance = [&](const VariableMove& move) {  // to the bound ahead
        return move.rate > 0.0 ? p.upper[move.variable] - p.x[move.variable]
                               : p.x[move.variable] - p.lower[move.variable];
    };

    // What follows from other moves bears their rounding errors. What moves by itself is exact, however slow it is in its
    // units.
    const auto follows = [&](const VariableMove& move) { return move.position < rules.following; };
    const auto moves_on = [&](const VariableMove& move) {
        return std::fabs(move.rate) > (follows(move) ? rules.smallest_rate : 0.0);
    };

    double longest = rules.longest, fastest_back = 0.0;
    bool some_move = false, some_lag = false;  // of the infeasible variables; the latter too slowly to count
    for (const VariableMove* move = moves; move != end; ++move) {
        const double rate = std::fabs(move->rate);
        if (rate > 0.0 && (is_beyond(*move) || comes_back(*move))) (moves_on(*move) ? some_move : some_lag) = true;
        if (!moves_on(*move)) continue;
        if (!is_beyond(*move))
            longest = std::min(longest, (distance(*move) + (follows(*move) ? tolerance : 0.0)) / rate);
        if (comes_back(*move)) fastest_back = std::max(fastest_back, rate);
    }
    // Of the variables that could stop within that, the one that moves fastest; of those that come back, the last, unless
    // it hardly moves beside the fastest: its rate becomes a pivot of the basis.
    constexpr double hardly_moves = 0.001;
    const VariableMove *hit = nullptr, *back = nullptr;
    double hit_rate = 0.0, back_step = 0.0;
    for (const VariableMove* move = moves; move != end; ++move) {
        if (!moves_on(*move)) continue;
        const double rate = std::fabs(move->rate);
        if (comes_back(*move)) {
            const double way = move->rate > 0.0 ? p.lower[move->variable] - p.x[move->variable]
                                                : p.x[move->variable] - p.upper[move->variable];
            if (rate >= hardly_moves * fastest_back && way / rate > back_step) {
                back_step = way / rate;
                back = move;
            }
        }
        // Divided as above: beyond 5e9 a product would lose what the tolerance adds.
        if (!is_beyond(*move) && rate > hit_rate && distance(*move) / rate <= longest) {
            hit_rate = rate;
            hit = move;
        }
    }

    StepLimit limit{nullptr, rules.longest, longest, 0.0, false, false, false};
    // Rounding errors promised a gain where all infeasible variables lag behind, and would do so again after the step.
    if ((hit == nullptr && back == nullptr) || (some_lag && !some_move)) return limit;
    const bool stops_back = back != nullptr && (hit == nullptr || back_step <= longest);
    const VariableMove* const blocking = stops_back ? back : hit;
    const Integer j = blocking->variable;
    limit.at_lower = (blocking->rate < 0.0) != stops_back;
    limit.bound = limit.at_lower ? p.lower[j] : p.upper[j];
    if (!(std::fabs(limit.bound) < p.infinity)) return limit;
    limit.blocking = blocking;
    const double exact = (limit.bound - p.x[j]) / blocking->rate;
    const double least = follows(*blocking) ? rules.tolerance.growth / std::fabs(blocking->rate) : 0.0;
    limit.step = std::max(exact, least);
    limit.exact = limit.step == exact;
    limit.degenerate = !(least <= exact);
    return limit;
}

}  // namespace xel::optim::sparse
