#include "optim/sparse_qp/ratio_test.hpp"

#include <algorithm>
#include <cmath>
#include <span>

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
        if (!(distance <= whole)) continue;  // an earlier run may have left it there, with a larger tolerance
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

namespace {

// Which variable ends a step: first how far all could go if each kept to its bound but for the tolerance
// (find_longest), then, of those that get to their bounds within that, the one whose rate makes the best pivot
// (choose_blocking).
class RatioTest {
public:
    RatioTest(const Program& program, std::span<const VariableMove> moves, bool infeasible, const StepRules& rules)
        : p_(program), moves_(moves), infeasible_(infeasible), rules_(rules), tolerance_(rules.tolerance.now)
    {
    }
    StepLimit run()
    {
        find_longest();
        choose_blocking();
        return limit();
    }

private:
    void find_longest();
    void choose_blocking();
    StepLimit limit() const;

    // How far the variable is beyond its upper bound, or its lower one.
    double above(const VariableMove& move) const { return p_.x[move.variable] - p_.upper[move.variable]; }
    double below(const VariableMove& move) const { return p_.lower[move.variable] - p_.x[move.variable]; }
    // To the bound that the variable moves to, and to the one that it moves from.
    double distance_ahead(const VariableMove& move) const { return move.rate > 0.0 ? -above(move) : -below(move); }
    double way_back(const VariableMove& move) const { return move.rate > 0.0 ? below(move) : above(move); }
    // Whether the variable is beyond the bound that it moves to: it can't stop there.
    bool is_beyond(const VariableMove& move) const { return infeasible_ && -distance_ahead(move) > tolerance_; }
    // Whether it is beyond the bound that it moves from, where it may stop when it comes back.
    bool comes_back(const VariableMove& move) const { return infeasible_ && way_back(move) > tolerance_; }

    // What follows from other moves bears their rounding errors. What moves by itself is exact, however slow it is in
    // its units.
    bool follows(const VariableMove& move) const { return move.position < rules_.following; }
    bool moves_on(const VariableMove& move) const
    {
        return std::fabs(move.rate) > (follows(move) ? rules_.smallest_rate : 0.0);
    }
    // Rounding errors promised a gain where all infeasible variables lag behind, and would do so again after the step.
    bool gains_nothing() const { return some_lag_ && !some_move_; }

    const Program& p_;
    const std::span<const VariableMove> moves_;
    const bool infeasible_;
    const StepRules& rules_;
    const double tolerance_;

    double longest_ = rules_.longest;
    double fastest_back_ = 0.0;
    bool some_move_ = false, some_lag_ = false;  // of the infeasible variables; the latter too slowly to count
    const VariableMove *hit_ = nullptr,
                       *back_ = nullptr;  // what could block: at the bound ahead, or coming back to one
    double back_step_ = 0.0;
};

void RatioTest::find_longest()
{
    for (const VariableMove& move : moves_) {
        const double rate = std::fabs(move.rate);
        if (rate > 0.0 && (is_beyond(move) || comes_back(move))) (moves_on(move) ? some_move_ : some_lag_) = true;
        if (!moves_on(move)) continue;
        if (!is_beyond(move))
            longest_ = std::min(longest_, (distance_ahead(move) + (follows(move) ? tolerance_ : 0.0)) / rate);
        if (comes_back(move)) fastest_back_ = std::max(fastest_back_, rate);
    }
}

// Of the variables that could stop within the longest step, the one that moves fastest; of those that come back, the
// last, unless it hardly moves beside the fastest: its rate becomes a pivot of the basis.
void RatioTest::choose_blocking()
{
    constexpr double hardly_moves = 0.001;
    double hit_rate = 0.0;
    for (const VariableMove& move : moves_) {
        if (!moves_on(move)) continue;
        const double rate = std::fabs(move.rate);
        if (comes_back(move) && rate >= hardly_moves * fastest_back_ && way_back(move) / rate > back_step_) {
            back_step_ = way_back(move) / rate;
            back_ = &move;
        }
        // Divided as above: beyond 5e9 a product would lose what the tolerance adds.
        if (!is_beyond(move) && rate > hit_rate && distance_ahead(move) / rate <= longest_) {
            hit_rate = rate;
            hit_ = &move;
        }
    }
}

StepLimit RatioTest::limit() const
{
    StepLimit limit{nullptr, rules_.longest, longest_, 0.0, false, false, false};
    if ((hit_ == nullptr && back_ == nullptr) || gains_nothing()) return limit;
    const bool stops_back = back_ != nullptr && (hit_ == nullptr || back_step_ <= longest_);
    const VariableMove* const blocking = stops_back ? back_ : hit_;
    const Integer j = blocking->variable;
    limit.at_lower = (blocking->rate < 0.0) != stops_back;
    limit.bound = limit.at_lower ? p_.lower[j] : p_.upper[j];
    if (!(std::fabs(limit.bound) < p_.infinity)) return limit;
    limit.blocking = blocking;
    const double exact = (limit.bound - p_.x[j]) / blocking->rate;
    const double least = follows(*blocking) ? rules_.tolerance.growth / std::fabs(blocking->rate) : 0.0;
    limit.step = std::max(exact, least);
    limit.exact = limit.step == exact;
    limit.degenerate = !(least <= exact);
    return limit;
}

}  // namespace

StepLimit find_limit(const Program& program, const VariableMove moves[], Integer count, bool infeasible,
                     const StepRules& rules)
{
    return RatioTest(program, {moves, static_cast<std::size_t>(count)}, infeasible, rules).run();
}

}  // namespace xel::optim::sparse
