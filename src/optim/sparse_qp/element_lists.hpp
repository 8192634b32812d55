// Rows or columns of a sparse matrix in one array, with free places between them that hold the index 0.
#pragma once

#include <utility>

#include "optim/sparse_qp/lu_factors.hpp"

namespace xel::optim::sparse {

struct ElementLists {
    Numbered<Integer> start, count, index;
    Numbered<double> val;  // none where only the pattern is kept
    Integer items, largest_index;
    Integer end = 0;  // the last place in use

    std::ptrdiff_t beyond(Integer item) const { return std::ptrdiff_t{start[item]} + count[item]; }
    bool has_room_after(Integer item, Integer elements) const
    {
        const std::ptrdiff_t next = beyond(item);
        // A list that was emptied may have stood farther out, behind what older lists have left there.
        if (next > std::ptrdiff_t{end} + 1) return false;
        for (std::ptrdiff_t place = next; place < next + elements && place <= end; ++place)
            if (index[place] != 0) return false;
        return true;
    }
    std::ptrdiff_t find(Integer item, Integer wanted) const
    {
        std::ptrdiff_t place = start[item];
        while (index[place] != wanted) ++place;
        return place;
    }
    // The last element takes the place of the one removed.
    void remove(Integer item, std::ptrdiff_t place) const
    {
        const std::ptrdiff_t last = std::ptrdiff_t{start[item]} + --count[item];
        index[place] = index[last];
        if (val) val[place] = val[last];
        index[last] = 0;
    }
    void bring_forward(Integer item, std::ptrdiff_t place) const
    {
        const std::ptrdiff_t first = start[item];
        std::swap(index[place], index[first]);
        if (val) std::swap(val[place], val[first]);
    }
    // Behind the last list, one place apart from it.
    void move_to_end(Integer item)
    {
        const std::ptrdiff_t from = start[item], to = std::ptrdiff_t{end} + 2;
        index[to - 1] = 0;
        for (Integer k = 0; k < count[item]; ++k) {
            index[to + k] = std::exchange(index[from + k], 0);
            if (val) val[to + k] = val[from + k];
        }
        start[item] = static_cast<Integer>(to);
        end = static_cast<Integer>(to + count[item] - 1);
    }
    void drop_free_end()
    {
        while (end > 0 && index[end] == 0) --end;
    }
    // Closes the gaps. Each list's last element is marked by the list's number, beyond the largest index.
    void compress()
    {
        for (Integer item = 1; item <= items; ++item)
            if (count[item] > 0) start[item] = std::exchange(index[beyond(item) - 1], largest_index + item);
        Integer next = 0;
        for (std::ptrdiff_t k = 1; k <= end; ++k) {
            if (index[k] == 0) continue;
            ++next;
            index[next] = index[k];
            if (val) val[next] = val[k];
            if (index[next] <= largest_index) continue;
            const Integer item = index[next] - largest_index;
            index[next] = std::exchange(start[item], next - count[item] + 1);
        }
        end = next;
    }
};

// U once more, by columns and without its pivots, and which rows and columns meet in the pivots: with it, a solve costs no
// more than the nonzeros that it meets.
struct UpperColumns : ElementLists {
    Integer length;  // of index and val
    Numbered<Integer> row_of, column_of;

    void pair(Integer row, Integer column) const
    {
        row_of[column] = row;
        column_of[row] = column;
    }
    // False: there is no room.
    bool add(Integer column, Integer row, double value)
    {
        if (!has_room_after(column, 1) || beyond(column) > length) {
            if (length - end < count[column] + 2) compress();
            if (length - end < count[column] + 2) return false;
            move_to_end(column);
        }
        const std::ptrdiff_t place = beyond(column);
        index[place] = row;
        val[place] = value;
        ++count[column];
        if (place > end) end = static_cast<Integer>(place);
        return true;
    }
};

}  // namespace xel::optim::sparse
