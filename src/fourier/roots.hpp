// Roots of unity, factor lists and the tables of twiddle factors made from them.
#pragma once

#include <cstdint>
#include <initializer_list>

#include "frame/machine.hpp"
#include "xel/types.h"

namespace xel::fourier {

// A complex number, or one for each lane of a vector.
template <class V>
struct Pair {
    V re, im;
};
using Root = Pair<double>;

// e^(ix) for 0 <= x <= pi / 4, to a unit in the last place. The library's sine and cosine would be a good part of the
// whole work on a short sequence; in this range the series need eight terms.
inline Root short_turn(double x)
{
    const double square = x * x;
    double sine = 0.0, cosine = 0.0;  // what is missing from the first terms, as a part of them
#pragma GCC unroll 8
    for (int k = 16; k >= 2; k -= 2) {
        sine = square * (1.0 / (k * (k + 1))) * (1.0 - sine);
        cosine = square * (1.0 / (k * (k - 1))) * (1.0 - cosine);
    }
    return {1.0 - cosine, x - x * sine};
}

// e^(-2 pi i e / n) for 0 <= e < n, as accurate as short_turn: symmetry brings every angle into the first octant.
inline Root root_of_unity(std::int64_t e, std::int64_t n)
{
    std::int64_t eighths = 8 * e;
    const bool below = eighths > 4 * n;
    if (below) eighths = 8 * n - eighths;
    const bool left = eighths > 2 * n;
    if (left) eighths = 4 * n - eighths;
    const bool steep = eighths > n;
    if (steep) eighths = 2 * n - eighths;

    const Root turn = short_turn(pi * static_cast<double>(eighths) / static_cast<double>(4 * n));
    const double cosine = steep ? turn.im : turn.re, sine = steep ? turn.re : turn.im;
    return {left ? -cosine : cosine, below ? sine : -sine};
}

// The radices of the passes of one length. 3^19 is the longest list that an Integer needs.
struct Factors {
    Integer count = 0;
    Integer radix[30];
    Integer largest() const { return radix[count - 1]; }
};

// The prime factors of n, joined to radices: those from the list come first, as often as they divide; then the
// remaining primes in increasing order.
inline Factors factorise(Integer n, std::initializer_list<Integer> preferred)
{
    Factors factors;
    const auto take = [&](Integer divisor) {
        for (; n % divisor == 0; n /= divisor) factors.radix[factors.count++] = divisor;
    };
    if (n == 1) return {1, {1}};
    for (const Integer divisor : preferred) take(divisor);
    for (std::int64_t divisor = 7; n > 1; divisor += 2) take(divisor * divisor > n ? n : static_cast<Integer>(divisor));
    return factors;
}

// The list behind the callers' trigonometric tables.
inline Factors table_factors(Integer n) { return factorise(n, {6, 4, 2, 3, 5}); }

// Odd primes from 7 on share one pass, which finds the roots of its own radix among the twiddle factors.
constexpr bool has_own_pass(Integer radix) { return radix <= 6 || radix == 8; }

// Twiddle factors, pass by pass: for the radix p with l = n / (product of the radices up to p), the (p - 1) l numbers
// e^(-2 pi i j k / (p l)), k = 0 .. l - 1 within j = 1 .. p - 1. Real parts fill table[0 .. n - 2], imaginary parts
// follow from table[n]. root(e) gives e^(-2 pi i e / n).
template <class RootOf>
void fill_table(Integer n, const Factors& factors, double* table, const RootOf& root)
{
    double* re = table;
    double* im = table + n;
    std::int64_t before = 1;  // the product of the radices already done
    for (Integer f = 0; f < factors.count; ++f) {
        const std::int64_t p = factors.radix[f], l = n / (before * p);
        for (std::int64_t j = 1; j < p; ++j) {
            for (std::int64_t k = 0; k < l; ++k) {
                const Root twiddle =
                    k == 0 && !has_own_pass(factors.radix[f]) ? root(j * (n / p)) : root(j * k * before);
                *re++ = twiddle.re;
                *im++ = twiddle.im;
            }
        }
        before *= p;
    }
}

}  // namespace xel::fourier
