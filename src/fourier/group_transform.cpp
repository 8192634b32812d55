/*
 * Transforms many complex sequences side by side, through passes over the factors of the length,
 * or as a circular convolution with a chirp if a factor is too large. The constructor settles the
 * length and factors, lay_out takes memory for them, and for a convolution make_response must fill
 * the table, chirp and response before run. Passes write to the other buffer and swap, so callers
 * must take the result from data as it stands on return.
 */
#include "fourier/group_transform.hpp"

#include <algorithm>
#include <utility>

#include "fourier/butterflies.hpp"

namespace xel::fourier {
namespace {

constexpr Integer largest_direct_factor = 100;
// Twice this length still fits a signed 32-bit integer only as 2^31 - 1 at most, so lengths stop
// here.
constexpr Integer longest_convolution = Integer{1} << 30;

// Multiplies row j by root j, for all sequences. The result is in data, what was there in spare.
void turn_rows(std::ptrdiff_t rows, std::ptrdiff_t lanes, const Root* roots, Parts& data, Parts& spare)
{
    on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
        for (std::ptrdiff_t j = 0; j < rows; ++j) {
            const Root root = roots[j];
            sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t k, Of<V>) XEL_INLINE_LAMBDA {
                store_pair(spare + (j * lanes + k), load_pair<V>(data + (j * lanes + k)) * root);
            });
        }
    });
    // Swaps the caller's own descriptors, not the elements.
    std::swap(data, spare);
}

}  // namespace

bool needs_convolution(const Factors& factors) { return factors.largest() > largest_direct_factor; }

// The shortest one with few factors that holds a sequence of length n and its chirp on both sides.
Integer convolution_length(Integer n)
{
    // -1 tells the constructor that no permitted length is enough.
    if (n > longest_convolution / 2) return -1;
    Integer shortest = longest_convolution;
    for (Integer length : {1, 3, 5, 9, 15}) {
        while (length < 2 * n - 1) length *= 2;
        // For n = 101 at least 201 is needed: the candidates are 256, 384, 320, 288 and 240, and
        // 240 wins.
        shortest = std::min(shortest, length);
    }
    return shortest;
}

void make_chirp(Integer n, Integer length, Root* chirp, Parts response)
{
    const std::int64_t period = 2 * std::int64_t{n};
    std::fill_n(response.re, length, 0.0);
    std::fill_n(response.im, length, 0.0);
    for (std::int64_t j = 0; j < n; ++j) {
        // The root repeats after 2 n steps, so j * j can be reduced first; this keeps the angle
        // small and exact.
        chirp[j] = root_of_unity(j * j % period, period);
        // Includes the factor 1 / length that the unscaled forward and inverse passes leave over.
        const Root value = (1.0 / length) * conjugate(chirp[j]);
        store_pair(response + j, value);
        // Negative offsets wrap round to the end. As length is at least 2 n - 1, they never meet
        // the positive ones; j = 0 has no mirror and would fall outside.
        if (j > 0) store_pair(response + (length - j), value);
    }
}

void store_response(Integer length, ConstParts transform, Root* response)
{
    for (std::ptrdiff_t k = 0; k < length; ++k) {
        const std::ptrdiff_t mirrored = k == 0 ? 0 : length - k;
        // The response is even, so elements k and length - k differ only by rounding; their mean
        // makes them equal.
        response[k] = 0.5 * (load_pair<double>(transform + k) + load_pair<double>(transform + mirrored));
    }
}

// A caller's table fixes the factors and their order, because its blocks are laid out for them.
GroupTransform::GroupTransform(Integer n, const double* table)
    : n_(n), length_(n), factors_(table != nullptr ? table_factors(n) : factorise(n, {8, 4, 2, 3, 5})), table_(table)
{
    if (!needs_convolution(factors_)) return;
    length_ = convolution_length(n);
    if (length_ > 0) factors_ = factorise(length_, {8, 4, 6, 2, 3, 5});
    // The given table belongs to length n, not to the convolution length.
    table_ = nullptr;
}

void GroupTransform::lay_out(Arena& arena)
{
    if (table_ == nullptr) own_table_ = arena.take(2 * std::int64_t{length_});
    // Without a convolution chirp_ stays null, which is what run tests.
    if (length_ == n_) return;
    chirp_ = arena.take_roots(n_);
    response_ = arena.take_roots(length_);
}

void GroupTransform::make_response(Parts data, Parts spare)
{
    fill_table(length_, factors_, own_table_, [&](std::int64_t e) { return root_of_unity(e, length_); });
    make_chirp(n_, length_, chirp_, data);
    // Swaps the local data and spare, so the next line reads the result.
    run_passes(data, spare, 1);
    store_response(length_, data, response_);
}

void GroupTransform::run_passes(Parts& data, Parts& spare, std::ptrdiff_t lanes) const
{
    if (length_ == 1) return;
    const double* const table = table_ != nullptr ? table_ : own_table_;
    std::ptrdiff_t before = 1, l = length_;
    for (Integer f = 0; f < factors_.count; ++f) {
        const Integer p = factors_.radix[f];
        l /= p;
        // Block offsets follow from the factors done: for length 12 with radices 4 and 3, the
        // first block starts at 0 and uses 9 entries, the second starts at 12 - 12 / 4 = 9.
        run_pass(p, data, spare, lanes * before, l, ConstParts{table, table + length_} + (length_ - length_ / before));
        std::swap(data, spare);
        before *= p;
    }
}

// For a convolution both buffers must hold length_ * lanes elements, not just n_ * lanes.
void GroupTransform::run(Parts& data, Parts& spare, std::ptrdiff_t lanes) const
{
    if (chirp_ == nullptr) return run_passes(data, spare, lanes);

    turn_rows(n_, lanes, chirp_, data, spare);
    // Must follow turn_rows, which has swapped in a buffer with old contents beyond row n_.
    std::fill_n(data.re + n_ * lanes, (length_ - n_) * lanes, 0.0);
    std::fill_n(data.im + n_ * lanes, (length_ - n_) * lanes, 0.0);
    run_passes(data, spare, lanes);
    turn_rows(length_, lanes, response_, data, spare);
    // With real and imaginary parts exchanged, the same passes make the inverse transform.
    Parts exchanged{data.im, data.re}, exchanged_spare{spare.im, spare.re};
    run_passes(exchanged, exchanged_spare, lanes);
    // Exchanges the parts back, from the swapped descriptors, since the passes may have ended in
    // either buffer.
    data = {exchanged.im, exchanged.re};
    spare = {exchanged_spare.im, exchanged_spare.re};
    // Only the first n_ rows are results; the rest is left over from the convolution.
    turn_rows(n_, lanes, chirp_, data, spare);
}

}  // namespace xel::fourier
