/*
 * Carries out one pass of a transform on interleaved sequences, from one buffer to another.
 * run_pass picks the code by radix: 2 to 6 and 8 have butterflies of fixed size, the others share
 * a loop that takes the roots of its radix from the twiddle table. Both variants sweep over the
 * lanes inside the loop over i, since all lanes share the twiddle factors of one i.
 */
#include "fourier/passes.hpp"

#include "fourier/butterflies.hpp"

namespace xel::fourier {
namespace {

template <int Width, int P>
XEL_INLINE void radix_pass(ConstParts from, Parts to, std::ptrdiff_t lanes, std::ptrdiff_t l, ConstParts twiddles)
{
    for (std::ptrdiff_t i = 0; i < l; ++i) {
        // With P = 2, l = 3 and lanes = 4, i = 1 reads at 4 + k and 16 + k and writes at 8 + k and
        // 12 + k. The first of these is an input of i = 2, hence the separate buffers.
        const ConstParts in = from + i * lanes;
        const Parts out = to + i * P * lanes;
        const auto transform = [&]<class V>(std::ptrdiff_t k, Pair<V>(&a)[P]) XEL_INLINE_LAMBDA {
#pragma GCC unroll 8
            for (int q = 0; q < P; ++q) a[q] = load_pair<V>(in + (q * l * lanes + k));
            butterfly(a);
            store_pair(out + k, a[0]);
        };
        // The twiddle factors for i = 0 are all 1, which saves the multiplications.
        if (i == 0) {
            sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t k, Of<V>) XEL_INLINE_LAMBDA {
                Pair<V> a[P];
                transform(k, a);
#pragma GCC unroll 8
                for (int j = 1; j < P; ++j) store_pair(out + (j * lanes + k), a[j]);
            });
        } else {
            Root w[P];
            for (int j = 1; j < P; ++j) w[j] = load_pair<double>(twiddles + ((j - 1) * l + i));
            sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t k, Of<V>) XEL_INLINE_LAMBDA {
                Pair<V> a[P];
                transform(k, a);
#pragma GCC unroll 8
                for (int j = 1; j < P; ++j) store_pair(out + (j * lanes + k), a[j] * w[j]);
            });
        }
    }
}

// The first twiddle factor of each result would be 1: in its place the table holds the roots of the radix.
template <int Width>
XEL_INLINE void odd_pass(Integer p, ConstParts from, Parts to, std::ptrdiff_t lanes, std::ptrdiff_t l,
                         ConstParts twiddles)
{
    // For p = 7 and l = 4, root 3 is entry 8. r must be at least 1, as root 0 would lie before the
    // block.
    const auto root = [&](Integer r) XEL_INLINE_LAMBDA { return load_pair<double>(twiddles + (r - 1) * l); };
    for (std::ptrdiff_t i = 0; i < l; ++i) {
        const ConstParts in = from + i * lanes;
        const Parts out = to + i * p * lanes;
        sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t k, Of<V>) XEL_INLINE_LAMBDA {
            using Number = Pair<V>;
            odd_butterfly<V>(
                p, root, [&](Integer q) XEL_INLINE_LAMBDA { return load_pair<V>(in + (q * l * lanes + k)); },
                [&](Integer j, const Number& value) XEL_INLINE_LAMBDA {
                    // At i = 0 the entries are roots of the radix, so multiplying by them would
                    // spoil the results.
                    const bool plain = i == 0 || j == 0;
                    store_pair(out + (j * lanes + k),
                               plain ? value : value * load_pair<double>(twiddles + ((j - 1) * l + i)));
                });
        });
    }
}

}  // namespace

void run_pass(Integer p, ConstParts from, Parts to, std::ptrdiff_t lanes, std::ptrdiff_t l, ConstParts twiddles)
{
    on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
        // The cases must agree with has_own_pass, by which fill_table decides where to put roots
        // instead of ones.
        switch (p) {
            case 2:
                return radix_pass<Width, 2>(from, to, lanes, l, twiddles);
            case 3:
                return radix_pass<Width, 3>(from, to, lanes, l, twiddles);
            case 4:
                return radix_pass<Width, 4>(from, to, lanes, l, twiddles);
            case 5:
                return radix_pass<Width, 5>(from, to, lanes, l, twiddles);
            case 6:
                return radix_pass<Width, 6>(from, to, lanes, l, twiddles);
            case 8:
                return radix_pass<Width, 8>(from, to, lanes, l, twiddles);
            default:
                return odd_pass<Width>(p, from, to, lanes, l, twiddles);
        }
    });
}

}  // namespace xel::fourier
