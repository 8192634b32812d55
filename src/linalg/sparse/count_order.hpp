// Rows or columns of a sparse matrix in the order of their numbers of elements, kept so while elements come and go.
#pragma once

#include <algorithm>

#include "xel/types.h"

namespace xel::sparse {

struct CountOrder {
    Integer items, most;  // the largest possible number of elements
    Integer* order;       // the items: those without elements first, then class by class
    Integer* place;       // of each item in it
    Integer* first;       // where the classes with 1 to most elements begin

    // Where the class of items with so many elements begins; the class of items without any has no beginning of its
    // own.
    Integer& begin(Integer count) const { return first[count - 1]; }
    Integer end(Integer count) const { return count < most ? begin(count + 1) : items; }

    // Sorts the items into their classes, each class in the order of its items' numbers.
    void build(const Integer count[]) const
    {
        std::fill_n(first, most, 0);
        for (Integer item = 0; item < items; ++item)
            if (count[item] > 0) ++begin(count[item]);
        Integer start = items;
        for (Integer q = most; q >= 1; --q) begin(q) = start -= begin(q);
        Integer next_empty = 0;
        for (Integer item = 0; item < items; ++item) {
            const Integer where = count[item] > 0 ? begin(count[item])++ : next_empty++;
            order[where] = item;
            place[item] = where;
        }
        // Each beginning has moved to that of the next class.
        for (Integer q = most; q >= 2; --q) begin(q) = begin(q - 1);
        if (most >= 1) begin(1) = next_empty;
    }

    // Moves an item from class to class: over the last item of each on the way up, the first on the way down.
    void change(Integer item, Integer from, Integer to) const
    {
        for (; from < to; ++from) exchange(item, --begin(from + 1));
        for (; from > to; --from) exchange(item, begin(from)++);
    }

    // Moves the items with a count of 0 behind all others; place is lost.
    void move_empty_to_end(const Integer count[]) const
    {
        Integer kept = 0, empty = 0;
        for (Integer k = 0; k < items; ++k) {
            const Integer item = order[k];
            if (count[item] != 0) order[kept++] = item;
            else place[empty++] = item;
        }
        std::copy_n(place, empty, order + kept);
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

}  // namespace xel::sparse
