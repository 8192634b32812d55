// A matrix in either storage order, with unused elements between its lines, for tests that run one case on all of them.
#pragma once

#include <cstddef>
#include <cstring>
#include <vector>

#include "xel/types.h"

namespace xel::test {

enum class Order { by_rows, by_columns };

template <class T>
class StoredMatrix {
public:
    // Every element, the unused ones included, holds value.
    StoredMatrix(Order order, Integer rows, Integer columns, T value)
        : order_(order),
          stride_((order == Order::by_rows ? columns : rows) + 3),
          elements_(1 + static_cast<std::size_t>(stride_) * (order == Order::by_rows ? rows : columns), value)
    {
    }

    // Counted from 0.
    T& operator()(Integer i, Integer j)
    {
        return order_ == Order::by_rows ? elements_[std::size_t(i) * stride_ + j]
                                        : elements_[std::size_t(j) * stride_ + i];
    }
    T* data() { return elements_.data(); }
    Integer stride() const { return stride_; }

    // The same bits everywhere, so that NaNs compare and zeros have signs.
    friend bool operator==(const StoredMatrix& a, const StoredMatrix& b)
    {
        return a.elements_.size() == b.elements_.size() &&
               std::memcmp(a.elements_.data(), b.elements_.data(), a.elements_.size() * sizeof(T)) == 0;
    }

private:
    Order order_;
    Integer stride_;
    std::vector<T> elements_;
};

}  // namespace xel::test
