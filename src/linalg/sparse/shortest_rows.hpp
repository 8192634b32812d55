// The rows of a sparse matrix in the order in which complete pivoting takes them: the one with the fewest entries comes
// first, not counting those in columns that have been eliminated.
#pragma once

#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/sparse/index_heap.hpp"
#include "linalg/sparse/products.hpp"

namespace xel::sparse {

class ShortestRows {
public:
    // start: the first entry of each row, as find_row_starts tells it.
    ShortestRows(const Entries& matrix, const Integer start[])
        : memory_(array(column_start_, matrix.n + std::ptrdiff_t{1}), array(rows_, matrix.nnz),
                  array(length_, matrix.n), array(numbers_, matrix.n), array(places_, matrix.n)),
          rows_by_length_(numbers_, places_, Shorter{length_})
    {
        if (!memory_) return;
        for (Integer i = 0; i < matrix.n; ++i) length_[i] = start[i + 1] - start[i];
        rows_by_length_.fill(matrix.n);
        list_columns(matrix);
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    Integer take_first()
    {
        const Integer row = rows_by_length_.take_first();
        length_[row] = taken;
        return row;
    }
    void eliminate_column(Integer column)
    {
        for (Integer k = column_start_[column]; k < column_start_[column + 1]; ++k) {
            const Integer row = rows_[k];
            if (length_[row] == taken) continue;
            --length_[row];
            rows_by_length_.update(row);
        }
    }

private:
    static constexpr Integer taken = -1;
    struct Shorter {
        const Integer* length;
        bool operator()(Integer i, Integer j) const
        {
            return length[i] < length[j] || (length[i] == length[j] && i < j);
        }
    };

    // The rows that have an entry in a column, one column after the other.
    void list_columns(const Entries& matrix)
    {
        std::fill_n(column_start_, matrix.n + std::ptrdiff_t{1}, 0);
        for (Integer k = 0; k < matrix.nnz; ++k) ++column_start_[matrix.column[k] - 1];
        Integer end = 0;
        for (Integer j = 0; j < matrix.n; ++j) column_start_[j] = end += column_start_[j];
        column_start_[matrix.n] = end;
        for (Integer k = matrix.nnz - 1; k >= 0; --k) rows_[--column_start_[matrix.column[k] - 1]] = matrix.row[k] - 1;
    }

    Integer *column_start_ = nullptr, *rows_ = nullptr, *length_ = nullptr, *numbers_ = nullptr, *places_ = nullptr;
    WorkArrays memory_;
    IndexHeap<Shorter> rows_by_length_;
};

}  // namespace xel::sparse
