// The quicksort of records of any size. Where equal elements end is part of its interface, so the choice of pivots and
// the order of exchanges are fixed.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <utility>

namespace xel {

// Sorts records of size bytes whose addresses are stride bytes apart. compare(a, b) takes two addresses and is
// negative, zero or positive.
template <class Compare>
class RecordSort {
public:
    // spare: room for two records.
    RecordSort(void* first, std::size_t size, std::ptrdiff_t stride, Compare compare, void* spare)
        : first_(static_cast<char*>(first)),
          size_(size),
          stride_(stride),
          compare_(compare),
          pivot_(static_cast<char*>(spare)),
          moving_(pivot_ + size)
    {
    }

    // Segments of at most cutoff elements are left to insertion.
    void sort(std::ptrdiff_t n, std::ptrdiff_t cutoff)
    {
        // The shorter part of each split is sorted first, so that the segments waiting halve from one to the next.
        Segment waiting[32];
        int depth = 0;
        const auto postpone = [&](Segment segment) {
            if (segment.length() > cutoff) waiting[depth++] = segment;
            else insertion_sort(segment);
        };

        // How many elements the splits may pass over: several times what they take as a rule. When they use it up, the
        // data were made to defeat them.
        std::int64_t elements_left = std::int64_t{4} * n * std::bit_width(static_cast<std::size_t>(n));
        postpone({0, n - 1, false});
        while (depth > 0) {
            const Segment segment = waiting[--depth];
            elements_left -= segment.length();
            if (elements_left < 0) {
                heap_sort(segment);
                continue;
            }
            if (segment.lopsided) shuffle(segment);
            auto [longer, shorter] = split(segment);
            if (longer.length() < shorter.length()) std::swap(longer, shorter);
            longer.lopsided = longer.length() > 5 * shorter.length() + 25;
            postpone(longer);
            postpone(shorter);
        }
    }

private:
    struct Segment {
        std::ptrdiff_t low, high;  // its first and last element
        bool lopsided;             // the longer part of an uneven split: its pivot is chosen at random
        std::ptrdiff_t length() const { return high - low + 1; }
    };
    struct Parts {
        Segment left, right;
    };

    char* at(std::ptrdiff_t i) const { return first_ + i * stride_; }
    void copy(char* to, const char* from) const { std::memcpy(to, from, size_); }
    // Word by word: most records are a few words long.
    void swap(char* a, char* b) const
    {
        std::size_t left = size_;
        for (std::uint64_t word, other; left >= sizeof word; left -= sizeof word, a += sizeof word, b += sizeof word) {
            std::memcpy(&word, a, sizeof word);
            std::memcpy(&other, b, sizeof word);
            std::memcpy(a, &other, sizeof word);
            std::memcpy(b, &word, sizeof word);
        }
        std::swap_ranges(a, a + left, b);
    }

    void shuffle(Segment s)
    {
        random_ = random_ * 2147001325 + 715136305;
        const auto span = static_cast<std::uint64_t>(s.high - s.low);
        const auto offset = static_cast<std::ptrdiff_t>(span * (random_ >> 1) >> 31);
        if (offset == 0) return;
        swap(at(s.low), at(s.low + offset));
        swap(at(s.high), at(s.high - offset));
    }

    // Splits a segment at the median of its first, middle and last element.
    Parts split(Segment s)
    {
        const std::ptrdiff_t middle = s.low + (s.high - s.low) / 2;
        if (compare_(at(s.high), at(s.low)) < 0) swap(at(s.high), at(s.low));
        if (compare_(at(middle), at(s.low)) < 0) swap(at(middle), at(s.low));
        else if (compare_(at(s.high), at(middle)) < 0) swap(at(s.high), at(middle));
        copy(pivot_, at(middle));

        // Each scan ends where the other one has been, even if the comparison is inconsistent.
        char *const low = at(s.low), *i = low, *j = at(s.high);
        for (;;) {
            do i += stride_;
            while (i != j && compare_(i, pivot_) < 0);
            char* const passed = i - stride_;
            do j -= stride_;
            while (j != passed && compare_(j, pivot_) > 0);
            if (j == i || j == passed) break;
            swap(i, j);
        }
        return {{s.low, s.low + (i - low) / stride_ - 1, false}, {s.low + (j - low) / stride_ + 1, s.high, false}};
    }

    void heap_sort(Segment s)
    {
        const std::ptrdiff_t n = s.length();
        for (std::ptrdiff_t i = n / 2; i-- > 0;) sift_down(s.low, i, n);
        for (std::ptrdiff_t end = n - 1; end > 0; --end) {
            swap(at(s.low), at(s.low + end));
            sift_down(s.low, 0, end);
        }
    }
    // Moves element i down to its place in the heap of n elements that begins at low.
    void sift_down(std::ptrdiff_t low, std::ptrdiff_t i, std::ptrdiff_t n)
    {
        for (std::ptrdiff_t child; (child = 2 * i + 1) < n; i = child) {
            if (child + 1 < n && compare_(at(low + child), at(low + child + 1)) < 0) ++child;
            if (!(compare_(at(low + i), at(low + child)) < 0)) return;
            swap(at(low + i), at(low + child));
        }
    }

    void insertion_sort(Segment s)
    {
        for (std::ptrdiff_t i = s.low + 1; i <= s.high; ++i) {
            if (!(compare_(at(i - 1), at(i)) > 0)) continue;
            copy(moving_, at(i));
            std::ptrdiff_t hole = i;
            do copy(at(hole), at(hole - 1));
            while (--hole > s.low && compare_(at(hole - 1), moving_) > 0);
            copy(at(hole), moving_);
        }
    }

    char* first_;
    std::size_t size_;
    std::ptrdiff_t stride_;
    Compare compare_;
    char* pivot_;
    char* moving_;
    std::uint32_t random_ = 123456789;
};

}  // namespace xel
