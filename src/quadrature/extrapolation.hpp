// Bisection with extrapolation, for integrands whose singularities make the plain totals converge too slowly.
//
// Bisections go to the subinterval with the largest error until it is a small one. Then those that are still large are
// bisected down until their errors no longer matter, the total becomes the next element of a sequence, what counts as
// small shrinks, and the epsilon algorithm estimates the limit of the sequence (de Doncker, SIGNUM Newsletter 13,
// 1978).
//
// What follows a bisection is the first of these that applies; each is a function of ExtrapolatingIntegration. The
// worst subinterval is the one with the largest error, but for those that were passed over.
//   total_is_accurate      the total is the result
//   is_hopeless            a bad point or rounding errors: the better one of total and limit is the result
//   avoids_bad_point       an estimate isn't finite: the worst subinterval is next
//   begins_sequence        the first total and the length of the halves tell where to begin: the worst is next
//   has_given_up           the sequence was irregular: the worst is next
//   worst_is_large         it is next
//   waits_for_short_ones   subintervals are too long for errors that extrapolation removes: the worst is next
//   large_errors_matter    the worst of the large subintervals is next
//   extrapolate            the limit is accurate, or no better one is to be hoped for: the better one of total and
//                          limit is the result; else the worst is next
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
        constexpr double rounding = 100.0;  // twice what the rules take for the least error
        const auto verdict = first_verdict(first_, tolerance_, Problem::trusts_saturated_estimate, rounding, list_);
        if (verdict) return {first_.integral, first_.error, *verdict};

        begin();
        Bisection cut;
        do {
            cut = list_.bisect(problem_);
            if (total_is_accurate()) return total_outcome(list_, Ending::success, cut);
            watch_rounding_errors(cut);
        } while (!is_hopeless(cut) && choose_next(cut) && !list_.full());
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

    bool total_is_accurate() const { return tolerance_.met_by(list_.total(), list_.total_error()); }

    void watch_rounding_errors(const Bisection& cut)
    {
        if (!cut.informative()) return;
        if (cut.fruitless()) ++(among_small_ ? fruitless_among_small_ : fruitless_);
        if (list_.count() > early_subintervals && cut.harmful()) ++harmful_;
    }
    // Rounding errors have reached the elements of the sequence, which should change most while the large errors come
    // down.
    bool elements_are_inexact() const
    {
        constexpr Integer too_many = 5;  // bisections
        return fruitless_among_small_ >= too_many;
    }

    // A full list isn't hopeless: its total may give the sequence an accurate limit.
    bool is_hopeless(const Bisection& cut)
    {
        constexpr Integer too_many_fruitless = 10, too_many_harmful = 20;  // bisections; fewer are so by chance
        if (cut.too_short()) ending_ = Ending::bad_point;
        else if (fruitless_ + fruitless_among_small_ >= too_many_fruitless || harmful_ >= too_many_harmful)
            ending_ = Ending::rounding_errors;
        else if (list_.full()) ending_ = Ending::too_few_subintervals;
        return ending_ > Ending::too_few_subintervals;
    }

    // False ends the integration. The worst subinterval is next unless another one is chosen.
    bool choose_next(const Bisection& cut)
    {
        if (avoids_bad_point()) return true;
        if (begins_sequence() || has_given_up()) return true;
        follow_large_errors(cut);
        return worst_is_large() || waits_for_short_ones() || large_errors_matter() || extrapolate();
    }

    // Bisections may avoid the bad point. If they don't, the limit found before is the best there is.
    bool avoids_bad_point()
    {
        if (list_.finite()) return false;
        list_.turn_to_worst();
        return true;
    }

    bool begins_sequence()
    {
        if (std::exchange(begun_, true) || !ready_) return false;
        small_.shrink_below(list_.length(), list_.level());
        sequence_.table.push(list_.total());
        measure_large_errors();
        return true;
    }

    bool has_given_up() const { return sequence_.given_up; }

    void follow_large_errors(const Bisection& cut)
    {
        large_error_ -= cut.old_error;
        if (small_.is_large(std::abs(cut.middle - cut.begin), cut.level)) large_error_ += cut.error();
    }

    bool next_is_large() const { return small_.is_large(list_.length(), list_.level()); }
    bool worst_is_large() const { return !among_small_ && next_is_large(); }

    bool waits_for_short_ones()
    {
        if (ready_) return false;
        small_.shrink();
        ready_ = problem_.suits_extrapolation(0.5 * list_.length());
        if (ready_) measure_large_errors();
        return true;
    }

    bool large_errors_matter()
    {
        if (!std::exchange(among_small_, true)) list_.pass_over_worst();
        return !elements_are_inexact() && large_error_ > goal_ && list_.seek([this] { return next_is_large(); });
    }

    bool extrapolate()
    {
        Sequence& s = sequence_;
        s.table.push(list_.total());
        if (s.table.count() >= EpsilonTable::fewest) {
            const Limit limit = s.table.extrapolate();
            ++s.attempts_without_gain;
            if (limit_stalls()) ending_ = Ending::extrapolation_stalls;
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

    // The limit is much better than the total, so that more bisections won't help, and doesn't get better.
    bool limit_stalls() const
    {
        constexpr Integer patience = 5;       // extrapolations
        constexpr double much_better = 1e-3;  // error beside error
        return sequence_.attempts_without_gain > patience && sequence_.best.error < much_better * list_.total_error();
    }

    // Chooses between the limit of the sequence and the plain total.
    Outcome conclude(const Bisection& last)
    {
        Limit limit = sequence_.best;
        if (limit.error == no_estimate) return total_outcome(list_, ending_, last);

        const bool is_doubtful = ending_ != Ending::success || elements_are_inexact();
        if (is_doubtful) {
            if (elements_are_inexact()) limit.error += sequence_.large_error_then;
            if (ending_ == Ending::success) ending_ = Ending::rounding_errors;
            if (total_is_better_than(limit)) return total_outcome(list_, ending_, last);
        }
        // A doubtful limit beside a total of 0 has nothing to be compared with.
        if (!(is_doubtful && list_.total() == 0.0) && seems_divergent(limit.value)) ending_ = Ending::no_convergence;
        return {limit.value, limit.error, ending_, last.begin, last.end};
    }

    // By the relative errors, where there are any.
    bool total_is_better_than(const Limit& limit) const
    {
        const double total = list_.total(), total_error = list_.total_error();
        return total != 0.0 && limit.value != 0.0 ? limit.error / std::abs(limit.value) > total_error / std::abs(total)
                                                  : limit.error > total_error;
    }

    // Whether the limit and the total have nothing in common, or the total is all error. Where the integrand changes
    // its sign, they may be the small rest of parts that cancel, which says nothing.
    bool seems_divergent(double limit) const
    {
        constexpr double rounding = 50.0 * precision;  // between the integrals of f and |f|, beside them
        constexpr double small_rest = 0.01;            // beside the integral of |f|
        constexpr double least_ratio = 0.01, most_ratio = 100.0;
        const double total = list_.total(), total_error = list_.total_error();
        const bool one_signed = std::abs(first_.integral) >= (1.0 - rounding) * first_.magnitude;
        if (!one_signed && std::max(std::abs(limit), std::abs(total)) <= small_rest * first_.magnitude) return false;
        const double ratio = limit / total;
        return ratio < least_ratio || ratio > most_ratio || total_error > std::abs(total) ||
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
    bool begun_ = !Problem::Small::begins_after_first_bisection;  // the sequence, or the wait for short subintervals

    Integer fruitless_ = 0, fruitless_among_small_ = 0, harmful_ = 0;  // bisections
};

// The integral over a range that is not cut beforehand; list is empty.
template <class Problem>
Outcome extrapolate_from_whole(Problem& problem, double a, double b, Tolerance tolerance, Subintervals& list)
{
    const Estimate whole = problem(a, b, 0);
    list.add(a, b, whole);
    Outcome outcome = ExtrapolatingIntegration<Problem>(problem, tolerance, whole, list).run();
    outcome.magnitude = whole.magnitude;
    outcome.first = whole.integral;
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
    if (!may_hide_layers(outcome, a, b, tolerance, list) && !lost_it) return outcome;
    const Layers layers = find_layers(f, a, b, outcome, tolerance, list);
    if (!layers) return outcome;
    const Estimate start = approach(problem, layers, a, b, list);
    return ExtrapolatingIntegration<Problem>(problem, tolerance, start, list).run();
}

}  // namespace xel::quadrature
