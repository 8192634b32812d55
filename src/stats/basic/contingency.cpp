/*
 * Prepares a table of counts for a test of independence and computes a chi-square statistic or
 * exact probabilities. Rows and columns are two views of one array that differ in their steps, so
 * the same merging code serves both. add_up() has to come first, since the rest reads its totals,
 * then merge_empty_lines(), as an empty line could lead compare() to 0 / 0. exact() is for the
 * tables where compare() answers exact_case.
 */
#include "stats/basic/contingency.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace xel::stats {

bool ContingencyTable::add_up()
{
    for (Integer j = 0; j <= columns_.totals; ++j) columns_.cell(j, rows_.totals) = 0;
    std::int64_t total = 0;
    for (Integer i = 0; i < rows_.used; ++i) {
        const std::int64_t before = total;
        for (Integer j = 0; j < columns_.used; ++j) {
            const Integer count = rows_.cell(i, j);
            total += count;
            // Tested in the wide type before the column total grows: no total exceeds the sum of
            // all, so each fits an Integer.
            if (count < 0 || total > std::numeric_limits<Integer>::max()) return false;
            columns_.cell(j, rows_.totals) += count;
        }
        rows_.cell(i, columns_.totals) = static_cast<Integer>(total - before);
    }
    rows_.cell(rows_.totals, columns_.totals) = static_cast<Integer>(total);
    return total > 0;
}

// Adds a line to its neighbour with the smaller total, and returns the place of the two.
Integer ContingencyTable::merge(Lines& lines, const Lines& others, Integer line)
{
    const auto total = [&](Integer k) { return lines.cell(k, others.totals); };
    // The first line can only join the next one, the last only the previous one; between equal
    // neighbours the previous one is taken.
    const bool downwards = line == lines.used - 1 || (line > 0 && total(line - 1) <= total(line + 1));
    const Integer place = downwards ? line - 1 : line;
    // Reduced first, so that next + 1 below ends at the old last line.
    --lines.used;
    const auto close_gap = [&](Integer k) {
        lines.cell(place, k) += lines.cell(place + 1, k);
        for (Integer next = place + 1; next < lines.used; ++next) lines.cell(next, k) = lines.cell(next + 1, k);
    };
    for (Integer k = 0; k < others.used; ++k) close_gap(k);
    // The totals are merged and moved too, so they stay right without another add_up().
    close_gap(others.totals);
    return place;
}

bool ContingencyTable::merge_empty(Lines& lines, const Lines& others)
{
    for (Integer line = 0; line < lines.used;) {
        if (lines.cell(line, others.totals) > 0) {
            ++line;
            continue;
        }
        // The merged line is looked at again, as it may still be empty.
        line = merge(lines, others, line);
        if (lines.used < 2) return false;
    }
    return true;
}

bool ContingencyTable::merge_empty_lines() { return merge_empty(columns_, rows_) && merge_empty(rows_, columns_); }

ContingencyTable::Outcome ContingencyTable::compare(bool merging, double* expected, std::ptrdiff_t expected_step,
                                                    double& chi_square)
{
    constexpr Integer most_for_exact = 40;
    const double all = total();
    const auto expected_count = [&](Integer i, Integer j) { return column_total(j) / all * row_total(i); };
    // Merges one line at most, since that changes the indices and the expected counts.
    const auto merge_a_sparse_line = [&] {
        for (Integer i = 0; i < rows_.used; ++i)
            for (Integer j = 0; j < columns_.used; ++j) {
                if (!(expected_count(i, j) < 1.0)) continue;
                // The line whose cells hold less on average is the one to be merged.
                if (static_cast<double>(row_total(i)) * rows_.used <=
                    static_cast<double>(column_total(j)) * columns_.used)
                    merge(rows_, columns_, i);
                else merge(columns_, rows_, j);
                return true;
            }
        return false;
    };
    const auto two_by_two = [&] { return rows_.used == 2 && columns_.used == 2; };
    do {
        if (rows_.used < 2 || columns_.used < 2) return Outcome::too_small;
        if (two_by_two() && total() <= most_for_exact) return Outcome::exact_case;
    } while (merging && merge_a_sparse_line());

    // Yates' correction: in a table of two by two, 20 expected and 30 observed add 9.5 * 9.5 / 20
    // = 4.5125.
    const double continuity = two_by_two() ? 0.5 : 0.0;
    chi_square = 0.0;
    for (Integer i = 0; i < rows_.used; ++i)
        for (Integer j = 0; j < columns_.used; ++j) {
            const double e = expected_count(i, j),
                         distance = std::max(std::fabs(e - rows_.cell(i, j)) - continuity, 0.0);
            expected[j * expected_step + i] = e;
            chi_square += distance * distance / e;
        }
    return Outcome::statistic;
}

ContingencyTable::Exact ContingencyTable::exact(double probabilities[]) const
{
    const Integer row[] = {row_total(0), row_total(1)}, column[] = {column_total(0), column_total(1)};
    // The cell where the line with the smallest total meets the smaller one across; which of equal ones is a
    // convention.
    const bool row_is_smallest = std::min(row[0], row[1]) < std::min(column[0], column[1]);
    const Integer i = row_is_smallest ? row[1] <= row[0] : row[1] < row[0];
    const Integer j = row_is_smallest ? column[1] < column[0] : column[1] <= column[0];
    const Integer most = std::min(row[i], column[j]), other = std::max(row[i], column[j]);
    // Not negative, as neither of the two totals is more than half of all.
    const Integer outside = total() - most - other;

    double p = 1.0;
    // Row totals 3 and 7 with column totals 4 and 6 give most 3, other 4 and outside 3, so P(0) =
    // 4/8 * 5/9 * 6/10 = 1/6.
    for (Integer k = 1; k <= most; ++k) p *= static_cast<double>(outside + k) / (total() - most + k);
    probabilities[0] = p;
    for (Integer k = 1; k <= most; ++k) {
        // Each probability follows from the one before: here 1/6 leads to 1/2, 3/10 and 1/30.
        p *= static_cast<double>((most - k + 1) * (other - k + 1)) / (k * (outside + k));
        probabilities[k] = p;
    }
    return {most, rows_.cell(i, j)};
}

}  // namespace xel::stats
