// The same source for every width of the processor's vector units, chosen at run time. Lanes never mix and nothing is
// fused, so that all widths give the same bits.
#pragma once

#include <cstddef>

#include "frame/vector_unit.hpp"

#if defined(__x86_64__) || defined(__i386__)
#define XEL_HAS_WIDE_UNITS 1
#endif

// Code under on_widest_unit must end up inside it: a function left outside would be compiled for the narrow units.
#define XEL_INLINE [[gnu::always_inline]] inline
#define XEL_INLINE_LAMBDA __attribute__((always_inline))

namespace xel::fourier {

template <int Width>
struct VectorOf {
    typedef double type __attribute__((vector_size(Width * sizeof(double))));
};
template <>
struct VectorOf<1> {
    using type = double;
};
template <int Width>
using Vector = typename VectorOf<Width>::type;

// Vectors travel by reference: how they would be returned depends on the units that the caller is compiled for.
template <class V>
XEL_INLINE void load(const double* from, V& value)
{
    __builtin_memcpy(&value, from, sizeof value);
}
template <class V>
XEL_INLINE void store(double* to, const V& value)
{
    __builtin_memcpy(to, &value, sizeof value);
}

// Names a type of vector to a generic function.
template <class V>
struct Of {
};

// Calls body(k, Of<V>()) for all of 0 .. count - 1, a vector V of neighbours at a time. The last vector overlaps the
// one before it, so the body must not overwrite what it reads.
template <int Width, class Body>
XEL_INLINE void sweep(std::ptrdiff_t count, const Body& body)
{
    if (count >= Width) {
        for (std::ptrdiff_t k = 0; k < count - Width; k += Width) body(k, Of<Vector<Width>>{});
        body(count - Width, Of<Vector<Width>>{});
    } else if constexpr (Width > 4) {
        sweep<4>(count, body);
    } else {
        for (std::ptrdiff_t k = 0; k < count; ++k) body(k, Of<double>{});
    }
}

#ifdef XEL_HAS_WIDE_UNITS
template <class Body>
[[gnu::target("avx512f")]] void on_eight_lanes(const Body& body)
{
    body.template operator()<8>();
}
template <class Body>
[[gnu::target("avx2")]] void on_four_lanes(const Body& body)
{
    body.template operator()<4>();
}
#endif

// Calls body.operator()<Width>() with the width of this machine's vectors.
template <class Body>
void on_widest_unit(const Body& body)
{
#ifdef XEL_HAS_WIDE_UNITS
    const int width = vector_width();
    if (width == 8) return on_eight_lanes(body);
    if (width == 4) return on_four_lanes(body);
#endif
    body.template operator()<2>();
}

}  // namespace xel::fourier
