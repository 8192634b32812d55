// An array that becomes longer as it fills, for as many elements as there turn out to be.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/workspace.hpp"

namespace xel {

template <class T>
class GrowingArray {
public:
    GrowingArray() = default;
    ~GrowingArray() { release(data_); }
    GrowingArray(const GrowingArray&) = delete;
    GrowingArray& operator=(const GrowingArray&) = delete;

    // Makes the array at least so long, and at least twice as long as it was, so that it seldom moves.
    bool reserve(std::ptrdiff_t length)
    {
        if (length <= length_) return true;
        const std::ptrdiff_t wanted = std::max(length, 2 * length_);
        if (!resize(data_, wanted)) return false;
        length_ = wanted;
        return true;
    }
    T* data() const { return data_; }
    T& operator[](std::ptrdiff_t i) const { return data_[i]; }

private:
    T* data_ = nullptr;
    std::ptrdiff_t length_ = 0;
};

}  // namespace xel
