// The order of the subintervals by decreasing error, kept from bisection to bisection.
#pragma once

#include <algorithm>

#include "frame/number_sort.hpp"
#include "xel/types.h"

namespace xel::quadrature {

// How far the order is kept when count of at most limit subintervals are in use: never further than the remaining
// bisections can reach.
inline Integer ordered_length(Integer limit, Integer count)
{
    return count <= limit / 2 + 2 ? count : limit - count + 3;
}

// Puts the two halves of a bisection in their places, and chooses the next subinterval to bisect. Subintervals are
// numbered from first. worst was bisected; it kept its number for one half and has the place rank, from 0, in the
// order; the other half is the last of the count subintervals.
template <Integer first>
void reorder(Integer limit, Integer count, const double error[], Integer order[], Integer& worst, Integer& rank)
{
    const auto error_of = [=](Integer number) { return error[number - first]; };
    const Integer newest = count - 1 + first;
    if (count <= 2) {
        order[0] = first;
        order[1] = first + 1;
    } else {
        // A difficult integrand: the bisection has not lowered the error.
        const double larger = error_of(worst), smaller = error_of(newest);
        for (; rank > 0 && larger > error_of(order[rank - 1]); --rank) order[rank] = order[rank - 1];

        const Integer last = ordered_length(limit, count) - 1;
        Integer i = rank + 1;
        for (; i < last && larger < error_of(order[i]); ++i) order[i - 1] = order[i];
        if (i < last) {
            order[i - 1] = worst;
            Integer k = last - 1;
            for (; k >= i && smaller >= error_of(order[k]); --k) order[k + 1] = order[k];
            order[k + 1] = newest;
        } else {
            order[last - 1] = worst;
            order[last] = newest;
        }
    }
    worst = order[rank];
}

// The choice among subintervals that are numbered from 0. Their numbers stand in an array with limit entries, rank_ of
// them passed over: they have larger errors than the next one, and are left out of the choice for a while.
//
//   in order:  | passed over | next | the others, by decreasing error | free |
//   as a heap: | next | the others, as a heap | free | passed over, the last one first |
//
// The array begins in order, and becomes a heap for good where there are so many subintervals that finding places in an
// order would take longer than the rule.
class NextSubinterval {
public:
    NextSubinterval(const double error[], Integer order[], Integer limit) : error_(error), order_(order), limit_(limit)
    {
    }

    // The subintervals come in their order, or are sorted afterwards. Until they are sorted, turn_to chooses any of
    // them.
    void append()
    {
        order_[count_] = count_;
        ++count_;
    }
    void turn_to(Integer i) { next_ = i; }
    void sort()
    {
        sort_indices(order_, count_, [error = error_](Integer i, Integer j) {
            return error[i] > error[j] ? -1 : error[i] < error[j] ? 1 : j - i;
        });
        next_ = order_[0];
        if (count_ >= worth_a_heap) build_heap();
    }

    Integer operator()() const { return next_; }

    void turn_to_worst()
    {
        if (in_heap_) take_back(rank_);
        rank_ = 0;
        next_ = order_[0];
    }
    // Leaves the subinterval with the largest error out of the choice for a while.
    void pass_over_worst()
    {
        turn_to_worst();
        pass_over_next();
    }
    // Turns to the subinterval with the largest error among those that are wanted; the search begins at the present
    // one.
    template <class Predicate>
    bool seek(Predicate wanted)
    {
        for (const Integer last = ordered_length(limit_, count_); rank_ < last; pass_over_next()) {
            next_ = order_[in_heap_ ? 0 : rank_];
            if (wanted()) return true;
        }
        return false;
    }

    // The chosen subinterval is bisected between the calls of take and put_halves: it keeps its number for one half.
    void take()
    {
        if (in_heap_) std::pop_heap(order_, order_ + heap_length(), Before{error_});
    }
    void put_halves()
    {
        ++count_;
        if (in_heap_) return put_halves_into_heap();
        reorder<0>(limit_, count_, error_, order_, next_, rank_);
        const bool is_complete = ordered_length(limit_, count_) == count_;
        if (count_ >= worth_a_heap && is_complete && rank_ == 0) build_heap();
    }

private:
    static constexpr Integer worth_a_heap = 1000;  // subintervals

    // Whether subinterval i is bisected after j: of equal errors, the newest one comes first.
    struct Before {
        const double* error;
        bool operator()(Integer i, Integer j) const { return error[i] != error[j] ? error[i] < error[j] : i < j; }
    };

    void build_heap()
    {
        in_heap_ = true;
        std::make_heap(order_, order_ + count_, Before{error_});
        next_ = order_[0];
    }
    // take has put the first half behind the heap.
    void put_halves_into_heap()
    {
        order_[heap_length() - 1] = count_ - 1;
        std::push_heap(order_, order_ + heap_length() - 1, Before{error_});
        std::push_heap(order_, order_ + heap_length(), Before{error_});
        // A difficult integrand: the bisection has not lowered the error.
        Integer smaller = 0;
        while (smaller < rank_ && error_[next_] > error_[passed_over(smaller)]) ++smaller;
        take_back(smaller);
        next_ = order_[0];
    }
    Integer heap_length() const { return count_ - rank_; }
    // The subinterval that was passed over last is number 0.
    Integer& passed_over(Integer k) const { return order_[limit_ - rank_ + k]; }

    void pass_over_next()
    {
        if (in_heap_) {
            std::pop_heap(order_, order_ + heap_length(), Before{error_});
            order_[limit_ - rank_ - 1] = order_[heap_length() - 1];
        }
        ++rank_;
    }
    void take_back(Integer number)
    {
        for (; number > 0; --number) {
            const Integer last = passed_over(0);
            --rank_;
            order_[heap_length() - 1] = last;
            std::push_heap(order_, order_ + heap_length(), Before{error_});
        }
    }

    const double* error_;
    Integer* order_;
    Integer limit_;
    Integer count_ = 0;
    Integer next_ = 0;
    Integer rank_ = 0;
    bool in_heap_ = false;
};

}  // namespace xel::quadrature
