// A vector as the kernels receive it: a plain pointer, or elements a fixed step apart.
#pragma once

#include <concepts>
#include <cstddef>

#include "xel/types.h"

namespace xel {

template <class T>
class Strided {
public:
    // Elements first[0], first[step], ...; a pointer alone stands for neighbours in memory.
    template <std::convertible_to<T*> Pointer>
    Strided(const Pointer& first, std::ptrdiff_t step = 1) : first_(first), step_(step)
    {
    }
    // The n elements of a caller's vector, which a negative increment walks from its far end.
    Strided(T* x, std::ptrdiff_t n, std::ptrdiff_t increment)
        : first_(increment < 0 && n > 0 ? x - (n - 1) * increment : x), step_(increment)
    {
    }
    operator Strided<const T>() const { return {first_, step_}; }

    T& operator[](std::ptrdiff_t k) const { return first_[k * step_]; }
    T* first() const { return first_; }
    bool contiguous() const { return step_ == 1; }

    // The elements from x_k on, as of a pointer, and the n elements in reverse. Without elements there may be no
    // address.
    Strided operator+(std::ptrdiff_t k) const { return {first_ + k * step_, step_}; }
    Strided reversed(std::ptrdiff_t n) const { return n > 0 ? Strided(first_ + (n - 1) * step_, -step_) : *this; }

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

// Calls action(x_k) for k = 0, ..., n-1 in order.
template <class X, class Action>
void walk(std::ptrdiff_t n, Strided<X> x, Action action)
{
    x.visit([&](auto at) {
        for (std::ptrdiff_t k = 0; k < n; ++k) action(at(k));
    });
}

// Calls action(x_k, y_k) for k = 0, ..., n-1 in order.
template <class X, class Y, class Action>
void walk(std::ptrdiff_t n, Strided<X> x, Strided<Y> y, Action action)
{
    if (x.contiguous() && y.contiguous()) {
        X* const xs = x.first();
        Y* const ys = y.first();
        for (std::ptrdiff_t k = 0; k < n; ++k) action(xs[k], ys[k]);
    } else {
        for (std::ptrdiff_t k = 0; k < n; ++k) action(x[k], y[k]);
    }
}

}  // namespace xel
