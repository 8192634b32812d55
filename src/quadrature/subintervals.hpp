// The subintervals of an adaptive integration, their totals, and the choice of the next one to bisect.
#pragma once

#include <algorithm>
#include <cmath>
#include <numeric>

#include "quadrature/error_order.hpp"
#include "quadrature/estimate.hpp"

namespace xel::quadrature {

// What was bisected, and what the rule says of the halves.
struct Bisection {
    double begin, middle, end;
    Integer level;  // of the halves: how often the range was halved
    double old_integral, old_error;
    Estimate left, right;

    double integral() const { return left.integral + right.integral; }
    double error() const { return left.error + right.error; }

    // Two signs of rounding errors, which only count where the bisection is informative, as both rules have learnt
    // something. fruitless: the integral stays as it is and the error too. harmful: the error even grows. Where both
    // halves have an infinite one, f is bad at more than single points.
    bool informative() const { return !left.saturated() && !right.saturated(); }
    bool fruitless() const
    {
        return std::abs(old_integral - integral()) <= 1e-5 * std::abs(integral()) && error() >= 0.99 * old_error;
    }
    bool harmful() const { return error() > old_error || (std::isinf(left.error) && std::isinf(right.error)); }

    // Whether the halves are hardly longer than the spacing of the numbers around them, or their ends are not numbers.
    // factor and margin count in the machine precision and in the smallest number.
    bool too_short(double factor = 1000.0, double margin = 1000.0) const
    {
        return !(std::max(std::abs(begin), std::abs(end)) >
                 (1.0 + factor * precision) * (std::abs(middle) + margin * smallest));
    }
};

// Where the subintervals are kept: limit entries in each array.
struct SubintervalArrays {
    double *begin, *end, *error, *integral;
    Integer* order;
    Integer* level = nullptr;  // only for those who ask for levels
};

// Subintervals are numbered from 0 in the order in which they arise.
class Subintervals {
public:
    Subintervals(const SubintervalArrays& arrays, Integer limit)
        : at_(arrays), limit_(limit), next_(arrays.error, arrays.order, limit)
    {
    }

    // Appends a subinterval of the range as it was given.
    void add(double begin, double end, const Estimate& estimate)
    {
        const Integer i = count_++;
        store(i, begin, end, with_known_error(estimate));
        if (at_.level != nullptr) at_.level[i] = 0;
        next_.append();
        total_ += at_.integral[i];
        total_error_ += at_.error[i];
    }

    // Forgets all subintervals.
    void clear()
    {
        for (double* const column : {at_.begin, at_.end, at_.error, at_.integral}) std::fill_n(column, count_, 0.0);
        *this = {at_, limit_};
    }

    // Shows the caller the subintervals in the variable of the integrand, or the range as given: no bisection may
    // follow.
    template <class Map>
    void show_ends(Map map)
    {
        for (double* const column : {at_.begin, at_.end}) std::transform(column, column + count_, column, map);
    }
    void show_range(double begin, double end)
    {
        at_.begin[0] = begin;
        at_.end[0] = end;
    }

    double integral(Integer i) const { return at_.integral[i]; }
    double error(Integer i) const { return at_.error[i]; }
    // Replaces an error, which only works before the first bisection and before order_by_error.
    void set_error(Integer i, double error) { at_.error[i] = error; }

    // Makes several subintervals ready for bisection.
    void order_by_error()
    {
        next_.sort();
        total_error_ = std::accumulate(at_.error, at_.error + count_, 0.0);
    }

    Integer count() const { return count_; }
    Integer limit() const { return limit_; }
    bool full() const { return count_ == limit_; }
    double total() const { return total_; }
    double total_error() const { return total_error_; }
    bool finite() const { return std::isfinite(total_) && std::isfinite(total_error_); }
    // The integral over the range, summed anew without the rounding errors of its history.
    double sum() const { return std::accumulate(at_.integral, at_.integral + count_, 0.0); }

    // ---- The next subinterval to be bisected ----

    double begin() const { return at_.begin[next_()]; }
    double end() const { return at_.end[next_()]; }
    double length() const { return std::abs(end() - begin()); }
    double integral() const { return at_.integral[next_()]; }
    double error() const { return at_.error[next_()]; }
    Integer level() const { return at_.level != nullptr ? at_.level[next_()] : 0; }

    void turn_to_worst() { next_.turn_to_worst(); }
    void pass_over_worst() { next_.pass_over_worst(); }
    template <class Predicate>
    bool seek(Predicate wanted)
    {
        return next_.seek(wanted);
    }

    template <class Rule>
    Bisection bisect(Rule& rule)
    {
        return bisect(rule, 0.5 * (begin() + end()));
    }
    template <class Rule>
    Bisection bisect(Rule& rule, double middle)
    {
        const Bisection cut = divide(rule, middle);
        next_.put_halves();
        return cut;
    }

    // Bisects the chosen one without choosing the next. After the last time, order_by_error is to follow.
    template <class Rule>
    Bisection bisect_unordered(Rule& rule)
    {
        const Bisection cut = divide(rule, 0.5 * (begin() + end()));
        next_.append();
        return cut;
    }
    // Turns to the subinterval in which the way from one point to another one begins.
    void turn_to_side_of(double from, double to)
    {
        const auto contains_it = [=, this](Integer i) {
            const auto [low, high] = std::minmax(at_.begin[i], at_.end[i]);
            return from < to ? low <= from && from < high : low < from && from <= high;
        };
        Integer i = 0;
        while (!contains_it(i)) ++i;
        next_.turn_to(i);
    }

private:
    template <class Rule>
    Bisection divide(Rule& rule, double middle)
    {
        const Integer old = next_();
        Bisection cut{begin(), middle, end(), level() + 1, at_.integral[old], at_.error[old], {}, {}};
        cut.left = with_known_error(rule(cut.begin, middle, cut.level));
        cut.right = with_known_error(rule(middle, cut.end, cut.level));

        // The half with the larger error keeps the number.
        const Integer newest = count_++;
        const bool right_is_worse = cut.right.error > cut.left.error;
        store(right_is_worse ? newest : old, cut.begin, middle, cut.left);
        store(right_is_worse ? old : newest, middle, cut.end, cut.right);
        if (at_.level != nullptr) at_.level[old] = at_.level[newest] = cut.level;

        total_ = total_ + cut.integral() - cut.old_integral;
        total_error_ = total_error_ + cut.error() - cut.old_error;
        // What is gone was infinite, or so much larger than the rest that the difference shows nothing of it.
        if (!(total_error_ > 1e-10 * cut.old_error)) {
            total_ = sum();
            total_error_ = std::accumulate(at_.error, at_.error + count_, 0.0);
        }
        return cut;
    }

    void store(Integer i, double begin, double end, const Estimate& e)
    {
        at_.begin[i] = begin;
        at_.end[i] = end;
        at_.integral[i] = e.integral;
        at_.error[i] = e.error;
    }

    SubintervalArrays at_;
    Integer limit_;
    Integer count_ = 0;
    NextSubinterval next_;
    double total_ = 0.0;
    double total_error_ = 0.0;
};

}  // namespace xel::quadrature
