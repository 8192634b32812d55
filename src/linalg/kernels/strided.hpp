// A vector as the kernels receive it: walked by its increment, from its far end when that is negative.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel {

template <class T>
class Strided {
public:
    Strided(T* x, Integer n, Integer increment)
        : first_(increment < 0 && n > 0 ? x - (static_cast<std::ptrdiff_t>(n) - 1) * increment : x), step_(increment)
    {
    }

    T& operator[](std::ptrdiff_t k) const { return first_[k * step_]; }
    bool contiguous() const { return step_ == 1; }

    // Runs body with an accessor at(k); it is compiled for contiguous and for strided elements.
    template <class Body>
    void visit(Body body) const
    {
        T* const first = first_;
        const std::ptrdiff_t step = step_;
        if (step == 1) body([first](std::ptrdiff_t k) -> T& { return first[k]; });
        else body([first, step](std::ptrdiff_t k) -> T& { return first[k * step]; });
    }

private:
    T* first_;
    std::ptrdiff_t step_;
};

}  // namespace xel
