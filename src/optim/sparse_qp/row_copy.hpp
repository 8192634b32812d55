// A sparse matrix by rows, with the columns that are wanted first in each: products with sparse row vectors then cost
// no more than the elements they meet.
#pragma once

#include <utility>

#include "frame/workspace.hpp"
#include "optim/sparse_qp/column_matrix.hpp"

namespace xel::optim::sparse {

class RowCopy {
public:
    explicit RowCopy(const ColumnMatrix& a)
        : a_(a),
          memory_(array(start_, std::ptrdiff_t{a.m} + 1), array(wanted_end_, a.m), array(column_, a.elements()),
                  array(value_, a.elements()), array(place_, a.elements()), array(element_, a.elements()))
    {
        if (!memory_) return;
        for (Integer i = 0; i <= a.m; ++i) start_[i] = 0;
        for (Integer k = 0; k < a.elements(); ++k) ++start_[a.row[k]];
        Integer end = 0;
        for (Integer i = 0; i <= a.m; ++i) end += std::exchange(start_[i], end);
        for (Integer i = 0; i < a.m; ++i) wanted_end_[i] = start_[i];
        for (Integer j = 0; j < a.n; ++j)
            for (Integer k = a.start[j]; k < a.start[j + 1]; ++k) {
                const Integer place = wanted_end_[a.row[k]]++;
                column_[place] = j;
                value_[place] = a.value[k];
                place_[k] = place;
                element_[place] = k;
            }
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // All columns are wanted at first, and after this.
    void want_all() const
    {
        for (Integer i = 0; i < a_.m; ++i) wanted_end_[i] = start_[i + 1];
    }
    void drop(Integer column) const
    {
        for (Integer k = a_.start[column]; k < a_.start[column + 1]; ++k) exchange(place_[k], --wanted_end_[a_.row[k]]);
    }
    void take_back(Integer column) const
    {
        for (Integer k = a_.start[column]; k < a_.start[column + 1]; ++k) exchange(place_[k], wanted_end_[a_.row[k]]++);
    }

    template <class Visit>
    void each_wanted(Integer row, Visit&& visit) const
    {
        for (Integer k = start_[row]; k < wanted_end_[row]; ++k) visit(column_[k], value_[k]);
    }

private:
    void exchange(Integer p, Integer q) const
    {
        if (p == q) return;
        std::swap(column_[p], column_[q]);
        std::swap(value_[p], value_[q]);
        std::swap(element_[p], element_[q]);
        place_[element_[p]] = p;
        place_[element_[q]] = q;
    }

    const ColumnMatrix a_;
    Integer *start_, *wanted_end_, *column_;
    double* value_;
    Integer *place_, *element_;  // of an element of the columns in the rows, and back
    WorkArrays memory_;
};

}  // namespace xel::optim::sparse
