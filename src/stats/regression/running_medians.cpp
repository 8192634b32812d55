#include "stats/regression/running_medians.hpp"

#include <algorithm>
#include <limits>

#include "frame/number_sort.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

// The first value is compared with what the next two lead to expect.
double end_median(double end, double next, double second) { return median(3.0 * next - 2.0 * second, end, next); }

// Replaces all but the ends by combine(value before, value, value after), of the values as they were.
template <class Combine>
void replace_inner(std::ptrdiff_t n, double y[], Combine combine)
{
    double before = y[0];
    for (std::ptrdiff_t i = 1; i < n - 1; ++i) {
        const double at = y[i];
        y[i] = combine(before, at, y[i + 1]);
        before = at;
    }
}

template <int span>  // see take_running_medians()
void take_medians(std::ptrdiff_t n, double y[])
{
    double window[span], sorted[span];
    std::copy_n(y, span, window);
    for (std::ptrdiff_t i = span / 2;; ++i) {
        std::copy_n(window, span, sorted);
        insertion_sort(sorted, sorted + span, std::less<double>{});
        y[i] = span % 2 == 1 ? sorted[span / 2] : 0.5 * sorted[span / 2 - 1] + 0.5 * sorted[span / 2];
        const std::ptrdiff_t next = i + span - span / 2;
        if (next == n) return;
        std::copy(window + 1, window + span, window);
        window[span - 1] = y[next];
    }
}

// The largest key from one place to the last one taken in, where both only move forward, but for a few places that
// value() may go back.
template <class Key>
class SlidingMaximum {
public:
    SlidingMaximum(Integer queue[], Key key) : queue_(queue), key_(key) {}
    void extend(std::ptrdiff_t p)
    {
        while (last_ > first_ && !(key_(queue_[last_ - 1]) > key_(p))) --last_;
        queue_[last_++] = static_cast<Integer>(p);
    }
    void drop_before(std::ptrdiff_t p)
    {
        while (first_ < last_ && queue_[first_] < p) ++first_;
    }
    double value(std::ptrdiff_t from) const
    {
        std::ptrdiff_t k = first_;
        while (k < last_ && queue_[k] < from) ++k;
        return k == last_ ? -std::numeric_limits<double>::infinity() : key_(queue_[k]);
    }

private:
    Integer* queue_;
    Key key_;
    std::ptrdiff_t first_ = 0, last_ = 0;
};

}  // namespace

RootSmoother::RootSmoother(Integer n, const double data[])
    : n_(n),
      blur_(blur_of(n, data)),
      memory_(array(values_, n), array(reach_, n), array(queues_[0], std::ptrdiff_t{n} + 1),
              array(queues_[1], std::ptrdiff_t{n} + 1))
{
}

// Look at a value as at all thresholds it reaches. For each threshold, neighbours on the same side of it stay as they
// are, and between such pairs the sides alternate; each pass moves the pairs' sides one place on. So a value ends up on
// the side of the nearest pair, and a pair decides the thresholds up to its smaller and above its larger value. An end
// never changes and counts as a pair by itself.
void RootSmoother::find_root(double y[]) const
{
    const auto smaller = [&](std::ptrdiff_t p) {  // of pair p, which is y[p-1] and y[p]
        return p == 0 ? y[0] : p == n_ ? y[n_ - 1] : std::min(y[p - 1], y[p]);
    };
    const auto minus_larger = [&](std::ptrdiff_t p) {
        return -(p == 0 ? y[0] : p == n_ ? y[n_ - 1] : std::max(y[p - 1], y[p]));
    };

    // How many pairs on each side of a value it takes to decide all thresholds.
    {
        SlidingMaximum low(queues_[0], smaller);
        SlidingMaximum minus_high(queues_[1], minus_larger);
        std::ptrdiff_t end = 0, reach = 1;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            reach = std::max<std::ptrdiff_t>(reach - 1, 1);
            for (;; ++reach) {
                for (; end <= i + reach; ++end) {
                    low.extend(end);
                    minus_high.extend(end);
                }
                const std::ptrdiff_t first = i - reach + 1;
                if (low.value(first) >= -minus_high.value(first) || first == 0 || i + reach == n_) break;
            }
            low.drop_before(i - reach + 1);
            minus_high.drop_before(i - reach + 1);
            reach_[i] = static_cast<Integer>(reach);
        }
    }
    // Pairs nearer to a value than its reach leave some thresholds open; the two pairs at the reach decide these.
    SlidingMaximum low(queues_[0], smaller);
    SlidingMaximum minus_high(queues_[1], minus_larger);
    std::ptrdiff_t end = 0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const std::ptrdiff_t reach = reach_[i], first = i - reach + 1, last = i + reach;
        for (; end < last; ++end) {
            low.extend(end);
            minus_high.extend(end);
        }
        low.drop_before(first + 1);
        minus_high.drop_before(first + 1);
        const double decided = std::max(smaller(first), smaller(last));
        values_[i] = std::min(std::max(decided, low.value(first + 1)), -minus_high.value(first + 1));
    }
    std::copy_n(values_, n_, y);
}

