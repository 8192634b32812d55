// Four rows abreast in one vector, for code that walks along them.
#pragma once

#include <cstddef>
#include <cstdint>

namespace xel {

// A pack holds the elements of the rows in one column. Packs are read and written for four columns at a time, so that
// the memory of each row is used as it lies. Only for code under with_wide_vectors.
struct FourRows {
    using Pack = double __attribute__((vector_size(32)));
    using InMemory = double __attribute__((vector_size(32), aligned(8), may_alias));
    using Order = std::int64_t __attribute__((vector_size(32)));
    static constexpr int lanes = 4;

    static void transpose(Pack* x)
    {
        const Pack even = __builtin_shuffle(x[0], x[1], Order{0, 4, 2, 6});
        const Pack odd = __builtin_shuffle(x[0], x[1], Order{1, 5, 3, 7});
        const Pack next_even = __builtin_shuffle(x[2], x[3], Order{0, 4, 2, 6});
        const Pack next_odd = __builtin_shuffle(x[2], x[3], Order{1, 5, 3, 7});
        x[0] = __builtin_shuffle(even, next_even, Order{0, 1, 4, 5});
        x[1] = __builtin_shuffle(odd, next_odd, Order{0, 1, 4, 5});
        x[2] = __builtin_shuffle(even, next_even, Order{2, 3, 6, 7});
        x[3] = __builtin_shuffle(odd, next_odd, Order{2, 3, 6, 7});
    }
    static void read(const double* a, std::ptrdiff_t stride, Pack* x)
    {
        for (int row = 0; row < lanes; ++row) x[row] = *reinterpret_cast<const InMemory*>(a + row * stride);
        transpose(x);
    }
    static void write(Pack* x, double* a, std::ptrdiff_t stride)
    {
        transpose(x);
        for (int row = 0; row < lanes; ++row) *reinterpret_cast<InMemory*>(a + row * stride) = x[row];
    }
};

}  // namespace xel
