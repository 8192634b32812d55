// Scratch of kernels. It comes from the heap, since a thread may have little stack.
#pragma once

#include <cstddef>
#include <cstdint>

#include "frame/workspace.hpp"

namespace xel {

// Room for the wanted number of elements, on a cache line. A kernel has no way to fail: where there is no memory, and
// for short arrays, there are own_size elements, which lie on the stack.
template <class T, std::ptrdiff_t own_size>
class Scratch {
public:
    explicit Scratch(std::ptrdiff_t wanted)
        : block_(wanted > own_size ? allocate<T>(wanted + line) : nullptr), size_(block_ ? wanted : own_size)
    {
    }
    std::ptrdiff_t size() const { return size_; }
    T* data()
    {
        if (!block_) return reinterpret_cast<T*>(own_);
        const std::uintptr_t beyond = reinterpret_cast<std::uintptr_t>(block_.data()) % line_bytes;
        return block_ + (line_bytes - beyond) % line_bytes / sizeof(T);
    }

private:
    static constexpr std::ptrdiff_t line_bytes = 64, line = line_bytes / sizeof(T);

    const Workspace<T> block_;
    const std::ptrdiff_t size_;
    alignas(line_bytes) std::byte own_[own_size * sizeof(T)];
};

}  // namespace xel
