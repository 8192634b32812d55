// A vector that lists its nonzeros as long as they are few.
#pragma once

#include <algorithm>

#include "xel/types.h"

namespace xel::optim::sparse {

struct SparseVector {
    static constexpr Integer unlisted = -1;

    double* value = nullptr;   // all elements
    Integer* index = nullptr;  // of those that may be nonzero, from 0, in any order, each once
    Integer size = 0;
    Integer count = 0;         // of these, or unlisted
    double usual_share = 1.0;  // of nonzeros, when the vector is the result of solves of one kind

    void begin(Integer elements)
    {
        size = elements;
        count = 0;
        std::fill_n(value, size, 0.0);
    }
    bool is_listed() const { return count != unlisted; }
    bool has_many() const { return count == unlisted || count > size / 10; }

    // Adds change to element i of a vector with a list. An element that cancels stays listed, as next to nothing.
    void add(Integer i, double change)
    {
        const double old = value[i];
        if (old == 0.0) index[count++] = i;
        const double sum = old + change;
        value[i] = sum == 0.0 ? 1e-200 : sum;
    }
    // visit(i, element) for the nonzeros.
    template <class Visit>
    void each(Visit&& visit) const
    {
        if (is_listed()) {
            for (Integer k = 0; k < count; ++k) visit(index[k], value[index[k]]);
        } else {
            for (Integer i = 0; i < size; ++i)
                if (value[i] != 0.0) visit(i, value[i]);
        }
    }
    void clear()
    {
        if (has_many()) std::fill_n(value, size, 0.0);
        else
            for (Integer k = 0; k < count; ++k) value[index[k]] = 0.0;
        count = 0;
    }
    // Copies other into this vector, which must be clear.
    void copy(const SparseVector& other)
    {
        count = other.count;
        if (has_many()) {
            std::copy_n(other.value, size, value);
            std::copy_n(other.index, std::max(count, 0), index);
            return;
        }
        for (Integer k = 0; k < count; ++k) {
            const Integer i = index[k] = other.index[k];
            value[i] = other.value[i];
        }
    }
};

}  // namespace xel::optim::sparse
