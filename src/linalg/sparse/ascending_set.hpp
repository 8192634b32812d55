// A set of numbers below n that hands them out in ascending order, in a few steps for each whatever n is.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

#include "xel/types.h"

namespace xel::sparse {

// One bit stands for each number. A bit of the second level stands for a word of the first one that isn't empty, and so
// on.
class AscendingSet {
public:
    // The words that it keeps its bits in, which must be zeros.
    static constexpr std::ptrdiff_t words_for(Integer n)
    {
        std::ptrdiff_t words = 0, numbers = n;
        for (int level = 0; level < levels; ++level) {
            numbers = (numbers + 63) / 64;
            words += numbers;
        }
        return words;
    }
    AscendingSet(Integer n, std::uint64_t words[])
    {
        std::ptrdiff_t numbers = n;
        for (std::uint64_t*& level : bits_) {
            numbers = (numbers + 63) / 64;
            level = words;
            words += numbers;
        }
    }

    void insert(Integer number)
    {
        std::uint32_t place = static_cast<std::uint32_t>(number);
        for (std::uint64_t* const level : bits_) {
            level[place / 64] |= std::uint64_t{1} << place % 64;
            place /= 64;
        }
    }

    // Removes and returns the first number from `from` on; there must be one, and none before it.
    Integer take(Integer from)
    {
        std::uint32_t place = static_cast<std::uint32_t>(from) / 64;
        if (bits_[0][place] == 0) {
            int level = 0;
            do place /= 64;
            while (++level < levels - 1 && bits_[level][place] == 0);
            while (bits_[level][place] == 0) ++place;
            for (; level > 0; --level) place = place * 64 + std::countr_zero(bits_[level][place]);
        }
        std::uint64_t& word = bits_[0][place];
        const std::uint32_t number = place * 64 + std::countr_zero(word);
        word &= word - 1;
        for (int level = 1; level < levels && bits_[level - 1][place] == 0; ++level) {
            bits_[level][place / 64] &= ~(std::uint64_t{1} << place % 64);
            place /= 64;
        }
        return static_cast<Integer>(number);
    }

private:
    static constexpr int levels = 3;
    std::uint64_t* bits_[levels];
};

}  // namespace xel::sparse
