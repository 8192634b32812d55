// Bisection with extrapolation, for integrands whose singularities make the plain totals converge too slowly.
//
// Bisections go to the subinterval with the largest error until it is a small one. Then those that are still large are
// bisected down until their errors no longer matter, the total becomes the next element of a sequence, what counts as
// small shrinks, and the epsilon algorithm estimates the limit of the sequence (de Doncker, SIGNUM Newsletter 13,
// 1978).
#pragma once

#include <utility>

#include "quadrature/bisection.hpp"
#include "quadrature/epsilon_table.hpp"
#include "quadrature/hidden_layer.hpp"

namespace xel::quadrature {

// What counts as small in a range that wasn't cut beforehand: a length up to a bound that is halved from element to
// element.
class SmallByLength {
public:
    // The first bisection only gives an element: it leaves nothing small.
    static constexpr bool begins_after_first_bisection = true;

    explicit SmallByLength(double whole_length) : bound_(0.75 * whole_length) {}
    bool is_large(double length, Integer /*level*/) const { return length > bound_; }
    void shrink() { bound_ *= 0.5; }
    void shrink_below(double length, Integer /*level*/)
    {
        do shrink();
        while (bound_ >= length && bound_ > 0.0);
    }

private:
    double bound_;
};
// What counts as small where the range was cut into unequal pieces: a number of bisections.
class SmallByLevel {
public:
    static constexpr bool begins_after_first_bisection = false;

    explicit SmallByLevel(double /*whole_length*/) {}
    bool is_large(double /*length*/, Integer level) const { return level < smallest_level_; }
    void shrink() { ++smallest_level_; }
    void shrink_below(double /*length*/, Integer level) { smallest_level_ = level + 1; }

private:
    Integer smallest_level_ = 1;
};

// The problem of an extrapolating integration is the rule, called with the ends of a subinterval and its level, and the
// following, which it may replace.
struct ExtrapolationProblem {
    using Small = SmallByLength;
    // Whether an estimate of the whole range is accepted although its error is as large as the variation of f.
    static constexpr bool trusts_saturated_estimate = false;
    // Whether an error as large as the integral is a sign of divergence, and not only a larger one.
    static constexpr bool equal_error_diverges = false;
    // Whether the rule for the whole range sees its ends, and those for short subintervals don't.
    static constexpr bool sees_ends_at_first = false;
    // Whether subintervals of this length have the kind of error that extrapolation removes.
    static bool suits_extrapolation(double /*length*/) { return true; }
};

template <class Problem>
class ExtrapolatingIntegration {
public:
    // list holds the first subintervals, whose estimates add up to first.
    ExtrapolatingIntegration(Problem& problem, Tolerance tolerance, const Estimate& first, Subintervals& list)
        : problem_(problem), tolerance_(tolerance), first_(first), list_(list), small_(list.length())
    {
    }

    Outcome run()
    {
        const auto verdict = first_verdict(first_, tolerance_, Problem::trusts_saturated_estimate, 100.0, list_);
        if (verdict) return {first_.integral, first_.error, *verdict};

        begin();
        Bisection cut;
        do {
            cut = list_.bisect(problem_);
            if (tolerance_.met_by(list_.total(), list_.total_error()))
                return total_outcome(list_, Ending::success, cut);
            judge(cut);
        } while (ending_ <= Ending::too_few_subintervals && go_on(cut) && !list_.full());
        return conclude(cut);
    }

private:
    void begin()
    {
        const double length = list_.length();
        ready_ = problem_.suits_extrapolation(0.5 * length);
        if (problem_.suits_extrapolation(length) && list_.finite()) sequence_.table.push(first_.integral);
        measure_large_errors();
    }

    // Call this when all subintervals count as large.
    void measure_large_errors()
    {
        large_error_ = list_.total_error();
        goal_ = tolerance_.bound(list_.total());
    }

    void judge(const Bisection& cut)
    {
        if (cut.informative()) {
            if (cut.fruitless()) ++(among_small_ ? fruitless_among_small_ : fruitless_);
            if (list_.count() > 10 && cut.harmful()) ++harmful_;
        }
        if (fruitless_among_small_ >= 5) elements_inexact_ = true;

        if (cut.too_short()) ending_ = Ending::bad_point;
        else if (fruitless_ + fruitless_among_small_ >= 10 || harmful_ >= 20) ending_ = Ending::rounding_errors;
        else if (list_.full()) ending_ = Ending::too_few_subintervals;
    }

    // Chooses the next subinterval, after an extrapolation when it is time for one. False ends the integration.
    bool go_on(const Bisection& cut)
    {
        if (!list_.finite()) {
            // Bisections may avoid the bad point. If they don't, the limit found before is the best there is.
            list_.turn_to_worst();
            return true;
        }
        if (cut.renewed) {
            // The totals so far were those of a value that is gone.
            sequence_ = {};
            begun_ = among_small_ = false;
        }
        if (!std::exchange(begun_, true) && ready_) {
            small_.shrink_below(list_.length(), list_.level());
            sequence_.table.push(list_.total());
            measure_large_errors();
            return true;
        }
        if (sequence_.given_up) return true;

        if (ready_) {
            large_error_ -= cut.old_error;
            if (small_.is_large(std::abs(cut.middle - cut.begin), cut.level)) large_error_ += cut.error();
        }
        if (!among_small_) {
            if (next_is_large()) return true;
            if (!ready_) {
                small_.shrink();
                ready_ = problem_.suits_extrapolation(0.5 * list_.length());
                if (ready_) measure_large_errors();
                return true;
            }
            among_small_ = true;
            list_.pass_over_worst();
        }
        if (!elements_inexact_ && large_error_ > goal_ && list_.seek([this] { return next_is_large(); })) return true;
        return extrapolate();
    }

