// The numbers from 0 to n - 1 in a heap, whose first one is always at hand while the keys that they are ordered by
// change.
#pragma once

#include "xel/types.h"

namespace xel::sparse {

// before(i, j) says whether i comes before j.
template <class Before>
class IndexHeap {
public:
    // numbers and places have room for n elements each.
    IndexHeap(Integer numbers[], Integer places[], Before before) : numbers_(numbers), places_(places), before_(before)
    {
    }

    // Takes all numbers below n.
    void fill(Integer n)
    {
        size_ = n;
        for (Integer i = 0; i < n; ++i) numbers_[i] = places_[i] = i;
        for (Integer place = n / 2 - 1; place >= 0; --place) sink(place);
    }

    Integer take_first()
    {
        const Integer first = numbers_[0];
        --size_;
        if (size_ > 0) {
            put(numbers_[size_], 0);
            sink(0);
        }
        return first;
    }

    // The key of a number that is still there has changed. Call it before another one changes.
    void update(Integer number)
    {
        Integer place = places_[number];
        for (; place > 0 && before_(number, numbers_[(place - 1) / 2]); place = (place - 1) / 2)
            put(numbers_[(place - 1) / 2], place);
        put(number, place);
        sink(place);
    }

private:
    void put(Integer number, Integer place)
    {
        numbers_[place] = number;
        places_[number] = place;
    }
    void sink(Integer place)
    {
        const Integer number = numbers_[place];
        while (place < size_ / 2) {
            Integer child = 2 * place + 1;
            if (child + 1 < size_ && before_(numbers_[child + 1], numbers_[child])) ++child;
            if (!before_(numbers_[child], number)) break;
            put(numbers_[child], place);
            place = child;
        }
        put(number, place);
    }

    Integer size_ = 0;
    Integer *numbers_, *places_;
    Before before_;
};

}  // namespace xel::sparse
