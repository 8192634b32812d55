#include "optim/dense_qp/ratio_test.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "optim/dense_qp/tolerances.hpp"

namespace xel::optim {
namespace {

constexpr double none = std::numeric_limits<double>::infinity();
// How squarely p has to meet the last violated constraint beside the squarest one for the step to end there: less makes
// ill-conditioned sets, and may be nothing but rounding errors.
constexpr double squarely_enough = 0.001;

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

// The constraints outside of the working set, from first on.
struct Way {
    const LinearConstraints& constraints;
    const Integer* state;
    const Move& move;
    double limit;
    bool first_violated;
    std::ptrdiff_t first, end;

    template <class Meet>
    void for_each_encounter(bool backwards, Meet meet) const;
};

template <class Meet>
void Way::for_each_encounter(bool backwards, Meet meet) const
{
    const double parallel = eps_09 * move.pnorm;  // rounding errors may be as large
    for (std::ptrdiff_t j = first; j < end; ++j) {
        if (state[j] > state::free) continue;
        const double change = constraints.value(j, move.p, move.ap), speed = std::fabs(change);
        const double length = j < constraints.n ? 1.0 : 1.0 + constraints.anorm[j - constraints.n];
        const bool is_parallel = !(speed > parallel * length);
        if (is_parallel) continue;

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

// squarest: what best_return tells; not needed where the violated ones don't matter.
RelaxedSteps relaxed_steps(const Way& way, bool backwards, double squarest = 0.0)
{
    RelaxedSteps found{way.limit, way.first_violated ? way.limit : 0.0};
    way.for_each_encounter(backwards, [&](const Encounter& met) {
        // Most constraints lie behind the nearest one so far, and a tolerance takes them only further.
        if (!met.returns && !(met.ahead < found.blocked * met.speed)) return;
        const double tolerance = way.constraints.tolerance(met.constraint), longest = way.limit * met.speed;
        const double ahead = met.ahead + tolerance;
        if (std::fabs(ahead) < longest && ahead < found.blocked * met.speed) {
            found.blocked = ahead / met.speed;
            found.blocking = met.constraint;
        }
        const double behind = met.behind - tolerance;
        if (met.returns && std::fabs(behind) < longest &&
            (way.first_violated
                 ? behind < found.returned * met.speed
                 : met.squareness >= squarely_enough * squarest && behind > found.returned * met.speed)) {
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

Choice find_blocking(const Way& way, const RelaxedSteps& relaxed)
{
    Choice blocking{{way.limit, relaxed.blocked, relaxed.blocking, false}};
    way.for_each_encounter(false, [&](const Encounter& met) {
        if (met.ahead < none && (met.ahead <= relaxed.blocked * met.speed || met.constraint == relaxed.blocking) &&
            met.squareness > blocking.squareness)
            blocking = {{met.ahead / met.speed, relaxed.blocked, met.constraint, !met.upwards}, met.squareness};
    });
    return blocking;
}

// How squarely p meets the violated constraints that it leads back to, at best.
double best_return(const Way& way)
{
    double squarest = 0.0;
    way.for_each_encounter(false, [&](const Encounter& met) {
        if (met.returns) squarest = std::max(squarest, met.squareness);
    });
    return squarest;
}

// The violated constraint where the step may end: the first one, or the last that p meets squarely enough.
NearestConstraint find_returning(const Way& way, double squarest)
{
    NearestConstraint returning{way.first_violated ? way.limit : 0.0, way.limit, -1, false};
    way.for_each_encounter(false, [&](const Encounter& met) {
        const double reach = returning.step * met.speed;
        if (met.returns && (way.first_violated ? met.behind <= reach
                                               : met.squareness >= squarely_enough * squarest && met.behind > reach))
            returning = {met.behind / met.speed, way.limit, met.constraint, met.upwards};
    });
    return returning;
}

// The violated constraint to return to, by the rule of find_blocking: within the tolerance of the first one, or after
// that of the last one, the one that p meets most squarely.
Choice find_squarest_return(const Way& way, const RelaxedSteps& relaxed)
{
    Choice returning{{way.first_violated ? way.limit : 0.0, relaxed.returned, relaxed.returning, false}};
    way.for_each_encounter(false, [&](const Encounter& met) {
        const double reach = relaxed.returned * met.speed;
        const bool comes_in_time = way.first_violated ? met.behind <= reach : met.behind >= reach;
        if (!met.returns || !(met.squareness > returning.squareness) ||
            !(comes_in_time || met.constraint == relaxed.returning))
            return;
        const bool within = met.speed >= 1.0 || met.behind < way.limit * met.speed;
        returning = {{within ? met.behind / met.speed : way.limit, relaxed.returned, met.constraint, met.upwards},
                     met.squareness};
    });
    return returning;
}

// What both passes have found up to each constraint, line by line.
void trace_passes(const Way& way)
{
    const auto each_line = [&](auto print_findings) {
        for (std::ptrdiff_t j = 0; j < way.end; ++j) {
            if (way.state[j] > state::free) continue;
            Way part = way;
            part.end = j + 1;
            part.first = j;
            double distance = -1.0;  // the move doesn't come nearer
            part.for_each_encounter(false, [&](const Encounter& met) {
                if (met.ahead < none) distance = met.ahead;
            });
            x04aaz(Text("%5ld %4ld %14.5e %14.5e %14.5e", j, way.state[j], way.constraints.tolerance(j), distance,
                        way.constraints.value(j, way.move.p, way.move.ap)));
            part.first = 0;
            print_findings(part);
        }
    };
    const char* const heading = "    j   js       featol         res            ap";
    x04aaz(Text("\n e04mfs entered.  Pass 1.\n%s            alfap          atpmxi\n", heading));
    each_line([&](const Way& part) {
        x04aaz(Text(" %15.7e %15.7e\n", relaxed_steps(part, false).blocked, best_return(part) * way.move.pnorm));
    });
    const RelaxedSteps relaxed = relaxed_steps(way, false);
    const double squarest = best_return(way);
    x04aaz(Text("\n                  Pass 2.\n%s        jhitf     atpmxf     jhiti      alfai\n", heading));
    each_line([&](const Way& part) {
        const Choice blocking = find_blocking(part, relaxed);
        const NearestConstraint returning = find_returning(part, squarest);
        x04aaz(Text(" %4ld %15.7e %4ld %15.7e\n",
                    blocking.squareness > 0.0 ? blocking.nearest.constraint + 1 : std::ptrdiff_t{0},
                    blocking.squareness * way.move.pnorm, returning.constraint + 1, returning.step));
    });
}

// Whether a constraint only seems to change along p. One that is made up of rows in the working set does so by their
// rounding errors, times what it has of each. Solving for that is worth the time only where p hardly meets it.
bool only_seems_to_change(std::ptrdiff_t j, const WorkingSet& set, const Way& way)
{
    const LinearConstraints& constraints = way.constraints;
    const Move& move = way.move;
    const double speed = std::fabs(constraints.value(j, move.p, move.ap)) / move.pnorm;
    if (!(speed < cancelled * constraints.length(j))) return false;
    set.enter_normal(Columns::y, j, move.work);
    double* const times = move.work + set.nz();
    set.solve_transposed(times);
    double size = 0.0;
    for (std::ptrdiff_t k = 0; k < set.nactiv; ++k) size += std::fabs(times[k]) * constraints.length(set.member(k));
    return speed <= error_of_sum * size;
}

// Repeats a search until the constraint found does change, or there is none.
template <class Search>
NearestConstraint find_changing(const WorkingSet& set, const Way& way, Search search)
{
    for (;;) {
        const NearestConstraint found = search();
        const std::ptrdiff_t j = found.constraint;
        if (j < 0 || !only_seems_to_change(j, set, way)) return found;
        (j < set.n ? way.move.p[j] : way.move.ap[j - set.n]) = 0.0;
    }
}

}  // namespace

NearestConstraint find_nearest(const LinearConstraints& constraints, const WorkingSet& set, const Move& move,
                               double limit, bool infeasible, bool first_violated)
{
    const Way way{constraints, set.state, move, limit, first_violated, 0, constraints.count()};
    return find_changing(set, way, [&]() -> NearestConstraint {
        const RelaxedSteps relaxed = relaxed_steps(way, false, infeasible && !first_violated ? best_return(way) : 0.0);
        Choice blocking = find_blocking(way, relaxed);
        if (infeasible) {
            const Choice returning = find_squarest_return(way, relaxed);
            const bool comes_first = returning.nearest.step < blocking.nearest.step;
            const bool is_as_square = !first_violated && returning.nearest.step <= relaxed.blocked &&
                                      blocking.squareness <= returning.squareness;
            if (returning.nearest.constraint >= 0 && (comes_first || is_as_square)) return returning.nearest;
        }
        if (blocking.nearest.constraint < 0) return {limit, limit, -1, false};
        double& step = blocking.nearest.step;
        // Slightly outside of the bound already: back to it, but not past another one.
        if (step < 0.0) step = -std::min(relaxed_steps(way, true).blocked, -step);
        return blocking.nearest;
    });
}

NearestConstraint find_nearest_ahead(const LinearConstraints& constraints, const WorkingSet& set, const Move& move,
                                     double limit, bool infeasible, bool first_violated, double progress,
                                     const Trace& trace)
{
    const Way way{constraints, set.state, move, limit, first_violated, 0, constraints.count()};
    return find_changing(set, way, [&]() -> NearestConstraint {
        if (trace.has(3)) trace_passes(way);
        const RelaxedSteps relaxed = relaxed_steps(way, false);
        if (relaxed.blocking < 0 && !infeasible) return {limit, limit, -1, false};
        NearestConstraint nearest = find_blocking(way, relaxed).nearest;
        if (infeasible) {
            const NearestConstraint returning = find_returning(way, first_violated ? 0.0 : best_return(way));
            if (returning.constraint >= 0 && returning.step <= relaxed.blocked) {
                nearest = returning;
                nearest.longest = relaxed.blocked;
            }
        }
        if (nearest.constraint < 0) return {limit, limit, -1, false};
        const double speed = std::fabs(constraints.value(nearest.constraint, move.p, move.ap));
        nearest.step = std::max(nearest.step, progress * constraints.measure(nearest.constraint) / speed);
        return nearest;
    });
}

}  // namespace xel::optim
