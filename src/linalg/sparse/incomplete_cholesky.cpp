#include "linalg/sparse/incomplete_cholesky.hpp"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "frame/growing_array.hpp"
#include "frame/workspace.hpp"
#include "linalg/sparse/coordinates.hpp"
#include "linalg/sparse/index_heap.hpp"
#include "linalg/sparse/pivot_block.hpp"

namespace xel::sparse {
namespace {

constexpr Integer none = -1;
constexpr double small_pivot = 0.01;    // beside the sum of the sizes of its row's other elements
constexpr Integer most_together = 128;  // rows that are eliminated at once, so that a cache holds them

// Rows and columns count from 0 here, but not in the caller's arrays. What is behind the matrix there is a copy of it,
// on which the elimination works: the diagonal first, whose current values are kept apart, then the other entries.
class CholeskyFactorisation {
public:
    CholeskyFactorisation(Integer n, const FillLimit& fill, const CholeskyOrder& order, const FactorArrays& arrays);

    // The next three functions return false when there is no memory.
    bool copy_matrix(double raise);
    bool eliminate();
    bool finish();

private:
    // Links an entry to the next ones in its row and in its column.
    struct Links {
        Integer in_row, in_column, level;
    };
    // A row that remains and has an entry in common with the one that is being eliminated.
    struct Neighbour {
        double value;
        Integer row, level;
        Integer entry;  // the one in common with the pivot; in update_by_block, with the row at work
        bool is_met;    // as a column of the row that is being updated
    };
    // Short rows come first, and large pivots among them.
    struct Rank {
        Integer length;
        double pivot;
    };
    struct Better {
        const Rank* ranks;
        bool operator()(Integer i, Integer j) const
        {
            const Rank &a = ranks[i], &b = ranks[j];
            if (a.length != b.length) return a.length < b.length;
            return a.pivot > b.pivot || (a.pivot == b.pivot && i < j);
        }
    };

    // The entries beside the diagonal.
    double* values() const { return *arrays_.a + arrays_.nnz + n_; }
    Integer* rows() const { return *arrays_.row + arrays_.nnz + n_; }
    Integer* columns() const { return *arrays_.column + arrays_.nnz + n_; }

    bool find_long_rows();
    // Where the entry is noted that two long rows have in common; NULL unless both are long.
    Integer* common_entry(Integer row, Integer column) const
    {
        const std::ptrdiff_t i = number_if_long_[row], j = number_if_long_[column];
        return i == none || j == none ? nullptr : &common_entries_[i * long_rows_ + j];
    }
    void rank(Integer row) { ranks_[row] = {length_[row], std::fabs(diagonal_[row])}; }
    Integer choose_pivot();
    void start_step(Integer pivot);
    bool eliminate_alone(Integer pivot);
    void leave_column(const Neighbour& neighbour, Integer pivot, double factor);
    void find_neighbours(Integer pivot);
    void add_neighbour(Integer row, Integer entry);
    void replace_small_pivot(Integer pivot);
    bool are_columns_shorter(Integer row) const;
    template <class Body>
    void for_common_entries(Integer row, Body body);
    template <class Condition>
    Integer find_in_column(Integer column, Condition is_wanted);
    Integer find_entry(Integer row, Integer column);
    void update_entry(Integer entry, Integer place, double factor);
    bool keeps_all_fill() const { return fill_.level < 0 && fill_.least == 0.0; }
    bool drops_all_fill(Integer pivot) const;
    void add_dropped_fill(Integer pivot);
    bool fill_row(const Neighbour& neighbour, double factor);
    bool add_entry(Integer row, Integer column, double value, Integer level);
    bool find_alike_rows(Integer pivot);
    bool has_only_neighbours(Integer row);
    bool eliminate_together(Integer pivot);
    void sort_neighbours();
    void eliminate_in_block(Integer pivot);
    Integer take_largest_alike();
    bool update_by_block(Integer place);

    const Integer n_;
    const FillLimit fill_;
    const CholeskyOrder order_;
    const FactorArrays arrays_;
    const Integer length_before_;  // of the arrays
    const bool chooses_;

