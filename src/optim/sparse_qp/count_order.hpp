// Rows or columns of a sparse matrix in the order of their numbers of elements, kept so while elements come and go.
#pragma once

#include <utility>

#include "optim/sparse_qp/lu_factors.hpp"

namespace xel::optim::sparse {

struct CountOrder {
    Integer items, most;      // the largest possible number of elements
    Numbered<Integer> order;  // the items: those without elements first, then class by class
    Numbered<Integer> place;  // of each item in it
    Numbered<Integer> first;  // first[q]: where the class with q elements begins, q from 1 to most

    Integer beyond(Integer count) const { return count < most ? first[count + 1] : items + 1; }  // the next class

    // Each class in the order of its items' numbers.
    void build(Numbered<Integer> count) const
    {
        Integer next_empty = 1;
        for (Integer q = 1; q <= most; ++q) first[q] = 0;
        for (Integer item = 1; item <= items; ++item)
            if (count[item] > 0) ++first[count[item]];
        Integer start = items + 1;
        for (Integer q = most; q >= 1; --q) first[q] = start -= first[q];
        for (Integer item = 1; item <= items; ++item) {
            const Integer where = count[item] > 0 ? first[count[item]]++ : next_empty++;
            order[where] = item;
            place[item] = where;
        }
        for (Integer q = most; q >= 2; --q) first[q] = first[q - 1];
        if (most >= 1) first[1] = next_empty;
    }

    // Moves an item from class to class: over the last item of each on the way up, the first on the way down.
    void change(Integer item, Integer from, Integer to) const
    {
        for (; from < to; ++from) {
            exchange(item, beyond(from) - 1);
            --first[from + 1];
        }
        for (; from > to; --from) exchange(item, first[from]++);
    }

    // Moves the items with a count of 0 behind all others; place is lost.
    void move_empty_to_end(Numbered<Integer> count) const
    {
        Integer kept = 0, empty = 0;
        for (Integer k = 1; k <= items; ++k) {
            const Integer item = order[k];
            if (count[item] != 0) order[++kept] = item;
            else place[++empty] = item;
        }
        for (Integer k = 1; k <= empty; ++k) order[kept + k] = place[k];
    }

private:
    void exchange(Integer item, Integer where) const
    {
        const Integer other = order[where], old = place[item];
        order[old] = other;
        place[other] = old;
        order[where] = item;
        place[item] = where;
    }
};

}  // namespace xel::optim::sparse
