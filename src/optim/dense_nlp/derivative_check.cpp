#include "optim/dense_nlp/derivative_check.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/text.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_nlp/difference_interval.hpp"
#include "optim/dense_nlp/smooth_program.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/smooth/promised_changes.hpp"
#include "optim/smooth/sizes.hpp"
#include "xel/internal/frame.h"

namespace xel::optim {
namespace {

// An element whose difference is off by that much, relatively, may be wrong, even if the difference isn't a sure one.
constexpr double large_error = 0.9;

// Elements may be wrong by that part of all terms: derivatives that are a tenth off still serve a solver. One that is
// too small lacks a ninth of itself.
constexpr double margin = 0.112;

constexpr const char* verdict(Course course)
{
    constexpr const char* verdicts[] = {"", "Constant?", "Linear or odd?", "Too nonlinear?", "Small derivative?"};
    return verdicts[static_cast<Integer>(course)];
}

// The difference interval of a variable by which several functions lack their derivative.
class CombinedInterval {
public:
    void add(const DifferenceInterval& found)
    {
        errors_ += found.error;
        curvatures_ += std::fabs(found.curvature);
        if (found.best > longest_.h) longest_ = {found.best, found.error_bound};
        if (found.best < shortest_.h) shortest_ = {found.best, found.error_bound};
        if (found.course == Course::usual) central_ = std::min(central_, found.central);
    }
    bool is_empty() const { return errors_ == 0.0; }

    // The best one for the sum of all errors, within the range of those for each function.
    Xel_FD_Interval result() const
    {
        const Interval best =
            shortest_.h * shortest_.h * curvatures_ > 4.0 * errors_ ? shortest_
            : longest_.h * longest_.h * curvatures_ < 4.0 * errors_
                ? longest_
                : Interval{2.0 * std::sqrt(errors_ / curvatures_), 2.0 * std::sqrt(errors_ * curvatures_)};
        return {best.h, central_ < out_of_range ? central_ : 10.0 * best.h, best.error};
    }

private:
    struct Interval {
        double h, error;
    };
    Interval longest_{0.0, 0.0}, shortest_{out_of_range, 0.0};
    double errors_ = 0.0, curvatures_ = 0.0;
    double central_ = out_of_range;  // the shortest one, of functions for which that was easy to find
};

class Checker {
public:
    Checker(DerivativeCheck& check)
        : check_(check),
          at_(check.at),
          record_(check.record),
          constraints_(*check.groups[0]),
          objective_(*check.groups[1]),
          changes_({at_.n, at_.x, at_.bl, at_.bu, check.f_prec, margin}, std::max(constraints_.rows, objective_.rows)),
          memory_(array(weights_, at_.n), array(lengths_, at_.n), array(direction_, at_.n), array(point_, at_.n),
                  array(searches_, std::max(constraints_.rows, objective_.rows)))
    {
    }
    explicit operator bool() const { return changes_ && memory_; }

    // Each of these functions returns false when the caller wants to stop.
    bool verify();
    bool find_intervals();

    bool is_wrong = false;

private:
    // What the record holds of a group.
    struct Results {
        Xel_DirCheck& along;
        Xel_Deriv_Comp* elements;
        Integer Xel_DirCheck::*worst;
        Integer first, last;
    };
    Results results_of(const FunctionGroup& group) const
    {
        const Xel_CheckSpec& spec = check_.spec;
        if (&group == &constraints_)
            return {record_.c_simple, record_.c_comp, &Xel_DirCheck::max_con, spec.con_check_start,
                    spec.con_check_stop};
        return {record_.f_simple, record_.f_comp, &Xel_DirCheck::max_fun, spec.obj_check_start, spec.obj_check_stop};
    }

    bool verify(FunctionGroup& group, bool each_element);
    static bool can_check(const FunctionGroup& group, std::ptrdiff_t i, std::ptrdiff_t j);
    double reach(std::ptrdiff_t j, double unit) const;
    Integer choose_weights(const FunctionGroup& group);
    void find_sizes(const FunctionGroup& group, double sizes[]) const;
    void note_largest_error(const FunctionGroup& group, double h, const Results& results) const;
    bool compare_along_direction(FunctionGroup& group, bool& wrong);

