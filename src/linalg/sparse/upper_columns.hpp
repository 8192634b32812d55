// U once more, by columns and without its pivots, and which rows and columns meet in the pivots: with it, a solve costs
// no more than the nonzeros that it meets.
#pragma once

#include "linalg/sparse/element_lists.hpp"

namespace xel::sparse {

struct UpperColumns : ElementLists {
    Integer length;               // of index and val
    Integer *row_of, *column_of;  // of the pivots in a column and in a row

    void pair(Integer row, Integer column) const
    {
        row_of[column] = row;
        column_of[row] = column;
    }
    // False: there is no room.
    bool add(Integer column, Integer row, double value)
    {
        if (!has_room_after(column, 1) || beyond(column) >= length) {
            if (length - end < count[column] + 2) compress();
            if (length - end < count[column] + 2) return false;
            move_to_end(column);
        }
        const std::ptrdiff_t place = beyond(column);
        index[place] = row;
        val[place] = value;
        ++count[column];
        end = std::max(end, static_cast<Integer>(place + 1));
        return true;
    }
};

}  // namespace xel::sparse
