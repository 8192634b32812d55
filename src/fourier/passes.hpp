// The passes that a transform is made of, on many interleaved sequences at once: element j of sequence k lies at
// j * lanes + k. They sort themselves: the result comes out in natural order.
#pragma once

#include <cstddef>

#include "fourier/roots.hpp"

namespace xel::fourier {

// An array of complex numbers as two arrays.
template <class T>
struct PartsOf {
    T *re, *im;
    PartsOf operator+(std::ptrdiff_t offset) const { return {re + offset, im + offset}; }
    operator PartsOf<const T>() const { return {re, im}; }
};
using Parts = PartsOf<double>;
using ConstParts = PartsOf<const double>;

// One pass of radix p: for each of the l twiddle factors i and each of the `lanes` neighbours k, transforms the
// elements at (q l + i) lanes + k, q = 0 .. p - 1, multiplies result j by the twiddle factor (j - 1) l + i of the table
// block and puts it at (i p + j) lanes + k. from and to must not overlap.
void run_pass(Integer p, ConstParts from, Parts to, std::ptrdiff_t lanes, std::ptrdiff_t l, ConstParts twiddles);

}  // namespace xel::fourier
