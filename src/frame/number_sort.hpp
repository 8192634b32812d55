// Sorting of plain numbers, and of indices to anything else, by a quicksort whose partition has no branch to
// mispredict.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <numeric>

#include "frame/record_sort.hpp"
#include "xel/types.h"

namespace xel {

// Moves the elements that belong to the front, in their order, and returns the end of them.
template <class T, class Predicate>
T* partition_numbers(T* first, T* last, Predicate belongs)
{
    T* end = first;
    for (T* next = first; next != last; ++next) {
        const T value = *next;
        *next = *end;
        *end = value;
        end += belongs(value);
    }
    return end;
}

constexpr std::ptrdiff_t few_elements = 24;  // are sorted the fastest by insertion

template <class T, class Less>
void insertion_sort(T* first, T* last, Less less)
{
    for (T* next = first; next != last; ++next) {
        const T value = *next;
        T* hole = next;
        for (; hole != first && less(value, hole[-1]); --hole) *hole = hole[-1];
        *hole = value;
    }
}

// The median of the medians of three times three elements.
template <class T, class Less>
T choose_pivot(const T* first, std::ptrdiff_t length, Less less)
{
    const auto median = [less](T a, T b, T c) {
        return std::max(std::min(a, b, less), std::min(std::max(a, b, less), c, less), less);
    };
    const std::ptrdiff_t step = length / 9;
    const auto median_from = [&](std::ptrdiff_t i) {
        return median(first[i * step], first[(i + 1) * step], first[(i + 2) * step]);
    };
    return median(median_from(0), median_from(3), median_from(6));
}

// Ascending by less, which may be inconsistent: that only spoils the order.
template <class T, class Less = std::less<T>>
void sort_numbers(T* first, T* last, Less less = {})
{
    if (std::is_sorted(first, last, less)) return;
    const auto not_falling = [less](T a, T b) { return !less(b, a); };
    if (std::adjacent_find(first, last, not_falling) == last) return std::reverse(first, last);

    struct Segment {
        T *first, *last;
        int splits_left;  // before it is taken for a hopeless case
        std::ptrdiff_t length() const { return last - first; }
    };
    // The shorter part of each split is sorted first, so that the segments waiting halve from one to the next.
    Segment waiting[64];
    int depth = 0;
    waiting[depth++] = {first, last, 2 * static_cast<int>(std::bit_width(static_cast<std::size_t>(last - first)))};
    while (depth > 0) {
        const Segment s = waiting[--depth];
        if (s.length() <= few_elements) {
            insertion_sort(s.first, s.last, less);
        } else if (s.splits_left == 0) {
            std::make_heap(s.first, s.last, less);
            std::sort_heap(s.first, s.last, less);
        } else {
            const T pivot = choose_pivot(s.first, s.length(), less);
            T* const middle = partition_numbers(s.first, s.last, [=](T x) { return less(x, pivot); });
            Segment longer{middle, s.last, s.splits_left - 1}, shorter{s.first, middle, s.splits_left - 1};
            if (middle == s.first) {
                // The pivot is the least element: its equals are in place as soon as they are gathered.
                longer.first = partition_numbers(s.first, s.last, [=](T x) { return !less(pivot, x); });
            } else if (longer.length() < shorter.length()) {
                std::swap(longer, shorter);
            }
            waiting[depth++] = longer;
            waiting[depth++] = shorter;
        }
    }
}

// Makes indices[k] the element, from 0, that belongs at position k. Equal elements keep their order. compare(i, j) is
// negative, zero or positive.
template <class Compare>
void sort_indices(Integer indices[], Integer n, Compare compare)
{
    std::iota(indices, indices + n, 0);
    sort_numbers(indices, indices + n, [compare](Integer i, Integer j) {
        const Integer outcome = compare(i, j);
        return outcome < 0 || (outcome == 0 && i < j);
    });
}

// A NaN counts as larger than every number.
inline Integer compare_doubles(double x, double y) { return x < y ? -1 : x > y ? 1 : (x != x) - (y != y); }

// The same as sort_indices for the numbers x by compare_doubles, but several times as fast: values alone compare without
// a branch. So NaNs are set aside before, and equal numbers are put in order afterwards.
inline void sort_number_indices(Integer indices[], Integer n, const double x[])
{
    Integer* const end = indices + n;
    std::iota(indices, end, 0);
    if (std::adjacent_find(x, x + n, [](double a, double b) { return !(a <= b); }) == x + n) return;
    if (std::adjacent_find(x, x + n, [](double a, double b) { return !(a > b); }) == x + n)
        return std::reverse(indices, end);
    if (n <= few_elements)  // whose insertion leaves equal ones in order
        return insertion_sort(indices, end, [x](Integer i, Integer j) { return compare_doubles(x[i], x[j]) < 0; });

    Integer* const nans = partition_numbers(indices, end, [x](Integer i) { return x[i] == x[i]; });
    sort_numbers(nans, end);
    sort_numbers(indices, nans, [x](Integer i, Integer j) { return x[i] < x[j]; });
    for (Integer *first = indices, *last; first != nans; first = last) {
        for (last = first + 1; last != nans && x[*last] == x[*first];) ++last;
        if (last - first > 1) sort_numbers(first, last);
    }
}

// Ascending by compare_doubles.
inline void sort_doubles(double* first, double* last)
{
    bool negative_zeros = false;
    last = partition_numbers(first, last, [&](double x) {
        negative_zeros |= std::bit_cast<std::int64_t>(x) == INT64_MIN;
        return x == x;
    });
    if (!negative_zeros) return sort_numbers(first, last);

    // Zeros of both signs are equal and yet not the same: where each of them ends is for the fixed exchanges to say.
    const auto compare = [](const void* a, const void* b) {
        return compare_doubles(*static_cast<const double*>(a), *static_cast<const double*>(b));
    };
    double spare[2];
    RecordSort(first, sizeof(double), sizeof(double), compare, spare).sort(last - first, 15);
}

}  // namespace xel
