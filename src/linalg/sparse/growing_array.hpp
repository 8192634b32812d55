// An array that becomes longer as it fills, for as many elements as a factorisation turns out to have.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/workspace.hpp"

namespace xel::sparse {

template <class T>
class GrowingArray {
public:
    GrowingArray() = default;
    ~GrowingArray() { release(data_); }
    GrowingArray(const GrowingArray&) = delete;
    GrowingArray& operator=(const GrowingArray&) = delete;

    // Makes it at least so long, and at least twice as long as it was, so that it moves seldom.
    bool reserve(std::ptrdiff_t length)
    {
        if (length <= length_) return true;
        const std::ptrdiff_t wanted = std::max(length, 2 * length_);
        const std::ptrdiff_t bytes = bytes_of<T>(wanted);
        T* const moved = bytes < 0 ? nullptr : static_cast<T*>(x04bcc(data_, static_cast<std::size_t>(bytes)));
        if (moved == nullptr) return false;
        data_ = moved;
        length_ = wanted;
        return true;
    }
    T* data() const { return data_; }
    T& operator[](std::ptrdiff_t i) const { return data_[i]; }

private:
    T* data_ = nullptr;
    std::ptrdiff_t length_ = 0;
};

}  // namespace xel::sparse
