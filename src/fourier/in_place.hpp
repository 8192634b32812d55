// The transforms of one sequence in its own place, without further memory: slower than the engine, and there for when
// memory is short.
#pragma once

#include "fourier/passes.hpp"

namespace xel::fourier {

// How a length is taken apart. All lists end in 0.
struct InPlaceFactors {
    static constexpr Integer largest = 19, most = 20, largest_power_of_2 = 8;

    Integer passes[most + 1];       // radices; 1 stands for a factor 2 that a later 4 or 8 contains
    Integer permutation[most + 1];  // reads the same both ways: the square part, around all that is square-free
    Integer square_root;            // of the square part
    Integer free[most + 1];         // the primes of the square-free part, if there are two or more

    // Takes n apart. Returns XE_NOERROR, XE_C06_FACTOR_GT or XE_C06_TOO_MANY_FACTORS.
    Integer find(Integer n, Integer largest_prime = largest, Integer merged_power = largest_power_of_2);
};

// Exchange the elements of x, and of y unless it is null, so that position p gets the element whose digits, to the
// bases of the prime factors, are those of p reversed. reverse_digits does it for the bases `permutation` alone.
void reorder(Integer n, double* x, double* y, const Integer* permutation, Integer square_root, const Integer* free);
void reverse_digits(Integer n, double* x, double* y, const Integer* permutation);

// One pass of the given radix and span on each block of radix * span elements.
void complex_pass(Integer n, double* x, double* y, Integer span, Integer radix);
void real_pass(Integer n, double* x, Integer span, Integer radix);
void hermitian_pass(Integer n, double* x, Integer span, Integer radix);

// Runs all passes of a transform, with the radices in `passes`.
void complex_passes(Integer n, double* x, double* y, const Integer* passes);
void real_passes(Integer n, double* x, const Integer* passes);
void hermitian_passes(Integer n, double* x, const Integer* passes);

}  // namespace xel::fourier
