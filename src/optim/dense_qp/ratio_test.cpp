#include "optim/dense_qp/ratio_test.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "optim/dense_qp/tolerances.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {
namespace {

constexpr double none = std::numeric_limits<double>::infinity();

// A constraint as the move meets it.
struct Encounter {
    std::ptrdiff_t constraint;
    double speed;       // the change of its value, for a step of length 1
    double squareness;  // the same relative to the lengths of p and of its row
    bool upwards;
    double ahead;   // distance of the bound that the move takes it to; infinite when there is none, or when the
                    // constraint is violated there already
    double behind;  // of the bound that it comes back to, when it is violated there
    bool returns;
};

template <class Meet>
void for_each_encounter(const LinearConstraints& constraints, const Integer state[], const Move& move, bool backwards,
                        Meet meet)
{
    // As far as rounding errors tell.
    const double parallel = eps_09 * move.pnorm;
    for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
        if (state[j] > state::free) continue;
        const double change = constraints.value(j, move.p, move.ap), speed = std::fabs(change);
        const double length = j < constraints.n ? 1.0 : 1.0 + constraints.anorm[j - constraints.n];
        if (!(speed > parallel * length)) continue;

        const double value = constraints.value(j, move.x, move.ax);
        const bool upwards = (change > 0.0) != backwards;
        const double to_lower = value - constraints.bl[j], to_upper = constraints.bu[j] - value;
        const bool blocked = state[j] != (upwards ? state::above : state::below) &&
                             (upwards ? constraints.has_upper(j) : constraints.has_lower(j));
        meet(Encounter{j, speed, speed / (length * move.pnorm), upwards,
                       blocked ? (upwards ? to_upper : to_lower) : none, upwards ? -to_lower : -to_upper,
                       state[j] == (upwards ? state::below : state::above)});
    }
}

// The steps that the tolerances allow: to the first satisfied constraint, and to the first or last violated one.
struct RelaxedSteps {
    double blocked, returned;
    std::ptrdiff_t blocking = -1, returning = -1;
};

RelaxedSteps relaxed_steps(const LinearConstraints& constraints, const Integer state[], const Move& move, double limit,
                           bool first_violated, bool backwards)
{
    RelaxedSteps found{limit, first_violated ? limit : 0.0};
    for_each_encounter(constraints, state, move, backwards, [&](const Encounter& met) {
        const double tolerance = constraints.tolerance(met.constraint), longest = limit * met.speed;
        const double ahead = met.ahead + tolerance;
        if (std::fabs(ahead) < longest && ahead < found.blocked * met.speed) {
            found.blocked = ahead / met.speed;
            found.blocking = met.constraint;
        }
        const double behind = met.behind - tolerance;
        if (met.returns && std::fabs(behind) < longest &&
            (first_violated ? behind < found.returned * met.speed : behind > found.returned * met.speed)) {
            found.returned = behind / met.speed;
            found.returning = met.constraint;
        }
    });
    return found;
}

// Among the constraints that are reached before any tolerance is used up, the one that p meets most squarely.
struct Choice {
    NearestConstraint nearest;
    double squareness = 0.0;
};

Choice find_blocking(const LinearConstraints& constraints, const Integer state[], const Move& move, double limit,
                     const RelaxedSteps& relaxed)
{
    Choice blocking{{limit, relaxed.blocked, relaxed.blocking, false}};
    for_each_encounter(constraints, state, move, false, [&](const Encounter& met) {
        if (met.ahead < none && (met.ahead <= relaxed.blocked * met.speed || met.constraint == relaxed.blocking) &&
            met.squareness > blocking.squareness)
            blocking = {{met.ahead / met.speed, relaxed.blocked, met.constraint, !met.upwards}, met.squareness};
    });
    return blocking;
}

}  // namespace

NearestConstraint find_nearest(const LinearConstraints& constraints, const Integer state[], const Move& move,
                               double limit, bool infeasible, bool first_violated)
{
    const RelaxedSteps relaxed = relaxed_steps(constraints, state, move, limit, first_violated, false);
    Choice blocking = find_blocking(constraints, state, move, limit, relaxed);
    if (infeasible) {
        Choice returning{{first_violated ? limit : 0.0, relaxed.returned, relaxed.returning, false}};
        for_each_encounter(constraints, state, move, false, [&](const Encounter& met) {
            const double reach = relaxed.returned * met.speed;
            if (!met.returns || !(met.squareness > returning.squareness) ||
                !((first_violated ? met.behind <= reach : met.behind >= reach) || met.constraint == relaxed.returning))
                return;
            const bool within = met.speed >= 1.0 || met.behind < limit * met.speed;
            returning = {{within ? met.behind / met.speed : limit, relaxed.returned, met.constraint, met.upwards},
                         met.squareness};
        });
        if (returning.nearest.constraint >= 0 && (returning.nearest.step < blocking.nearest.step ||
                                                  (!first_violated && returning.nearest.step <= relaxed.blocked &&
                                                   blocking.squareness <= returning.squareness)))
            return returning.nearest;
    }
    if (blocking.nearest.constraint < 0) return {limit, limit, -1, false};
    double& step = blocking.nearest.step;
    if (step < 0.0) {
        // Slightly outside of the bound already: back to it, but not past another one.
        const double back = relaxed_steps(constraints, state, move, limit, first_violated, true).blocked;
        step = -std::min(back, -step);
    }
    return blocking.nearest;
}

NearestConstraint find_nearest_ahead(const LinearConstraints& constraints, const Integer state[], const Move& move,
                                     double limit, bool infeasible, bool first_violated, double progress)
{
    const RelaxedSteps relaxed = relaxed_steps(constraints, state, move, limit, first_violated, false);
    NearestConstraint nearest = find_blocking(constraints, state, move, limit, relaxed).nearest;
    if (infeasible) {
        double squarest = 0.0;
        for_each_encounter(constraints, state, move, false, [&](const Encounter& met) {
            if (met.returns) squarest = std::max(squarest, met.squareness);
        });
        NearestConstraint returning{first_violated ? limit : 0.0, relaxed.blocked, -1, false};
        for_each_encounter(constraints, state, move, false, [&](const Encounter& met) {
            const double reach = returning.step * met.speed;
            if (met.returns &&
                (first_violated ? met.behind <= reach : met.squareness >= 0.001 * squarest && met.behind > reach))
                returning = {met.behind / met.speed, relaxed.blocked, met.constraint, met.upwards};
        });
        if (returning.constraint >= 0 && returning.step <= relaxed.blocked) nearest = returning;
    }
    if (nearest.constraint < 0) return {limit, limit, -1, false};
    const double speed = std::fabs(constraints.value(nearest.constraint, move.p, move.ap));
    nearest.step = std::max(nearest.step, progress / speed);
    return nearest;
}

}  // namespace xel::optim
