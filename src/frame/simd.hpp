// Wider vector units, chosen at run time. A loop compiled for them computes the same bits: the order of its operations
// is unchanged, and nothing is fused.
//
//     with_wide_vectors(n >= 16, [&] { for (std::ptrdiff_t j = 0; j < n; ++j) y[j] += t * x[j]; });
//
// The choice costs a call, so a kernel makes it once, outside of all its loops, and not at all for a few elements.
#pragma once

#include "frame/vector_unit.hpp"

namespace xel {

#if defined(__x86_64__) || defined(__i386__)

// flatten, because what body calls must be compiled for the same processor. The target leaves out fma, since the
// compiler fuses complex products wherever it may use that, whatever -ffp-contract says.
template <class Body>
[[gnu::target("avx2"), gnu::flatten, gnu::noinline]] void with_avx2(const Body& body)
{
    body();
}

// Code that spells out its vectors has one version for those of 256 bits and a plain one.
template <class Wide, class Plain>
void with_wide_vectors(bool worthwhile, const Wide& wide, const Plain& plain)
{
    if (worthwhile && __builtin_cpu_supports("avx2") && chosen_vector_width.load(std::memory_order_relaxed) != 2)
        with_avx2(wide);
    else plain();
}

// Keeps a loop that adds to sum from taking its terms in pairs. The order allows no gain from that, and loading two
// elements at once stalls the processor when one of them has just been written.
inline void add_singly(double& sum) { asm("" : "+x"(sum)); }

#else

template <class Wide, class Plain>
void with_wide_vectors(bool, const Wide&, const Plain& plain)
{
    plain();
}

inline void add_singly(double&) {}

#endif

template <class Body>
void with_wide_vectors(bool worthwhile, const Body& body)
{
    with_wide_vectors(worthwhile, body, body);
}

}  // namespace xel
