// The multiplicative congruential generator behind every random number: x := 13^13 x mod 2^60, a stream for each
// thread.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <span>

#include "xel/types.h"

namespace xel::random {

// 64 states stand side by side, each 13^13 times the one before it. The uniforms of slots 1 to 63 are the batch that is
// handed out; when it is used up, these slots all move 63 steps on. Slot 0 keeps the state that the stream began with.
//
// States are written in four digits of 15 bits, so that every word size and vector unit computes them alike.
// The order of the fields is an interface: g05caz hands out their addresses.
struct Generator {
    static constexpr int slots = 64;
    static constexpr int batch_size = slots - 1;
    static constexpr double no_normal = 256.0;  // no normal deviate has this size
    static constexpr double no_gamma = -1.0;

    Integer digits[4][slots];  // least significant first
    Integer spare[3];          // part of the saved state, otherwise unused
    double carried_uniform;    // chooses the interval of the next normal deviate of g05ddc
    double carried_gamma;      // the second gamma(1/2) variate of the last pair made by g05dgc
    double batch[batch_size];
    Integer index;          // of the next uniform in the batch
    double carried_normal;  // the second normal deviate of the last pair made by g05fdc

    constexpr Generator() : digits{}, spare{}, batch{} { start(default_state); }

    // The next uniform variate, between 2^-59 and 1 - 2^-53.
    double next()
    {
        if (index >= batch_size) [[unlikely]]
            refill();
        return batch[index++];
    }

    // Up to n of the next uniform variates, n > 0: as many as the batch still has.
    std::span<const double> next_stretch(Integer n)
    {
        if (index >= batch_size) refill();
        const Integer length = std::min(n, batch_size - index);
        const double* const first = batch + index;
        index += length;
        return {first, static_cast<std::size_t>(length)};
    }

    // Begins the stream that follows state, with nothing carried over.
    constexpr void start(std::uint64_t state)
    {
        carried_uniform = 1.0;
        carried_gamma = no_gamma;
        carried_normal = no_normal;
        for (auto& digit : digits) {
            digit[0] = state & 0x7fff;
            state >>= 15;
        }
        rebuild();
    }

    // Begins the stream of a seed, whose sign doesn't count. The first value is skipped.
    void seed(Integer value)
    {
        const std::uint64_t magnitude = std::abs(std::int64_t{value});
        start(4 * magnitude + 2);
        index = 1;
    }

    // The state of the last uniform handed out, or the one that the stream began with.
    std::uint64_t last_state() const
    {
        std::uint64_t state = 0;
        for (int i = 4; i-- > 0;) state = state << 15 | static_cast<std::uint32_t>(digits[i][index]);
        return state;
    }

    // Computes slots 1 to 63 and the batch from slot 0.
    constexpr void rebuild()
    {
        for (int j = 1; j < slots; ++j) multiply(j - 1, one_step, j);
        fill_batch();
    }

    // Moves slots 1 to 63 on by 63 steps and computes their batch.
    void refill();
    // Does what refill does, compiled for the vector unit of the function that calls it.
    [[gnu::always_inline]] void refill_here()
    {
        for (int j = 1; j < slots; ++j) multiply(j, whole_batch, j);
        fill_batch();
    }

private:
    static constexpr std::uint64_t default_state = 1060485742695258666;

    struct Multiplier {
        std::int32_t digit[4];
    };
    // 13^13 and 13^(13*63), modulo 2^60. Their digits are small enough for every sum of products to stay below 2^31.
    static constexpr Multiplier one_step = {{17917, 13895, 19930, 8}};
    static constexpr Multiplier whole_batch = {{85, 3703, 6070, 6822}};

    [[gnu::always_inline]] constexpr void multiply(int from, const Multiplier& by, int to)
    {
        constexpr std::int32_t low_bits = 0x7fff;
        const auto& m = by.digit;
        const std::int32_t a0 = digits[0][from], a1 = digits[1][from], a2 = digits[2][from], a3 = digits[3][from];
        const std::int32_t t0 = a0 * m[0];
        const std::int32_t t1 = (t0 >> 15) + a1 * m[0] + a0 * m[1];
        const std::int32_t t2 = (t1 >> 15) + a2 * m[0] + a1 * m[1] + a0 * m[2];
        const std::int32_t t3 = (t2 >> 15) + a3 * m[0] + a2 * m[1] + a1 * m[2] + a0 * m[3];
        digits[0][to] = t0 & low_bits;
        digits[1][to] = t1 & low_bits;
        digits[2][to] = t2 & low_bits;
        digits[3][to] = t3 & low_bits;
    }

    [[gnu::always_inline]] constexpr void fill_batch()
    {
        for (int j = 1; j < slots; ++j) {
            const std::int32_t high = digits[3][j] << 15 | digits[2][j];
            const std::int32_t low = digits[1][j] << 15 | digits[0][j];
            // Rounded once, in the sum; what would round to 1 becomes the largest number below it.
            const double u = high * 0x1p-30 + low * 0x1p-60;
            batch[j - 1] = std::min(u, 1.0 - 0x1p-53);
        }
        index = 0;
    }
};

// Each thread has a generator of its own. It begins seeded, so that access needs no test.
extern constinit thread_local Generator thread_generator;

// The calling thread's generator; keep the reference for the length of a call. In a shared library finding the address
// is itself a call, which the compiler would repeat at each use if it knew where the address came from.
inline Generator& this_thread_generator()
{
    Generator* generator = &thread_generator;
    asm("" : "+r"(generator));
    return *generator;
}

}  // namespace xel::random
