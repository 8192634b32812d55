#include "linalg/dense/turn_chain.hpp"

#include <algorithm>
#include <cstdint>

#include "frame/simd.hpp"

namespace xel {
namespace {

using Pack = double __attribute__((vector_size(32)));
using InMemory = double __attribute__((vector_size(32), aligned(8), may_alias));

// Turns some columns side by side, whose elements stay in registers from one turn to the next.
template <int width, int order>
void follow(const TurnChain<order>& chain, double* a, std::ptrdiff_t down)
{
    constexpr int packs = width / 4;
    Pack rows[order][packs];
    const auto in_memory = [=](int k, int g) { return reinterpret_cast<InMemory*>(a + k * down) + g; };

#pragma GCC unroll 3
    for (int k = 0; k < order - 1; ++k)
#pragma GCC unroll 4
        for (int g = 0; g < packs; ++g) rows[k][g] = *in_memory(k, g);
    for (int i = 0; i < chain.count; ++i) {
        const auto& m = chain.turns[i].at;
#pragma GCC unroll 4
        for (int g = 0; g < packs; ++g) {
            rows[order - 1][g] = *in_memory(i + order - 1, g);
            Pack turned[order];
#pragma GCC unroll 3
            for (int k = 0; k < order; ++k) {
                turned[k] = m[k][0] * rows[0][g];
#pragma GCC unroll 3
                for (int l = 1; l < order; ++l) turned[k] += m[k][l] * rows[l][g];
            }
            *in_memory(i, g) = turned[0];
#pragma GCC unroll 3
            for (int k = 1; k < order; ++k) rows[k - 1][g] = turned[k];
        }
    }
#pragma GCC unroll 3
    for (int k = 0; k < order - 1; ++k)
#pragma GCC unroll 4
        for (int g = 0; g < packs; ++g) *in_memory(chain.count + k, g) = rows[k][g];
}

// Turns as many columns as fill packs; returns their number.
template <int order>
std::ptrdiff_t follow_all(const TurnChain<order>& chain, std::ptrdiff_t columns, double* a, std::ptrdiff_t down)
{
    constexpr int most = order == 2 ? 16 : 8;
    std::ptrdiff_t j = 0;
    for (; j + most <= columns; j += most) follow<most>(chain, a + j, down);
    for (; j + 4 <= columns; j += 4) follow<4>(chain, a + j, down);
    return j;
}

// Element k of line i becomes element i of line k, in a square of four lines.
void transpose_square(const double* from, std::ptrdiff_t from_step, double* to, std::ptrdiff_t to_step)
{
    using Order = std::int64_t __attribute__((vector_size(32)));
    const auto line = [=](int k) { return reinterpret_cast<const InMemory*>(from + k * from_step); };
    const auto put = [=](int k, const Pack& x) { *reinterpret_cast<InMemory*>(to + k * to_step) = x; };
    const Pack a = *line(0), b = *line(1), c = *line(2), d = *line(3);
    const Pack even = __builtin_shuffle(a, b, Order{0, 4, 2, 6}), odd = __builtin_shuffle(a, b, Order{1, 5, 3, 7});
    const Pack next_even = __builtin_shuffle(c, d, Order{0, 4, 2, 6});
    const Pack next_odd = __builtin_shuffle(c, d, Order{1, 5, 3, 7});
    put(0, __builtin_shuffle(even, next_even, Order{0, 1, 4, 5}));
    put(1, __builtin_shuffle(odd, next_odd, Order{0, 1, 4, 5}));
    put(2, __builtin_shuffle(even, next_even, Order{2, 3, 6, 7}));
    put(3, __builtin_shuffle(odd, next_odd, Order{2, 3, 6, 7}));
}

// Transposes between some lines of a matrix and a strip. Four lines of the matrix are finished before the next ones are
// touched, since those of a large matrix can drive each other out of the cache.
template <bool to_strip>
void exchange(std::ptrdiff_t lines, std::ptrdiff_t length, double* matrix, std::ptrdiff_t matrix_step, double* strip,
              std::ptrdiff_t strip_step)
{
    const std::ptrdiff_t whole_lines = lines / 4 * 4, whole_length = length / 4 * 4;
    for (std::ptrdiff_t i = 0; i < whole_lines; i += 4)
        for (std::ptrdiff_t k = 0; k < whole_length; k += 4) {
            double *const in_matrix = matrix + i * matrix_step + k, *const in_strip = strip + k * strip_step + i;
            if constexpr (to_strip) transpose_square(in_matrix, matrix_step, in_strip, strip_step);
            else transpose_square(in_strip, strip_step, in_matrix, matrix_step);
        }
    for (std::ptrdiff_t i = 0; i < lines; ++i)
        for (std::ptrdiff_t k = i < whole_lines ? whole_length : 0; k < length; ++k) {
            double &in_matrix = matrix[i * matrix_step + k], &in_strip = strip[k * strip_step + i];
            if constexpr (to_strip) in_strip = in_matrix;
            else in_matrix = in_strip;
        }
}

// Columns that are apart, each with its elements side by side in memory, though maybe the last one first, are brought
// together for the turns.
template <int order>
void gather_and_follow(const TurnChain<order>& chain, std::ptrdiff_t columns, const MatrixView<double>& a)
{
    constexpr std::ptrdiff_t most = 32;
    const std::ptrdiff_t rows = chain.count + order - 1;
    double strip[(TurnChain<order>::most + order - 1) * most];
    const bool backwards = a.down < 0;
    double* const start = backwards ? strip + (rows - 1) * most : strip;
    const std::ptrdiff_t step = backwards ? -most : most;
    for (std::ptrdiff_t j = 0; j < columns; j += most) {
        const std::ptrdiff_t count = std::min(most, columns - j), filled = (count + 3) / 4 * 4;
        double* const first = &a(backwards ? rows - 1 : 0, j);
        for (std::ptrdiff_t i = 0; i < rows; ++i) std::fill_n(strip + i * most + count, filled - count, 0.0);
        exchange<true>(count, rows, first, a.across, start, step);
        follow_all(chain, filled, strip, most);
        exchange<false>(count, rows, first, a.across, start, step);
    }
}

}  // namespace

template <int order>
void turn_rows(const TurnChain<order>& chain, std::ptrdiff_t columns, const MatrixView<double>& a)
{
    if (!chain.acts || columns <= 0) return;
    with_wide_vectors(columns >= 4, [&] {
        if (a.across != 1) return gather_and_follow(chain, columns, a);
        const std::ptrdiff_t done = follow_all(chain, columns, a.first, a.down);
        for (int i = 0; i < chain.count; ++i) turn_rows(chain.turns[i], columns - done, a.from(i, done));
    });
}

template void turn_rows(const TurnChain<2>&, std::ptrdiff_t, const MatrixView<double>&);
template void turn_rows(const TurnChain<3>&, std::ptrdiff_t, const MatrixView<double>&);

}  // namespace xel
