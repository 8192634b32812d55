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
// order; the other half is the last of the count subintervals. Of equal errors, the newest one comes first.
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
        for (; rank > 0 && error_of(worst) > error_of(order[rank - 1]); --rank) order[rank] = order[rank - 1];

        Integer* const last = order + ordered_length(limit, count) - 1;
        Integer* const others = std::min(order + rank + 1, last);
        const auto place = [=](Integer* from, Integer number) {
            return std::partition_point(from, last, [=](Integer i) { return error_of(i) > error_of(number); });
        };
        Integer* const behind_worst = place(others, worst);
        *std::move(others, behind_worst, others - 1) = worst;
        Integer* const new_place = place(behind_worst, newest);
        std::move_backward(new_place, last, last + 1);
        *new_place = newest;
    }
    worst = order[rank];
}

// The choice among subintervals that are numbered from 0. Those before a rank in the order are passed over.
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
    }

    Integer operator()() const { return next_; }

    void turn_to_worst() { next_ = order_[rank_ = 0]; }
    // Leaves the subinterval with the largest error out of the choice for a while.
    void pass_over_worst() { next_ = order_[rank_ = 1]; }
    // Turns to the subinterval with the largest error among those that are wanted; the search begins at the present
    // one.
    template <class Predicate>
    bool seek(Predicate wanted)
    {
        for (const Integer last = ordered_length(limit_, count_); rank_ < last; ++rank_) {
            next_ = order_[rank_];
            if (wanted()) return true;
        }
        return false;
    }

    // The chosen subinterval was bisected; it kept its number for one half.
    void put_halves() { reorder<0>(limit_, ++count_, error_, order_, next_, rank_); }

private:
    const double* error_;
    Integer* order_;
    Integer limit_;
    Integer count_ = 0;
    Integer next_ = 0;
    Integer rank_ = 0;
};

}  // namespace xel::quadrature