void RootSmoother::settle(double y[]) const
{
    find_root(y);
    smooth_ends(n_, y);
}

void RootSmoother::smooth(double y[]) const
{
    settle(y);
    if (split_plateaus(n_, y, blur_)) {
        settle(y);
        if (split_plateaus(n_, y, blur_)) settle(y);
    }
    take_weighted_means(n_, y);
}

void smooth_by_spans(std::ptrdiff_t n, double y[])
{
    const double last = take_medians_of_four(n, y);
    take_means_of_two(n, y, last);
    take_medians_of_five(n, y);
    take_medians_of_three(n, y);
    smooth_ends(n, y);
    take_weighted_means(n, y);
}

// ---- The steps ----

void take_running_medians(std::ptrdiff_t n, double y[], Integer span)
{
    switch (span) {
        case 2:
            return take_medians<2>(n, y);
        case 3:
            return take_medians<3>(n, y);
        case 4:
            return take_medians<4>(n, y);
        case 5:
            return take_medians<5>(n, y);
        default:
            return;
    }
}

double take_medians_of_four(std::ptrdiff_t n, double y[])
{
    const double first = y[0], second = y[1], before_last = y[n - 2], last = y[n - 1];
    take_medians<4>(n, y);
    y[1] = 0.5 * first + 0.5 * second;
    y[n - 1] = 0.5 * before_last + 0.5 * last;
    return last;
}

void take_means_of_two(std::ptrdiff_t n, double y[], double last)
{
    for (std::ptrdiff_t i = 1; i < n - 1; ++i) y[i] = 0.5 * y[i] + 0.5 * y[i + 1];
    y[n - 1] = last;
}

void take_medians_of_five(std::ptrdiff_t n, double y[])
{
    const double next_to_first = median(y[0], y[1], y[2]), next_to_last = median(y[n - 1], y[n - 2], y[n - 3]);
    take_medians<5>(n, y);
    y[1] = next_to_first;
    y[n - 2] = next_to_last;
}

bool take_medians_of_three(std::ptrdiff_t n, double y[])
{
    bool changed = false;
    replace_inner(n, y, [&](double before, double at, double after) {
        const double middle = median(before, at, after);
        changed = changed || middle != at;
        return middle;
    });
    return changed;
}

void take_weighted_means(std::ptrdiff_t n, double y[])
{
    replace_inner(n, y, [](double before, double at, double after) { return 0.25 * before + 0.5 * at + 0.25 * after; });
}

void smooth_ends(std::ptrdiff_t n, double y[])
{
    y[0] = end_median(y[0], y[1], y[2]);
    y[n - 1] = end_median(y[n - 1], y[n - 2], y[n - 3]);
}

bool split_plateaus(std::ptrdiff_t n, double y[], double blur)
{
    const auto is_above = [blur](double a, double b) { return a - b > blur; };
    bool changed = false;
    double before[3] = {0.0, 0.0, y[0]};  // y[i-2], y[i-1], y[i] as they were
    for (std::ptrdiff_t i = 0; i < n - 1; ++i) {
        const double at = before[2], next = y[i + 1];  // only y[i] has been written to
        if (!is_above(at, next) && !is_above(next, at)) {
            const double left = i > 0 ? before[1] : y[2], right = i < n - 2 ? y[i + 2] : before[1];
            if ((is_above(at, left) && is_above(next, right)) || (is_above(left, at) && is_above(right, next))) {
                if (i > 1) y[i] = end_median(at, before[1], before[0]);
                if (i < n - 3) y[i + 1] = end_median(next, y[i + 2], y[i + 3]);
                changed = changed || y[i] != at || y[i + 1] != next;
            }
        }
        before[0] = before[1];
        before[1] = before[2];
        before[2] = next;
    }
    return changed;
}

}  // namespace xel::stats
