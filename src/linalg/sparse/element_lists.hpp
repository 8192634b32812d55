// Rows or columns of a sparse matrix in one array, with free places between them.
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>

#include "linalg/sparse/lu_factors.hpp"

namespace xel::sparse {

struct ElementLists {
    Integer *start, *count;  // of each list
    Integer* index;          // none in free places
    double* val;             // nullptr where only the pattern is kept
    Integer lists, indices;  // indices: all are below this
    Integer end = 0;         // of the places in use

    std::ptrdiff_t beyond(Integer list) const { return std::ptrdiff_t{start[list]} + count[list]; }
    bool has_room_after(Integer list, Integer elements) const
    {
        const std::ptrdiff_t next = beyond(list);
        // A list that was emptied may have stood farther out, behind what older lists have left there.
        if (next > end) return false;
        const std::ptrdiff_t last = std::min<std::ptrdiff_t>(next + elements, end);
        return std::all_of(index + next, index + last, [](Integer i) { return i == none; });
    }
    std::ptrdiff_t find(Integer list, Integer wanted) const
    {
        std::ptrdiff_t place = start[list];
        while (index[place] != wanted) ++place;
        return place;
    }
    // The last element takes the place of the one removed.
    void remove(Integer list, std::ptrdiff_t place) const
    {
        const std::ptrdiff_t last = std::ptrdiff_t{start[list]} + --count[list];
        index[place] = index[last];
        if (val != nullptr) val[place] = val[last];
        index[last] = none;
    }
    void bring_forward(Integer list, std::ptrdiff_t place) const
    {
        const std::ptrdiff_t first = start[list];
        std::swap(index[place], index[first]);
        if (val != nullptr) std::swap(val[place], val[first]);
    }
    // Behind the last list, one place apart from it.
    void move_to_end(Integer list)
    {
        const std::ptrdiff_t from = start[list], to = std::ptrdiff_t{end} + 1;
        index[to - 1] = none;
        for (Integer k = 0; k < count[list]; ++k) {
            index[to + k] = std::exchange(index[from + k], none);
            if (val != nullptr) val[to + k] = val[from + k];
        }
        start[list] = static_cast<Integer>(to);
        end = static_cast<Integer>(to + count[list]);
    }
    void drop_free_end()
    {
        while (end > 0 && index[end - 1] == none) --end;
    }
    // Closes the gaps. The place of each list's last element tells whose it is, by a number that is no index, while the
    // index waits in start.
    void compress()
    {
        for (Integer list = 0; list < lists; ++list)
            if (count[list] > 0) start[list] = std::exchange(index[beyond(list) - 1], indices + list);
        Integer next = 0;
        for (std::ptrdiff_t k = 0; k < end; ++k) {
            if (index[k] == none) continue;
            index[next] = index[k];
            if (val != nullptr) val[next] = val[k];
            ++next;
            if (index[next - 1] < indices) continue;
            const Integer list = index[next - 1] - indices;
            index[next - 1] = std::exchange(start[list], next - count[list]);
        }
        end = next;
    }
};

}  // namespace xel::sparse
