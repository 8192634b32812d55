// Permutations of the numbers first, first + 1, ..., held as vectors of n entries. No entry is negative, so that its
// complement serves as a mark while a function works; all are as before, or as promised, when it returns.
#pragma once

#include <utility>

#include "xel/types.h"

namespace xel {

enum class PermutationFault : Integer { none = 0, outside = 2, repeated = 3 };

inline void clear_marks(Integer p[], Integer n)
{
    for (Integer i = 0; i < n; ++i)
        if (p[i] < 0) p[i] = ~p[i];
}

// What keeps p from being a permutation. p may hold anything, and is unchanged afterwards.
inline PermutationFault check_permutation(Integer p[], Integer n, Integer first)
{
    for (Integer i = 0; i < n; ++i)
        if (p[i] < first || p[i] - first >= n) return PermutationFault::outside;

    PermutationFault fault = PermutationFault::none;
    for (Integer i = 0; i < n && fault == PermutationFault::none; ++i) {
        Integer& target = p[(p[i] < 0 ? ~p[i] : p[i]) - first];
        if (target < 0) fault = PermutationFault::repeated;
        else target = ~target;
    }
    clear_marks(p, n);
    return fault;
}

inline bool is_permutation(Integer p[], Integer n, Integer first)
{
    return check_permutation(p, n, first) == PermutationFault::none;
}

// Calls walk(i) for the lowest position i of each cycle; walk marks the entries that it comes by.
template <class Walk>
void for_each_cycle(Integer p[], Integer n, Walk walk)
{
    for (Integer i = 0; i < n; ++i)
        if (p[i] >= 0) walk(i);
    clear_marks(p, n);
}

// p[old p[k]] = k.
inline void invert_permutation(Integer p[], Integer n, Integer first)
{
    for_each_cycle(p, n, [=](Integer start) {
        Integer from = start, to = p[start] - first;
        do {
            const Integer beyond = p[to] - first;
            p[to] = ~(from + first);
            from = std::exchange(to, beyond);
        } while (from != start);
    });
}

// Element k becomes element p[k].
template <class T>
void scatter(Integer p[], Integer n, Integer first, T x[])
{
    for_each_cycle(p, n, [=](Integer start) {
        T carried = x[start];
        Integer position = start;
        do {
            const Integer target = p[position] - first;
            p[position] = ~p[position];
            std::swap(carried, x[target]);
            position = target;
        } while (position != start);
    });
}

// Element k becomes the old element indices[k], counted from 0. move(to, from) copies an element; the position -1 is
// that of a spare one.
template <class Move>
void gather(Integer indices[], Integer n, Move move)
{
    for_each_cycle(indices, n, [=](Integer start) {
        Integer hole = start, from = indices[start];
        indices[start] = ~from;
        if (from == start) return;
        move(-1, start);
        while (from != start) {
            move(hole, from);
            hole = from;
            from = std::exchange(indices[hole], ~indices[hole]);
        }
        move(hole, -1);
    });
}

}  // namespace xel