    bool next_is_large() const { return small_.is_large(list_.length(), list_.level()); }

    bool extrapolate()
    {
        Sequence& s = sequence_;
        s.table.push(list_.total());
        if (s.table.count() >= 3) {
            const Limit limit = s.table.extrapolate();
            ++s.attempts_without_gain;
            if (s.attempts_without_gain > 5 && s.best.error < 1e-3 * list_.total_error())
                ending_ = Ending::extrapolation_stalls;
            if (limit.error < s.best.error) {
                s.best = limit;
                s.attempts_without_gain = 0;
                s.large_error_then = large_error_;
                goal_ = tolerance_.bound(limit.value);
                if (limit.error <= goal_) {
                    if (ending_ == Ending::too_few_subintervals) ending_ = Ending::success;
                    return false;
                }
            }
            if (s.table.count() == 1) s.given_up = true;
            if (ending_ != Ending::success) return false;
        }
        list_.turn_to_worst();
        among_small_ = false;
        small_.shrink();
        large_error_ = list_.total_error();
        return true;
    }

    // Chooses between the limit of the sequence and the plain total.
    Outcome conclude(const Bisection& last)
    {
        Limit limit = sequence_.best;
        if (limit.error == no_estimate) return total_outcome(list_, ending_, last);

        const double total = list_.total(), total_error = list_.total_error();
        bool comparable = true;
        if (ending_ != Ending::success || elements_inexact_) {
            if (elements_inexact_) limit.error += sequence_.large_error_then;
            if (ending_ == Ending::success) ending_ = Ending::rounding_errors;
            comparable = total != 0.0;
            const bool total_is_better = comparable && limit.value != 0.0
                                           ? limit.error / std::abs(limit.value) > total_error / std::abs(total)
                                           : limit.error > total_error;
            if (total_is_better) return total_outcome(list_, ending_, last);
        }
        if (comparable && seems_divergent(limit.value, total, total_error)) ending_ = Ending::no_convergence;
        return {limit.value, limit.error, ending_, last.begin, last.end};
    }

    bool seems_divergent(double limit, double total, double total_error) const
    {
        const bool one_signed = std::abs(first_.integral) >= (1.0 - 50.0 * precision) * first_.magnitude;
        if (!one_signed && std::max(std::abs(limit), std::abs(total)) <= 0.01 * first_.magnitude) return false;
        const double ratio = limit / total;
        return ratio < 0.01 || ratio > 100.0 || total_error > std::abs(total) ||
               (Problem::equal_error_diverges && total_error == std::abs(total));
    }

    Problem& problem_;
    Tolerance tolerance_;
    Estimate first_;
    Subintervals& list_;
    Ending ending_ = Ending::success;

    typename Problem::Small small_;
    bool ready_ = false;        // the subintervals are short enough to suit extrapolation
    bool among_small_ = false;  // the worst subinterval is small: the large ones are on their way down
    double large_error_ = 0.0;  // the errors of the large subintervals
    double goal_ = 0.0;         // what they, and the limit's error, are to come down to

    struct Sequence {
        EpsilonTable table;
        Limit best{0.0, no_estimate};
        double large_error_then = 0.0;
        Integer attempts_without_gain = 0;
        bool given_up = false;
    } sequence_;
    bool begun_ = !Problem::Small::begins_after_first_bisection;

    Integer fruitless_ = 0, fruitless_among_small_ = 0, harmful_ = 0;
    bool elements_inexact_ = false;  // rounding errors have reached the sequence
};

// The integral over a range that is not cut beforehand; list is empty.
template <class Problem>
Outcome extrapolate_from_whole(Problem& problem, double a, double b, Tolerance tolerance, Subintervals& list)
{
    const Estimate whole = problem(a, b, 0);
    list.add(a, b, whole);
    Outcome outcome = ExtrapolatingIntegration<Problem>(problem, tolerance, whole, list).run();
    outcome.magnitude = whole.magnitude;
    return outcome;
}

// Integrates over a range that is not cut beforehand, an end of which may hide a layer.
template <class Problem>
Outcome extrapolate_with_layers(Problem& problem, Integrand& f, double a, double b, Tolerance tolerance,
                                Subintervals& list)
{
    const Outcome outcome = extrapolate_from_whole(problem, a, b, tolerance, list);
    constexpr double next_to_nothing = 1e-8;  // beside what the first rule saw
    const bool lost_it =
        Problem::sees_ends_at_first && std::abs(outcome.integral) <= next_to_nothing * outcome.magnitude;
    if (!may_hide_layers(outcome, tolerance) && !lost_it) return outcome;
    const Layers layers = find_layers(f, a, b, tolerance);
    if (!layers) return outcome;
    const Estimate start = approach(problem, layers, a, b, list);
    return ExtrapolatingIntegration<Problem>(problem, tolerance, start, list).run();
}

}  // namespace xel::quadrature