    double* diagonal_ = nullptr;
    Integer *first_in_row_ = nullptr, *last_in_row_ = nullptr, *first_in_column_ = nullptr;
    Integer* step_of_ = nullptr;         // none as long as the row remains
    Integer* length_ = nullptr;          // of what remains of each row and its column
    Integer* in_row_ = nullptr;          // how much of that is in the row, without the diagonal
    Integer* number_if_long_ = nullptr;  // of a long row among those, else none
    Integer *numbers_ = nullptr, *places_ = nullptr;
    Rank* ranks_ = nullptr;  // what the rows are ordered by: a step changes several, but the order knows one at a time
    Neighbour* neighbours_ = nullptr;
    Integer* neighbour_of_ = nullptr;    // the place of a row among them, or none
    Integer* alike_ = nullptr;           // rows that remain and have entries in the same columns as the pivot
    Integer* place_in_block_ = nullptr;  // the column there that a row stands for
    WorkArrays memory_;
    PivotBlock block_;
    GrowingArray<Links> links_;
    GrowingArray<Integer> common_entries_;  // of the long rows, or none
    IndexHeap<Better> best_rows_;
    Integer long_rows_ = 0, entries_ = 0, steps_ = 0, neighbour_count_ = 0, alike_count_ = 0, changed_pivots_ = 0;
    bool has_dropped_all_ = false;  // the diagonal has received the fill-in between all neighbours already
};

CholeskyFactorisation::CholeskyFactorisation(Integer n, const FillLimit& fill, const CholeskyOrder& order,
                                             const FactorArrays& arrays)
    : n_(n),
      fill_(fill),
      order_(order),
      arrays_(arrays),
      length_before_(*arrays.la),
      chooses_(order.pivoting == Xel_SparseSym_MarkPiv),
      memory_(array(diagonal_, n), array(first_in_row_, n), array(last_in_row_, n), array(first_in_column_, n),
              array(step_of_, n), array(length_, n), array(in_row_, n), array(number_if_long_, n), array(numbers_, n),
              array(places_, n), array(ranks_, n), array(neighbours_, n), array(neighbour_of_, n), array(alike_, n),
              array(place_in_block_, n)),
      best_rows_(numbers_, places_, Better{ranks_})
{
}

bool CholeskyFactorisation::copy_matrix(double raise)
{
    const Integer nnz = arrays_.nnz;
    Integer count = nnz, missing = n_;
    for (Integer k = 0; k < nnz; ++k) missing -= (*arrays_.row)[k] == (*arrays_.column)[k];
    if (!memory_ || !links_.reserve(nnz) || !arrays_.reserve(std::ptrdiff_t{nnz} + missing)) return false;
    double* const a = std::copy_n(*arrays_.a, nnz, *arrays_.a + nnz) - nnz;
    Integer* const row = std::copy_n(*arrays_.row, nnz, *arrays_.row + nnz) - nnz;
    Integer* const column = std::copy_n(*arrays_.column, nnz, *arrays_.column + nnz) - nnz;
    put_diagonal_first(n_, &count, nnz + missing, a, row, column, raise, step_of_);
    std::copy_n(a, n_, diagonal_);

    for (Integer* const places : {first_in_row_, last_in_row_, first_in_column_, step_of_, neighbour_of_})
        std::fill(places, places + n_, none);
    std::fill(length_, length_ + n_, 1);
    std::fill(in_row_, in_row_ + n_, 0);
    entries_ = count - n_;
    for (Integer k = entries_ - 1; k >= 0; --k) {
        const Integer i = rows()[k] - 1, j = columns()[k] - 1;
        if (last_in_row_[i] == none) last_in_row_[i] = k;
        links_[k] = {std::exchange(first_in_row_[i], k), std::exchange(first_in_column_[j], k), 0};
        ++length_[i];
        ++length_[j];
        ++in_row_[i];
    }
    return find_long_rows();
}

// Several conditions on all unknowns share an entry each: to look for it in the row or the column would take n steps
// for each pivot. Rows are so long here that the table of these entries takes less room than the matrix.
bool CholeskyFactorisation::find_long_rows()
{
    const double most_in_short_row = 2.0 * std::sqrt(entries_ + n_);
    for (Integer i = 0; i < n_; ++i) number_if_long_[i] = length_[i] > most_in_short_row ? long_rows_++ : none;
    const std::ptrdiff_t pairs = std::ptrdiff_t{long_rows_} * long_rows_;
    if (!common_entries_.reserve(pairs)) return false;
    std::fill_n(common_entries_.data(), pairs, none);
    for (Integer k = 0; k < entries_ && pairs > 0; ++k)
        if (Integer* const common = common_entry(rows()[k] - 1, columns()[k] - 1)) *common = k;
    return true;
}

bool CholeskyFactorisation::eliminate()
{
    if (chooses_) {
        for (Integer i = 0; i < n_; ++i) rank(i);
        best_rows_.fill(n_);
    }
    while (steps_ < n_) {
        const Integer pivot = choose_pivot();
        start_step(pivot);
        if (!(find_alike_rows(pivot) ? eliminate_together(pivot) : eliminate_alone(pivot))) return false;
        for (Integer k = 0; k < neighbour_count_; ++k) {
            const Integer row = neighbours_[k].row;
            neighbour_of_[row] = none;
            if (!chooses_) continue;
            rank(row);
            best_rows_.update(row);
        }
    }
    return true;
}

Integer CholeskyFactorisation::choose_pivot()
{
    if (order_.pivoting == Xel_SparseSym_NoPiv) return steps_;
    if (!chooses_) return order_.rows[steps_] - 1;
    Integer pivot = best_rows_.take_first();
    while (step_of_[pivot] != none) pivot = best_rows_.take_first();  // eliminated together with another one
    return pivot;
}

void CholeskyFactorisation::start_step(Integer pivot)
{
    order_.rows[steps_] = pivot + 1;
    step_of_[pivot] = steps_++;
    find_neighbours(pivot);
}

bool CholeskyFactorisation::eliminate_alone(Integer pivot)
{
    replace_small_pivot(pivot);
    const bool drops_all = drops_all_fill(pivot);
    has_dropped_all_ = drops_all && fill_.modified;
    if (has_dropped_all_) add_dropped_fill(pivot);
    for (Integer k = 0; k < neighbour_count_; ++k) {
        const Neighbour neighbour = neighbours_[k];
        const double factor = neighbour.value / diagonal_[pivot];
        leave_column(neighbour, pivot, factor);
        for_common_entries(neighbour.row, [&](Integer entry, Integer place) { update_entry(entry, place, factor); });
        if (!drops_all && !fill_row(neighbour, factor)) return false;
    }
    return true;
}

// The pivot's column ends for the row, whose diagonal element changes.
void CholeskyFactorisation::leave_column(const Neighbour& neighbour, Integer pivot, double factor)
{
    --length_[neighbour.row];
    in_row_[neighbour.row] -= pivot < neighbour.row;
    diagonal_[neighbour.row] -= factor * neighbour.value;
}

void CholeskyFactorisation::find_neighbours(Integer pivot)
{
    neighbour_count_ = 0;
    for (Integer k = first_in_column_[pivot]; k != none; k = links_[k].in_column) add_neighbour(rows()[k] - 1, k);
    for (Integer k = first_in_row_[pivot]; k != none; k = links_[k].in_row) add_neighbour(columns()[k] - 1, k);
}

void CholeskyFactorisation::add_neighbour(Integer row, Integer entry)
{
    if (step_of_[row] != none) return;
    neighbour_of_[row] = neighbour_count_;
    neighbours_[neighbour_count_++] = {values()[entry], row, links_[entry].level, entry, false};
}

// A pivot must not be small beside its row, or the factor would be of no use as a preconditioner. It may be where the
// row has a smaller unit than others, or in a matrix that is nearly singular: then all other rows keep a positive
// diagonal.
void CholeskyFactorisation::replace_small_pivot(Integer pivot)
{
    const Neighbour *const first = neighbours_, *const end = first + neighbour_count_;
    double sum = 0.0;
    for (const Neighbour* one = first; one < end; ++one) sum += std::fabs(one->value);
    double& diagonal = diagonal_[pivot];
    if (!(diagonal <= small_pivot * sum)) return;
    const auto stays_positive = [&](const Neighbour& one) {
        return one.value / diagonal * one.value < diagonal_[one.row];
    };
    if (diagonal > 0.0 && std::all_of(first, end, stays_positive)) return;
    diagonal = sum == 0.0 ? 1.0 : sum;
    ++changed_pivots_;
}

// Whether the entries that a row has in common with the pivot are found sooner in their columns than in the row. A
// single long row, such as a condition on all unknowns, would otherwise be walked for each pivot.
bool CholeskyFactorisation::are_columns_shorter(Integer row) const
{
    Integer left = in_row_[row];
    for (Integer k = 0; k < neighbour_count_; ++k) {
        const Integer column = neighbours_[k].row;
        left -= column < row && common_entry(row, column) == nullptr ? length_[column] - in_row_[column] : 1;
        if (left <= 0) return false;
    }
    return true;
}

// Calls body(entry, place) for the entries that the row has in columns of neighbours. Those of eliminated columns leave
// the row's chain on the way.
template <class Body>
void CholeskyFactorisation::for_common_entries(Integer row, Body body)
{
    if (are_columns_shorter(row)) {
        for (Integer place = 0; place < neighbour_count_; ++place) {
            const Integer column = neighbours_[place].row, entry = column < row ? find_entry(row, column) : none;
            if (entry != none) body(entry, place);
        }
        return;
    }
    const Integer* const column_of = columns();
    Integer before = none;
    for (Integer k = first_in_row_[row]; k != none; k = links_[k].in_row) {
        const Integer column = column_of[k] - 1, place = neighbour_of_[column];
        if (step_of_[column] != none) {
            (before == none ? first_in_row_[row] : links_[before].in_row) = links_[k].in_row;
            if (last_in_row_[row] == k) last_in_row_[row] = before;
            continue;
        }
        before = k;
        if (place != none) body(k, place);
    }
}

Integer CholeskyFactorisation::find_entry(Integer row, Integer column)
{
    if (const Integer* const common = common_entry(row, column)) return *common;
    return find_in_column(column, [row](Integer i) { return i == row; });
}

// The first entry whose row is wanted, or none. Those of eliminated rows leave the column's chain on the way.
template <class Condition>
Integer CholeskyFactorisation::find_in_column(Integer column, Condition is_wanted)
{
    const Integer* const row_of = rows();
    Integer* link = &first_in_column_[column];
    while (*link != none) {
        const Integer row = row_of[*link] - 1;
        Integer& next = links_[*link].in_column;
        if (step_of_[row] != none) *link = next;
        else if (is_wanted(row)) break;
        else link = &next;
    }
    return *link;
}

void CholeskyFactorisation::update_entry(Integer entry, Integer place, double factor)
{
    const double change = factor * neighbours_[place].value;
    values()[entry] -= change;
    neighbours_[place].is_met = true;
    if (!has_dropped_all_) return;
    diagonal_[rows()[entry] - 1] += change;
    diagonal_[neighbours_[place].row] += change;
}

// Whether the neighbours keep nothing that they gain from each other: at most one would take any. There are a great
// many pairs of them for a single long column, such as a condition on all unknowns.
bool CholeskyFactorisation::drops_all_fill(Integer pivot) const
{
    if (fill_.level == 0 && !fill_.modified) return true;
    // A look at each pair of a few is as quick, and adds up what a modified factorisation drops in the order of the
    // rows.
    constexpr Integer few = 100;
    if (neighbour_count_ < few || keeps_all_fill()) return false;
    const Neighbour *const first = neighbours_, *const end = first + neighbour_count_;
    if (fill_.level >= 0)
        return std::count_if(first, end, [&](const Neighbour& one) { return one.level < fill_.level; }) <= 1;

    // Each neighbour's entry is compared with its diagonal element, as far as this step may lower that.
    const double size = std::fabs(diagonal_[pivot]);
    double sum = 0.0, largest = 0.0, second = 0.0;
    for (const Neighbour* one = first; one < end; ++one) sum += std::fabs(one->value);
    for (const Neighbour* one = first; one < end; ++one) {
        const double value = std::fabs(one->value), lowered = value / size * (fill_.modified ? sum : value);
        const double share = value / std::sqrt(std::max(0.0, std::fabs(diagonal_[one->row]) - lowered));
        second = std::max(second, std::min(share, largest));
        largest = std::max(largest, share);
    }
    return 2.0 * largest * second < fill_.least * size;  // twice, for rounding errors
}

// In a modified factorisation. What turns out to have a place is taken back when that is found.
void CholeskyFactorisation::add_dropped_fill(Integer pivot)
{
    double sum = 0.0;
    for (Integer k = 0; k < neighbour_count_; ++k) sum += neighbours_[k].value;
    for (Integer k = 0; k < neighbour_count_; ++k) {
        const double value = neighbours_[k].value;
        diagonal_[neighbours_[k].row] -= value / diagonal_[pivot] * (sum - value);
    }
}

// Which elements a drop tolerance is relative to. The product of the two may be out of range.
static double geometric_mean(double a, double b)
{
    const double product = std::fabs(a * b);
    return std::isnormal(product) ? std::sqrt(product) : std::sqrt(std::fabs(a)) * std::sqrt(std::fabs(b));
}

// Adds what the row gains in columns where it has no entry yet.
bool CholeskyFactorisation::fill_row(const Neighbour& neighbour, double factor)
{
    const Integer row = neighbour.row;
    for (Integer k = 0; k < neighbour_count_; ++k) {
        const Integer column = neighbours_[k].row;
        if (std::exchange(neighbours_[k].is_met, false) || column >= row) continue;
        const double value = -(factor * neighbours_[k].value);
        const Integer level = std::max(neighbour.level, neighbours_[k].level) + 1;
        const bool is_kept = fill_.level >= 0
                               ? level <= fill_.level
                               : std::fabs(value) >= fill_.least * geometric_mean(diagonal_[row], diagonal_[column]);
        if (is_kept) {
            if (!add_entry(row, column, value, level)) return false;
        } else if (fill_.modified) {
            diagonal_[row] += value;
            diagonal_[column] += value;
        }
    }
    return true;
}

bool CholeskyFactorisation::add_entry(Integer row, Integer column, double value, Integer level)
{
    const Integer k = entries_;
    if (!arrays_.reserve(std::ptrdiff_t{n_} + k + 1) || !links_.reserve(std::ptrdiff_t{k} + 1)) return false;
    values()[k] = value;
    rows()[k] = row + 1;
    columns()[k] = column + 1;
    links_[k] = {none, std::exchange(first_in_column_[column], k), level};
    (last_in_row_[row] == none ? first_in_row_[row] : links_[last_in_row_[row]].in_row) = k;
    last_in_row_[row] = k;
    if (Integer* const common = common_entry(row, column)) *common = k;
    ++length_[row];
    ++length_[column];
    ++in_row_[row];
    ++entries_;
    return true;
}

// When all fill-in is kept, the rows that have entries in the same columns as the pivot come next in any case, since no
// other row is shorter then. In the end that holds for all. False: there are none.
bool CholeskyFactorisation::find_alike_rows(Integer pivot)
{
    if (!chooses_ || !keeps_all_fill()) return false;
    // Those that had no room in the last block are still alike.
    Integer* const end = alike_ + alike_count_;
    if (Integer* const own = std::find(alike_, end, pivot); own != end) {
        *own = alike_[--alike_count_];
        return alike_count_ > 0;
    }
    alike_count_ = 0;
    for (Integer k = 0; k < neighbour_count_; ++k) {
        const Integer row = neighbours_[k].row;
        if (length_[row] == length_[pivot] && has_only_neighbours(row)) alike_[alike_count_++] = row;
    }
    return alike_count_ > 0;
}

bool CholeskyFactorisation::has_only_neighbours(Integer row)
{
    const Integer* const column_of = columns();
    const auto is_other = [&](Integer i) { return neighbour_of_[i] == none; };
    for (Integer k = first_in_row_[row]; k != none; k = links_[k].in_row)
        if (const Integer column = column_of[k] - 1; step_of_[column] == none && is_other(column)) return false;
    return find_in_column(row, is_other) == none;
}

// The others are updated once for all of these rows.
bool CholeskyFactorisation::eliminate_together(Integer pivot)
{
    sort_neighbours();
    for (Integer k = 0; k < neighbour_count_; ++k) place_in_block_[neighbours_[k].row] = k;
    place_in_block_[pivot] = 0;  // it has no column there, but nothing is eliminated from the first row either
    const Integer last = steps_ + std::min(alike_count_, most_together - 1);
    if (!block_.start(last - steps_ + 1, neighbour_count_)) return false;
    eliminate_in_block(pivot);
    while (steps_ < last) {
        pivot = take_largest_alike();
        start_step(pivot);
        eliminate_in_block(pivot);
    }

    sort_neighbours();
    block_.keep_columns(neighbour_count_, [&](Integer k) { return place_in_block_[neighbours_[k].row]; });
    for (Integer k = 0; k < neighbour_count_; ++k) neighbours_[k].entry = none;
    for (Integer k = 0; k < neighbour_count_; ++k)
        if (!update_by_block(k)) return false;
    return true;
}

void CholeskyFactorisation::sort_neighbours()
{
    std::sort(neighbours_, neighbours_ + neighbour_count_,
              [](const Neighbour& one, const Neighbour& other) { return one.row < other.row; });
    for (Integer k = 0; k < neighbour_count_; ++k) neighbour_of_[neighbours_[k].row] = k;
}

// Of the other rows, only the diagonal elements change at once: they decide which row comes next.
void CholeskyFactorisation::eliminate_in_block(Integer pivot)
{
    Neighbour* const end = neighbours_ + neighbour_count_;
    double* const elements = block_.clear_row();
    for (Neighbour* one = neighbours_; one < end; ++one) elements[place_in_block_[one->row]] = one->value;
    block_.update_row(place_in_block_[pivot]);
    for (Neighbour* one = neighbours_; one < end; ++one)
        values()[one->entry] = one->value = elements[place_in_block_[one->row]];
    replace_small_pivot(pivot);
    const double* const factors = block_.add_pivot(diagonal_[pivot]);
    for (Neighbour* one = neighbours_; one < end; ++one) leave_column(*one, pivot, factors[place_in_block_[one->row]]);
}

Integer CholeskyFactorisation::take_largest_alike()
{
    Integer* best = alike_;
    for (Integer* one = alike_ + 1; one < alike_ + alike_count_; ++one) {
        const double size = std::fabs(diagonal_[*one]), largest = std::fabs(diagonal_[*best]);
        if (size > largest || (size == largest && *one < *best)) best = one;
    }
    return std::exchange(*best, alike_[--alike_count_]);
}

bool CholeskyFactorisation::update_by_block(Integer place)
{
    const Integer row = neighbours_[place].row;
    double* const elements = block_.clear_row();
    for_common_entries(row, [&](Integer entry, Integer column) {
        elements[column] = values()[entry];
        neighbours_[column].entry = entry;
    });
    block_.update_row_before(place);
    for (Integer k = 0; k < place; ++k) {
        const Integer entry = std::exchange(neighbours_[k].entry, none);
        if (entry != none) values()[entry] = elements[k];
        else if (!add_entry(row, neighbours_[k].row, elements[k], 0)) return false;
    }
    return true;
}

// Turns the entries into those of the factor, in the order of elimination and without zeros.
bool CholeskyFactorisation::finish()
{
    double* const a = *arrays_.a + arrays_.nnz;
    Integer *const rows = *arrays_.row + arrays_.nnz, *const columns = *arrays_.column + arrays_.nnz;
    for (Integer i = 0; i < n_; ++i) {
        a[i] = diagonal_[i] = 1.0 / diagonal_[i];
        rows[i] = columns[i] = step_of_[i] + 1;
    }
    Integer end = n_;
    for (Integer k = n_; k < n_ + entries_; ++k) {
        if (a[k] == 0.0) continue;
        const Integer i = rows[k] - 1, j = columns[k] - 1, first = step_of_[i] < step_of_[j] ? i : j;
        a[end] = a[k] * diagonal_[first];
        columns[end] = step_of_[first] + 1;
        rows[end++] = step_of_[i + j - first] + 1;
    }
    if (!sort_entries(n_, end, a, rows, columns, arrays_.start, length_)) return false;
    for (Integer i = 0; i <= n_; ++i) arrays_.start[i] += arrays_.nnz;
    arrays_.trim(end, length_before_);
    *arrays_.count = end;
    *arrays_.changed_pivots = changed_pivots_;
    return true;
}

}  // namespace

bool put_diagonal_first(Integer n, Integer* count, Integer limit, double a[], Integer row[], Integer column[],
                        double factor, Integer has_diagonal[])
{
    std::fill(has_diagonal, has_diagonal + n, 0);
    Integer missing = n;
    for (Integer k = 0; k < *count; ++k)
        if (row[k] == column[k] && has_diagonal[row[k] - 1]++ == 0) --missing;
    if (missing > limit - *count) return false;
    for (Integer i = 0; i < n; ++i) {
        if (has_diagonal[i] > 0) continue;
        a[*count] = 0.0;
        row[*count] = column[*count] = i + 1;
        ++*count;
    }
    const auto is_in_place = [&](Integer i) { return row[i] == i + 1 && column[i] == i + 1; };
    for (Integer k = 0; k < *count; ++k) {
        // What comes here in exchange may be a diagonal element as well.
        while (row[k] == column[k] && !is_in_place(row[k] - 1)) {
            const Integer place = row[k] - 1;
            std::swap(a[k], a[place]);
            std::swap(row[k], row[place]);
            std::swap(column[k], column[place]);
        }
    }
    for (Integer i = 0; i < n; ++i) a[i] *= factor;
    return true;
}

bool factorise_cholesky(Integer n, double raise, const FillLimit& fill, const CholeskyOrder& order,
                        const FactorArrays& arrays)
{
    CholeskyFactorisation factorisation(n, fill, order, arrays);
    return factorisation.copy_matrix(raise) && factorisation.eliminate() && factorisation.finish();
}

}  // namespace xel::sparse
