// Single passes of the real and Hermitian transforms, in half-complex storage of any spacing.
#pragma once

#include <cstddef>

#include "fourier/butterflies.hpp"

namespace xel::fourier {

// A Hermitian sequence of length n: the real part of element k <= n / 2 is number k, the imaginary part number n - k.
// The elements 0 and n / 2, which are real, are stored at `edge` times their value.
template <class T>
struct HalfComplex {
    T* numbers;
    std::ptrdiff_t spacing, n;
    double edge = 1.0;

    T& number(std::ptrdiff_t k) const { return numbers[k * spacing]; }
    Root get(std::ptrdiff_t k) const
    {
        if (k == 0 || 2 * k == n) return {number(k) / edge, 0.0};
        return 2 * k < n ? Root{number(k), number(n - k)} : Root{number(n - k), -number(k)};
    }
    void put(std::ptrdiff_t k, const Root& value) const
    {
        if (k == 0 || 2 * k == n) number(k) = edge * value.re;
        else if (2 * k < n) number(k) = value.re, number(n - k) = value.im;
        else number(n - k) = value.re, number(k) = -value.im;
    }
};

template <int P, class Read, class Write>
void fixed_butterfly(const Read& read, const Write& write)
{
    Root a[P];
    for (Integer q = 0; q < P; ++q) a[q] = read(q);
    butterfly(a);
    for (Integer j = 0; j < P; ++j) write(j, a[j]);
}

// The transform of p numbers, p one of the radices of the passes; root as for odd_butterfly. Everything is read before
// anything is written, but for a p above 19.
template <class RootOf, class Read, class Write>
void any_butterfly(Integer p, const RootOf& root, const Read& read, const Write& write)
{
    switch (p) {
        case 2:
            return fixed_butterfly<2>(read, write);
        case 3:
            return fixed_butterfly<3>(read, write);
        case 4:
            return fixed_butterfly<4>(read, write);
        case 5:
            return fixed_butterfly<5>(read, write);
        case 6:
            return fixed_butterfly<6>(read, write);
        case 8:
            return fixed_butterfly<8>(read, write);
        default:
            break;
    }
    constexpr Integer few = 19;
    if (p > few) return odd_butterfly<double>(p, root, read, write);
    Root a[few]{};
    for (Integer q = 0; q < p; ++q) a[q] = read(q);
    odd_butterfly<double>(
        p, root, [&](Integer q) { return a[q]; }, write);
}

// The transform `whole` of a real sequence from those of its p parts j, j + p, j + 2 p, ..., each of length l.
// twiddle(j, i) is e^(-2 pi i i j / (p l)).
template <class RootOf, class Twiddle, class Part, class Whole>
void join(Integer p, std::ptrdiff_t l, const RootOf& root, const Twiddle& twiddle, const Part& part, const Whole& whole)
{
    for (std::ptrdiff_t i = 0; i <= l / 2; ++i) {
        any_butterfly(
            p, root, [&](Integer j) { return i == 0 || j == 0 ? part(j).get(i) : part(j).get(i) * twiddle(j, i); },
            [&](Integer q, const Root& value) { whole.put(q * l + i, value); });
    }
}

// The reverse of that step: from a Hermitian sequence `whole` to the p Hermitian sequences whose transforms are the
// elements j, j + p, j + 2 p, ... of its own.
template <class RootOf, class Twiddle, class Part, class Whole>
void split(Integer p, std::ptrdiff_t l, const RootOf& root, const Twiddle& twiddle, const Part& part,
           const Whole& whole)
{
    for (std::ptrdiff_t i = 0; i <= l / 2; ++i) {
        any_butterfly(
            p, root, [&](Integer q) { return whole.get(q * l + i); },
            [&](Integer j, const Root& value) { part(j).put(i, i == 0 || j == 0 ? value : value * twiddle(j, i)); });
    }
}

}  // namespace xel::fourier