    // A group as promised_changes.hpp sees it, and the calls that it makes.
    static DifferentiatedFunctions at_x(const FunctionGroup& group)
    {
        return {group.rows, group.n, group.values, group.jacobian};
    }
    static DifferentiatedFunctions nearby(const FunctionGroup& group)
    {
        return {group.rows, group.n, group.nearby, group.given};
    }
    static auto evaluation_of(FunctionGroup& group)
    {
        group.need_all();
        return [&group](const double point[]) { return group.evaluate_with_derivatives(point, group.nearby); };
    }

    Xel_Deriv_Comp compare(double element, const DifferenceInterval& found) const;
    bool is_suspicious(const Xel_Deriv_Comp& result, const DifferenceInterval& found) const;
    bool compare_elements(FunctionGroup& group, bool& wrong);
    template <class IsWanted>
    bool search(FunctionGroup& group, std::ptrdiff_t j, IsWanted is_wanted);

    void take_estimates(FunctionGroup& group, std::ptrdiff_t j, CombinedInterval& combined);

    DerivativeCheck& check_;
    const Surroundings& at_;
    Xel_Deriv_Check& record_;
    FunctionGroup &constraints_, &objective_;

    PromisedChanges changes_;
    // Of the check along a direction: what the variables have to do with it, and how far they go.
    double *weights_ = nullptr, *lengths_ = nullptr, *direction_ = nullptr, *point_ = nullptr;
    DifferenceInterval* searches_ = nullptr;
    const WorkArrays memory_;
};

// ---- The check ----

bool Checker::verify()
{
    const WantedChecks wanted(check_.spec.verify_grad);
    if (wanted.constraints && !verify(constraints_, wanted.each_element)) return false;
    return !wanted.objective || verify(objective_, wanted.each_element);
}

bool Checker::verify(FunctionGroup& group, bool each_element)
{
    const std::ptrdiff_t count = std::ptrdiff_t{group.rows} * group.n;
    if (group.unset == count) return true;
    if (group.unset > 0) {  // then what isn't finite is estimated as well
        const auto is_infinite = [](double element) { return !is_finite(element); };
        std::replace_if(group.jacobian.first, group.jacobian.first + count, is_infinite, unset_element);
    }
    bool wrong = false;
    if (!compare_along_direction(group, wrong) || (each_element && !compare_elements(group, wrong))) return false;
    group.return_derivatives();
    is_wrong = is_wrong || wrong;
    return true;
}

// Neither what is unset nor what only counts as 0, as it isn't finite and the variable can't move.
bool Checker::can_check(const FunctionGroup& group, std::ptrdiff_t i, std::ptrdiff_t j)
{
    const double element = group.jacobian(i, j), given = group.given(i, j);
    return element != unset_element && given != unset_element && (element != 0.0 || is_finite(given));
}

// How far a variable goes towards the side with more room, 1 unit at most.
double Checker::reach(std::ptrdiff_t j, double unit) const
{
    const double lower = at_.has_lower(j) ? std::max(at_.bl[j] - at_.x[j], -unit) : -unit;
    const double upper = at_.has_upper(j) && at_.bl[j] < at_.bu[j] ? std::min(at_.bu[j] - at_.x[j], unit) : unit;
    return lower + upper < 0.0 ? lower : upper;
}

// Chooses a test direction, which has no part in variables by which a derivative is unset. Returns the number of the
// others.
Integer Checker::choose_weights(const FunctionGroup& group)
{
    const Integer n = at_.n;
    const double ratio = n <= 100 ? -0.9 : n <= 250 ? -0.99 : -0.999;
    Integer count = 0;
    double element = 1.0 / n;
    for (std::ptrdiff_t j = 0; j < n; ++j, element *= ratio) {
        bool is_set = true;
        for (std::ptrdiff_t i = 0; i < group.rows; ++i) is_set = is_set && can_check(group, i, j);
        weights_[j] = is_set ? element : 0.0;
        count += is_set;
    }
    return count;
}

void Checker::find_sizes(const FunctionGroup& group, double sizes[]) const
{
    for (std::ptrdiff_t j = 0; j < at_.n; ++j) sizes[j] = std::max(std::fabs(at_.x[j]), 1.0);
    for (std::ptrdiff_t i = 0; i < group.rows; ++i)
        recognise_small(at_.n, group.values[i], &group.jacobian(i, 0), at_.x, sizes);
}

// Notes in the record by how much differences over h miss the slopes along the direction, where that is most.
void Checker::note_largest_error(const FunctionGroup& group, double h, const Results& results) const
{
    double largest = -1.0;
    for (std::ptrdiff_t i = 0; i < group.rows; ++i) {
        const double slope = dot(group.n, &group.jacobian(i, 0), direction_);
        const double difference = (group.nearby[i] - group.values[i]) / h, distance = std::fabs(difference - slope);
        if (distance <= largest) continue;  // a NaN is the largest
        largest = distance;
        results.along.dir_deriv = slope;
        results.along.diff_approx = difference;
        results.along.max_err = bounded_quotient(distance, std::fabs(slope) + 1.0);
        results.along.*results.worst = static_cast<Integer>(i + 1);
        if (std::isnan(distance)) break;
    }
}

bool Checker::compare_along_direction(FunctionGroup& group, bool& wrong)
{
    const Results results = results_of(group);
    results.along = {};
    results.along.n_var = choose_weights(group);
    if (results.along.n_var == 0) return true;

    const DifferentiatedFunctions here = at_x(group);
    changes_.measure(here);
    changes_.keep_to(weights_);
    std::fill_n(lengths_, at_.n, 1.0);
    bool agrees = false, is_close = false;
    // All variables move alike. Where that leaves a doubt, their units may differ: each moves by a part of its size
    // then.
    for (const bool by_size : {false, true}) {
        if (is_close) break;
        if (by_size) find_sizes(group, lengths_);
        const double h = check_.interval * (by_size ? 1.0 : 1.0 + norm(at_.n, at_.x));
        for (std::ptrdiff_t j = 0; j < at_.n; ++j) {
            direction_[j] = weights_[j] * reach(j, lengths_[j]);
            point_[j] = at_.x[j] + h * direction_[j];
        }
        group.need_all();
        if (!group.evaluate(point_, group.nearby)) return false;
        note_largest_error(group, h, results);
        is_close = results.along.max_err <= check_.tolerance;
        agrees = changes_.confirm(here, group.nearby, direction_, h, weights_);
    }
    if (!agrees) {
        const auto outcome = changes_.follow_both(here, nearby(group), evaluation_of(group));
        if (outcome == PromisedChanges::Outcome::stopped) return false;
        agrees = outcome == PromisedChanges::Outcome::agree;
    }
    results.along.ok = is_close && agrees;
    wrong = !agrees;
    return true;
}

Xel_Deriv_Comp Checker::compare(double element, const DifferenceInterval& found) const
{
    const double error = bounded_quotient(std::fabs(found.central_slope - element), std::fabs(element) + 1.0);
    const bool ok = error <= check_.tolerance;
    return {TRUE,
            found.best,
            found.central_slope,
            found.rounds,
            ok,
            verdict(found.course),
            found.course == Course::constant && std::fabs(element) < eps_08 && ok,
            error};
}

// An element may be wrong that disagrees with a sure difference. Others tell less: values rounded to cents change by
// leaps, which may look like a line.
bool Checker::is_suspicious(const Xel_Deriv_Comp& result, const DifferenceInterval& found) const
{
    const bool is_sure =
        found.course == Course::usual && found.error_bound <= check_.tolerance * size_from_one(found.central_slope);
    return (is_sure && !result.ok) || !(result.rel_err < large_error);
}

// Follows up suspicious elements, and all of them if the check along the direction has failed.
bool Checker::compare_elements(FunctionGroup& group, bool& wrong)
{
    const Results results = results_of(group);
    // Only a gradient must be complete: of a Jacobian those elements are checked that the caller sets time after time.
    const bool is_gradient = &group == &objective_ && !group.come_one_by_one;
    if (!is_gradient && record_.level == Xel_AllG_AllJ) {
        group.mark_unset();
        group.need_all();
        if (!group.evaluate_with_derivatives(at_.x, group.nearby)) return false;
    }
    const DifferentiatedFunctions here = at_x(group);
    changes_.measure(here);
    const bool suspects_all = std::exchange(wrong, false);
    for (std::ptrdiff_t j = results.first - 1; j < results.last; ++j) {
        const auto is_set = [&](std::ptrdiff_t i) { return can_check(group, i, j); };
        if (!search(group, j, is_set)) return false;
        bool has_suspects = false;
        const auto result = [&](std::ptrdiff_t i) -> Xel_Deriv_Comp& { return results.elements[i * group.n + j]; };
        const auto is_suspect = [&](std::ptrdiff_t i) {
            return is_set(i) && (suspects_all || is_suspicious(result(i), searches_[i]));
        };
        for (std::ptrdiff_t i = 0; i < group.rows; ++i) {
            if (!is_set(i)) continue;
            result(i) = compare(group.jacobian(i, j), searches_[i]);
            has_suspects = has_suspects || is_suspect(i);
        }
        if (!has_suspects) continue;
        std::fill_n(direction_, at_.n, 0.0);
        direction_[j] = 1.0;
        const auto outcome = changes_.follow(direction_, here, nearby(group), evaluation_of(group), is_suspect);
        if (outcome == PromisedChanges::Outcome::stopped) return false;
        if (outcome == PromisedChanges::Outcome::agree) continue;
        wrong = true;
        for (std::ptrdiff_t i = 0; i < group.rows; ++i)
            if (!changes_.agrees(i)) result(i).ok = result(i).const_zero = FALSE;
    }
    return true;
}

// Finds the intervals of all functions wanted along variable j, side by side where that can be, as most of them ask for
// the same values.
template <class IsWanted>
bool Checker::search(FunctionGroup& group, std::ptrdiff_t j, IsWanted is_wanted)
{
    const double x = at_.x[j], size = size_from_one(x), usual = 2.0 * size * std::sqrt(check_.f_prec);
    for (std::ptrdiff_t i = 0; i < group.rows; ++i) {
        searches_[i] = {group.values[i], check_.f_prec, usual, 10.0 * usual * at_.side(j)};
        searches_[i].done = !is_wanted(i);
    }
    const bool one_by_one = group.come_one_by_one && group.is_checked;
    for (std::ptrdiff_t next = 0; next < group.rows;) {
        if (searches_[next].done) {
            ++next;
            continue;
        }
        const double h = searches_[next].h;
        for (std::ptrdiff_t i = 0; i < group.rows; ++i)
            group.needed[i] = i == next || (!one_by_one && !searches_[i].done && searches_[i].h == h);
        if (one_by_one) group.only = static_cast<Integer>(next + 1);
        at_.x[j] = x + h;
        bool goes_on = group.evaluate(at_.x, group.nearby);
        at_.x[j] = x + 2.0 * h;
        goes_on = goes_on && group.evaluate(at_.x, group.further);
        at_.x[j] = x;
        group.only = 0;
        if (!goes_on) return false;
        for (std::ptrdiff_t i = next; i < group.rows; ++i) {
            if (group.needed[i] == 0) continue;
            const double f = group.values[i], f1 = group.nearby[i];
            // Errors are those of the terms, even where these cancel.
            const double terms = std::max(std::fabs(f), least_part_of_terms * std::fabs((f1 - f) / h) * size);
            if (searches_[i].rounds == 0 && std::isnormal(terms))
                searches_[i].error = check_.f_prec * (terms + std::min(terms, 1.0));
            searches_[i].take(f1, group.further[i]);
        }
    }
    return true;
}

// ---- What is unset ----

bool Checker::find_intervals()
{
    Differences& differences = check_.differences;
    if (constraints_.unset + objective_.unset == 0) return true;
    if (differences.are_given) return estimate_unset(check_.groups, at_, differences);

    differences.largest = 0.0;
    for (std::ptrdiff_t j = 0; j < at_.n; ++j) {
        // At a bound, but for rounding errors, a function may rise without limit, and the interval that suits it there
        // is of no use elsewhere: a run that is under way (is_central) keeps the one that it has.
        constexpr double at_bound = 1e3 * precision;
        if (differences.is_central && at_.room(j) <= at_bound * size_from_one(at_.x[j])) continue;
        CombinedInterval combined;
        for (FunctionGroup* const group : check_.groups) {
            if (group->unset == 0) continue;
            if (!search(*group, j, [&](std::ptrdiff_t i) { return group->is_unset(i, j); })) return false;
            take_estimates(*group, j, combined);
        }
        differences.forward[j] = differences.central[j] = 0.0;
        if (combined.is_empty()) continue;
        const Xel_FD_Interval& found = record_.fd_int[j] = combined.result();
        const double size = size_from_one(at_.x[j]);
        differences.forward[j] = found.h_forward / size;
        differences.central[j] = found.h_central / size;
        differences.largest = std::max(differences.largest, found.h_forward);
    }
    return true;
}

// None of them counts as constant: elsewhere a function that is linear here may curve.
void Checker::take_estimates(FunctionGroup& group, std::ptrdiff_t j, CombinedInterval& combined)
{
    for (std::ptrdiff_t i = 0; i < group.rows; ++i) {
        if (!group.is_unset(i, j)) continue;
        combined.add(searches_[i]);
        group.jacobian(i, j) = searches_[i].central_slope;
    }
}

}  // namespace

bool DerivativeCheck::evaluate()
{
    const FunctionGroup &constraints = *groups[0], &objective = *groups[1];
    for (FunctionGroup* const group : groups) {
        if (group->rows == 0) continue;
        const bool may_be_unset =
            group == &objective ? has_some_gradient(record.level) : has_some_jacobian(record.level);
        // Elements that the caller sets once and for all are set in the first call.
        if (may_be_unset && comm->first) group->mark_unset();
        group->need_all();
        group->is_checked = true;
        if (!group->evaluate_with_derivatives(at.x, group->values)) return false;
        group->is_checked = false;
        group->keep_derivatives();
        group->clear_fixed(group->jacobian);

        group->unset = 0;
        if (may_be_unset) group->count_unset();
    }
    // The level, where nothing is unset that might be.
    if (comm->first)
        record.level = derivative_level(has_some_gradient(record.level) && objective.unset > 0,
                                        has_some_jacobian(record.level) && constraints.unset > 0);
    comm->first = FALSE;
    return true;
}

DerivativeCheck::Outcome DerivativeCheck::verify()
{
    Checker checker(*this);
    if (!checker) return Outcome::out_of_memory;
    const auto begin_check = [this](bool begins) {
        for (FunctionGroup* const group : groups) group->is_checked = begins;
    };
    begin_check(true);
    if (!checker.verify()) return Outcome::stopped;
    begin_check(false);
    for (const FunctionGroup* const group : groups) group->clear_fixed(group->given);
    if (!checker.find_intervals()) return Outcome::stopped;
    record.n_jac_missing = static_cast<Integer>(groups[0]->unset);
    record.n_grad_missing = static_cast<Integer>(groups[1]->unset);
    return checker.is_wrong ? Outcome::wrong : Outcome::right;
}

DerivativeCheck::Outcome DerivativeCheck::find_intervals()
{
    if (differences.are_given) return Outcome::right;
    Checker checker(*this);
    if (!checker) return Outcome::out_of_memory;
    return checker.find_intervals() ? Outcome::right : Outcome::stopped;
}

bool initialise(Xel_Deriv_Check& record, std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t ncnlin)
{
    record.n_grad_missing = record.n_jac_missing = record.n_grad_const = record.n_jac_const = 0;
    record.level = record.level_before = Xel_DerivNotSet;
    record.f_simple = record.c_simple = {};
    record.f_comp = record.c_comp = nullptr;
    record.fd_int = nullptr;
    record.print_deriv = Xel_D_NotSet;

    const auto provide = [n](Xel_Deriv_Comp*& elements, std::ptrdiff_t rows, const char* comment) {
        elements = allocate<Xel_Deriv_Comp>(rows, n);
        if (elements != nullptr)
            std::fill_n(elements, rows * n, Xel_Deriv_Comp{FALSE, 0.0, 0.0, 0, FALSE, comment, FALSE, 0.0});
        return elements != nullptr;
    };
    if (!provide(record.f_comp, m, "Structure f_comp[i] not used")) return false;
    record.fd_int = allocate<Xel_FD_Interval>(n);
    if (record.fd_int == nullptr) return false;
    std::fill_n(record.fd_int, n, Xel_FD_Interval{});
    return ncnlin <= 0 || provide(record.c_comp, ncnlin, "Structure c_comp[i] not used");
}

void release_arrays(Xel_Deriv_Check& record)
{
    release(record.f_comp);
    release(record.c_comp);
    release(record.fd_int);
}

}  // namespace xel::optim
