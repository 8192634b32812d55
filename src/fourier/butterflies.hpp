// Transforms of a few numbers each: the butterflies under every pass. All take complex numbers in order and leave the
// transform with the exponent -2 pi i / P in order.
#pragma once

#include "fourier/passes.hpp"
#include "fourier/vector_units.hpp"

namespace xel::fourier {

template <class V>
XEL_INLINE Pair<V> load_pair(ConstParts from)
{
    Pair<V> value;
    load(from.re, value.re);
    load(from.im, value.im);
    return value;
}
template <class V>
XEL_INLINE void store_pair(Parts to, const Pair<V>& value)
{
    store(to.re, value.re);
    store(to.im, value.im);
}

template <class V>
XEL_INLINE Pair<V> operator+(const Pair<V>& a, const Pair<V>& b)
{
    return {a.re + b.re, a.im + b.im};
}
template <class V>
XEL_INLINE Pair<V> operator-(const Pair<V>& a, const Pair<V>& b)
{
    return {a.re - b.re, a.im - b.im};
}
template <class V>
XEL_INLINE Pair<V> operator*(double r, const Pair<V>& a)
{
    return {r * a.re, r * a.im};
}
// The product of a value with a root of unity, which may be one for all lanes or one for each.
template <class V, class W>
XEL_INLINE Pair<V> operator*(const Pair<V>& a, const Pair<W>& w)
{
    return {w.re * a.re - w.im * a.im, w.re * a.im + w.im * a.re};
}
template <class V>
XEL_INLINE Pair<V> conjugate(const Pair<V>& a)
{
    return {a.re, -a.im};
}
template <class V>
XEL_INLINE Pair<V> times_i(const Pair<V>& a)
{
    return {-a.im, a.re};
}

inline constexpr double sin_60 = 0.86602540378443864676;
inline constexpr double sqrt_half = 0.70710678118654752440;

template <class V>
XEL_INLINE void butterfly(Pair<V> (&a)[2])
{
    const Pair<V> sum = a[0] + a[1];
    a[1] = a[0] - a[1];
    a[0] = sum;
}

template <class V>
XEL_INLINE void butterfly(Pair<V> (&a)[3])
{
    const Pair<V> sum = a[1] + a[2];
    const Pair<V> middle = a[0] - 0.5 * sum, aside = times_i(sin_60 * (a[1] - a[2]));
    a[0] = a[0] + sum;
    a[1] = middle - aside;
    a[2] = middle + aside;
}

template <class V>
XEL_INLINE void butterfly(Pair<V> (&a)[4])
{
    const Pair<V> s = a[0] + a[2], d = a[0] - a[2];
    const Pair<V> t = a[1] + a[3], e = times_i(a[1] - a[3]);
    a[0] = s + t;
    a[1] = d - e;
    a[2] = s - t;
    a[3] = d + e;
}

template <class V>
XEL_INLINE void butterfly(Pair<V> (&a)[5])
{
    constexpr double sqrt_5_fourth = 0.55901699437494742410;
    constexpr double sin_72 = 0.95105651629515357212, sin_36 = 0.58778525229247312917;
    const Pair<V> s1 = a[1] + a[4], s2 = a[2] + a[3], d1 = a[1] - a[4], d2 = a[2] - a[3];
    const Pair<V> sum = s1 + s2, spread = sqrt_5_fourth * (s1 - s2), middle = a[0] - 0.25 * sum;
    const Pair<V> e1 = times_i(sin_72 * d1 + sin_36 * d2), e2 = times_i(sin_36 * d1 - sin_72 * d2);
    a[0] = a[0] + sum;
    a[1] = (middle + spread) - e1;
    a[2] = (middle - spread) - e2;
    a[3] = (middle - spread) + e2;
    a[4] = (middle + spread) + e1;
}

// The factors 2 and 3 have no common divisor, which saves the twiddle factors between their transforms.
template <class V>
XEL_INLINE void butterfly(Pair<V> (&a)[6])
{
    Pair<V> even[3] = {a[0], a[2], a[4]}, odd[3] = {a[3], a[5], a[1]};
    butterfly(even);
    butterfly(odd);
    a[0] = even[0] + odd[0];
    a[1] = even[1] - odd[1];
    a[2] = even[2] + odd[2];
    a[3] = even[0] - odd[0];
    a[4] = even[1] + odd[1];
    a[5] = even[2] - odd[2];
}

template <class V>
XEL_INLINE void butterfly(Pair<V> (&a)[8])
{
    Pair<V> even[4] = {a[0], a[2], a[4], a[6]}, odd[4] = {a[1], a[3], a[5], a[7]};
    butterfly(even);
    butterfly(odd);
    odd[1] = sqrt_half * Pair<V>{odd[1].re + odd[1].im, odd[1].im - odd[1].re};
    odd[2] = {odd[2].im, -odd[2].re};
    odd[3] = sqrt_half * Pair<V>{odd[3].im - odd[3].re, -(odd[3].re + odd[3].im)};
#pragma GCC unroll 4
    for (int q = 0; q < 4; ++q) {
        a[q] = even[q] + odd[q];
        a[q + 4] = even[q] - odd[q];
    }
}

// The transform of an odd number p of elements, of which read(q) gives the q-th and write(j, value) takes the j-th
// result; root(r) is e^(-2 pi i r / p) for 0 < r < p. Pairs q, p - q share their products.
template <class V, class RootOf, class Read, class Write>
XEL_INLINE void odd_butterfly(Integer p, const RootOf& root, const Read& read, const Write& write)
{
    const Integer half = (p - 1) / 2;
    const Pair<V> first = read(0);
    Pair<V> total = first;
    for (Integer q = 1; q <= half; ++q) total = total + (read(q) + read(p - q));
    write(0, total);
    for (Integer j = 1; j <= half; ++j) {
        Pair<V> middle = first, aside{};
        Integer r = 0;
        for (Integer q = 1; q <= half; ++q) {
            r += j;
            if (r >= p) r -= p;
            const Root w = root(r);
            const Pair<V> a = read(q), b = read(p - q);
            middle = middle + w.re * (a + b);
            aside = aside + w.im * (a - b);
        }
        write(j, middle + times_i(aside));
        write(p - j, middle - times_i(aside));
    }
}

}  // namespace xel::fourier
