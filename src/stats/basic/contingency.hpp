// Two classifications of the same cases: are they independent?
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::stats {

// Counts by columns, in place in a caller's array, with a last row and a last column for the totals. Lines, that is
// rows or columns, can be merged; the totals stay where they are.
class ContingencyTable {
public:
    // The array has rows rows and columns columns, those for the totals included.
    ContingencyTable(Integer* counts, std::ptrdiff_t column_step, Integer rows, Integer columns)
        : rows_{counts, 1, column_step, rows - 1, rows - 1}, columns_{counts, column_step, 1, columns - 1, columns - 1}
    {
    }
    // Fills in the totals. False where a count is negative, or the sum of all is 0 or too large for an Integer.
    bool add_up();
    // Merges every empty line with a neighbour; false when fewer than two rows or columns are left.
    bool merge_empty_lines();

    Integer rows() const { return rows_.used; }
    Integer columns() const { return columns_.used; }
    Integer total() const { return rows_.first[rows_.totals * rows_.step + columns_.totals * columns_.step]; }

    // The chi-square statistic, and the expected counts by columns. With merging, lines are merged until one case at
    // least is expected in every cell, or fewer than two rows or columns are left, or exact() is the better answer.
    enum class Outcome { statistic, exact_case, too_small };
    Outcome compare(bool merging, double* expected, std::ptrdiff_t expected_step, double& chi_square);

    // For a table of two by two: the probabilities, given the totals, that one of its cells holds 0, 1, ..., most.
    struct Exact {
        Integer most, observed;
    };
    Exact exact(double probabilities[]) const;

private:
    struct Lines {
        Integer* first;
        std::ptrdiff_t step, across;
        Integer totals;  // the place of the line of totals
        Integer used;

        Integer& cell(Integer line, Integer place) const { return first[line * step + place * across]; }
    };
    Integer row_total(Integer i) const { return rows_.cell(i, columns_.totals); }
    Integer column_total(Integer j) const { return columns_.cell(j, rows_.totals); }
    static Integer merge(Lines& lines, const Lines& others, Integer line);
    static bool merge_empty(Lines& lines, const Lines& others);

    Lines rows_, columns_;
};

}  // namespace xel::stats
