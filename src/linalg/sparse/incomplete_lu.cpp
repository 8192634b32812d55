#include "linalg/sparse/incomplete_lu.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <optional>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/sparse/ascending_set.hpp"
#include "linalg/sparse/coordinates.hpp"
#include "linalg/sparse/shortest_rows.hpp"
#include "linalg/sparse/vector_norm.hpp"

namespace xel::sparse {
namespace {

// Smaller pivots make a row keep all of its fill-in. It must not happen to every row because a matrix is in small units
// or has an infinite element. And a NaN must not be the bound, since a missing pivot isn't below it.
double least_pivot(double size)
{
    return std::isfinite(size) ? precision * std::max(size, 10.0 * std::min(size, 1.0)) : 0.0;
}

// Rows of successive steps once more, as a dense matrix: where they have mostly the same columns, subtracting them
// together takes a fraction of the time.
struct DenseRows {
    static constexpr Integer height = 12;  // 8, 16 and 32 take longer

    Integer width;
    Integer* columns;  // those of the rows' own pivots, then the others in the order in which another row gains them
    double* values;    // nullptr: the rows are subtracted one by one
};

// Rows and columns count from 0 here, and steps are the places in the order of elimination.
//
// Until it is finished, the caller's arrays hold the factors row by row: the entries to the left of the diagonal, with
// the steps of their columns; the pivot; and the entries to its right, with the columns themselves, and with their
// levels of fill-in in the place of the row. left_ and right_ are where those entries begin.
class LuFactorisation {
public:
    LuFactorisation(Integer n, const FillLimit& fill, const LuOrder& order, const FactorArrays& arrays,
                    Integer diagonal[]);
    ~LuFactorisation();
    explicit operator bool() const { return memory_ && (!shortest_rows_ || *shortest_rows_); }

    bool eliminate();
    void finish();

private:
    static constexpr Integer absent = -1;  // the level of an element that the row doesn't have

    void combine_row(Integer row, Integer step, bool drops);
    // Not inlined, and nor is keep_dense_rows: their loops and those of their callers would compete for registers.
    [[gnu::noinline]] void subtract_row(Integer step, Integer earlier, bool drops);
    bool drops_all_fill(Integer earlier, double multiplier, Integer level) const;
    bool is_much_longer(Integer earlier) const;
    void subtract_common_elements(Integer earlier, double multiplier);
    void subtract_dense_rows(Integer step, Integer first);
    void add_element(Integer column, double value, Integer level, Integer step);
    bool keeps_all_fill() const { return fill_.level < 0 && least_fill_ == 0.0; }
    bool is_kept(double value, Integer level) const
    {
        return fill_.level >= 0 ? level <= fill_.level : std::fabs(value) >= least_fill_;
    }
    Integer choose_column(Integer step) const;
    double pivot_in(Integer column) const;
    double size_of_terms(Integer row, Integer column) const;
    bool is_too_small(Integer row, Integer column) const;
    Integer take_new_pivot(Integer row, Integer step);
    bool keep_row(Integer step, Integer column);
    [[gnu::noinline]] void keep_dense_rows(Integer end);
    void clear_row();

    const Integer n_;
    const FillLimit fill_;
    const LuOrder order_;
    const FactorArrays arrays_;
    const Integer length_before_;  // of the arrays
    Integer *const left_, *const right_;
    const bool chooses_columns_;
    const double size_, least_fill_, least_pivot_;

    Integer* start_ = nullptr;    // the rows of the matrix, counted from 1
    Integer* step_of_ = nullptr;  // the step of each column; n as long as it isn't known
    // Of the entries to the right of each diagonal element: the largest one, the sum, and where their columns cease to
    // ascend.
    double *largest_right_ = nullptr, *sum_right_ = nullptr;
    Integer* sorted_end_ = nullptr;

    // The row at work: its elements by their columns, and which those are.
    double* value_ = nullptr;
    Integer *level_ = nullptr, *columns_ = nullptr;
    Integer count_ = 0;
    double dropped_ = 0.0;
    // The steps of its elements to the left of the diagonal: those to come, and those that have been taken.
    std::uint64_t* bits_ = nullptr;
    Integer waiting_ = 0, taken_ = 0;
    Integer* steps_ = nullptr;

    DenseRows* dense_rows_ = nullptr;  // of the first steps, of the next ones, and so on
    double* gathered_ = nullptr;       // the row at work in their columns

    WorkArrays memory_;

    std::optional<ShortestRows> shortest_rows_;
    AscendingSet to_eliminate_;
    Integer first_free_column_ = 0, changed_pivots_ = 0;
    bool has_kept_all_ = false;
};

LuFactorisation::LuFactorisation(Integer n, const FillLimit& fill, const LuOrder& order, const FactorArrays& arrays,
                                 Integer diagonal[])
    : n_(n),
      fill_(fill),
      order_(order),
      arrays_(arrays),
      length_before_(*arrays.la),
      left_(arrays.start),
      right_(diagonal),
      chooses_columns_(order.pivoting == Xel_SparseNsym_PartialPiv || order.pivoting == Xel_SparseNsym_CompletePiv),
      size_(largest_magnitude(arrays.nnz, *arrays.a)),
      least_fill_(fill.least * size_),
      least_pivot_(least_pivot(size_)),
      memory_(array(start_, n + std::ptrdiff_t{1}), array(step_of_, n), array(largest_right_, n), array(sum_right_, n),
              array(sorted_end_, n), array(value_, n), array(level_, n), array(columns_, n),
              array(bits_, AscendingSet::words_for(n)), array(steps_, n), array(dense_rows_, n / DenseRows::height + 1),
              array(gathered_, n)),
      to_eliminate_(n, bits_)
{
    if (!memory_) return;
    find_row_starts(n, arrays.nnz, *arrays.row, start_);
    std::fill(level_, level_ + n, absent);
    std::fill_n(bits_, AscendingSet::words_for(n), 0);
    std::fill(step_of_, step_of_ + n, n);
    std::fill_n(dense_rows_, n / DenseRows::height + 1, DenseRows{});
    if (order.pivoting == Xel_SparseNsym_CompletePiv)
        shortest_rows_.emplace(Entries{n, arrays.nnz, *arrays.a, *arrays.row, *arrays.column}, start_);
    for (Integer step = 0; step < n; ++step) {
        if (order.pivoting != Xel_SparseNsym_UserPiv) order.rows[step] = order.columns[step] = step + 1;
        if (!chooses_columns_) step_of_[order.columns[step] - 1] = step;
    }
}

LuFactorisation::~LuFactorisation()
{
    if (!memory_) return;
    for (Integer k = 0; k <= n_ / DenseRows::height; ++k) {
        release(dense_rows_[k].columns);
        release(dense_rows_[k].values);
    }
}

bool LuFactorisation::eliminate()
{
    left_[0] = arrays_.nnz;
    for (Integer step = 0; step < n_; ++step) {
        if (shortest_rows_) order_.rows[step] = shortest_rows_->take_first() + 1;
        const Integer row = order_.rows[step] - 1;
        combine_row(row, step, true);
        Integer column = choose_column(step);
        // All fill-in may bring a better pivot about.
        if (is_too_small(row, column)) {
            has_kept_all_ = true;
            clear_row();
            combine_row(row, step, false);
            column = choose_column(step);
            if (is_too_small(row, column)) column = take_new_pivot(row, step);
        }
        order_.columns[step] = column + 1;
        step_of_[column] = step;
        if (shortest_rows_) shortest_rows_->eliminate_column(column);
        if (!keep_row(step, column)) return false;
        clear_row();
        if ((step + 1) % DenseRows::height == 0) keep_dense_rows(step + 1);
    }
    return true;
}

// The row of the matrix, less what the rows of earlier steps take from it.
void LuFactorisation::combine_row(Integer row, Integer step, bool drops)
{
    for (Integer k = start_[row] - 1; k < start_[row + 1] - 1; ++k)
        add_element((*arrays_.column)[k] - 1, (*arrays_.a)[k], 0, step);
    for (Integer earlier = 0; waiting_ > 0; --waiting_) {
        earlier = to_eliminate_.take(earlier);
        steps_[taken_++] = earlier;
        if (earlier % DenseRows::height == 0 && dense_rows_[earlier / DenseRows::height].values != nullptr)
            subtract_dense_rows(step, earlier);
        else subtract_row(step, earlier, drops);
    }
}

void LuFactorisation::subtract_row(Integer step, Integer earlier, bool drops)
{
    const Integer own_column = order_.columns[earlier] - 1, own_level = level_[own_column];
    const double multiplier = value_[own_column];
    if (drops && is_much_longer(earlier) && drops_all_fill(earlier, multiplier, own_level))
        return subtract_common_elements(earlier, multiplier);
    const double* const values = *arrays_.a;
    const Integer *const columns = *arrays_.column, *const levels = *arrays_.row;
    const Integer end = left_[earlier + 1];
    for (Integer k = right_[earlier]; k < end; ++k) {
        const Integer column = columns[k];
        const double product = multiplier * values[k];
        if (level_[column] != absent) {
            value_[column] -= product;
            continue;
        }
        const Integer level = std::max(own_level, levels[k]) + 1;
        if (!drops || is_kept(product, level)) add_element(column, -product, level, step);
        else dropped_ -= product;
    }
}

// Whether nothing that the row gains from an earlier one will be kept.
bool LuFactorisation::drops_all_fill(Integer earlier, double multiplier, Integer level) const
{
    return fill_.level >= 0 ? level >= fill_.level : !is_kept(multiplier * largest_right_[earlier], 0);
}

// Whether the elements that both rows have are found sooner by looking up those of the row at work in the earlier one.
// A single long row would otherwise be walked for each row that has an element beneath its pivot.
bool LuFactorisation::is_much_longer(Integer earlier) const
{
    const std::ptrdiff_t length = left_[earlier + 1] - right_[earlier];
    const std::ptrdiff_t unsorted = left_[earlier + 1] - sorted_end_[earlier];
    const std::ptrdiff_t look_up = std::bit_width(static_cast<std::size_t>(length));
    // What is dropped from short rows is added up in their order.
    constexpr std::ptrdiff_t short_row = 100;
    return unsorted + count_ * look_up < length && !(fill_.modified && length < short_row);
}

void LuFactorisation::subtract_common_elements(Integer earlier, double multiplier)
{
    const double* const values = *arrays_.a;
    const Integer* const columns = *arrays_.column;
    const Integer *const first = columns + right_[earlier], *const sorted_end = columns + sorted_end_[earlier];
    double common = 0.0;
    const auto subtract = [&](Integer column, double value) {
        value_[column] -= multiplier * value;
        common += value;
    };
    for (Integer k = 0; k < count_; ++k) {
        const Integer* const found = std::lower_bound(first, sorted_end, columns_[k]);
        if (found != sorted_end && *found == columns_[k]) subtract(columns_[k], values[found - columns]);
    }
    for (Integer k = sorted_end_[earlier]; k < left_[earlier + 1]; ++k)
        if (level_[columns[k]] != absent) subtract(columns[k], values[k]);
    dropped_ -= multiplier * (sum_right_[earlier] - common);
}

// Subtracts the dense rows from the step `first` on. That step has been taken already, the others are taken here.
void LuFactorisation::subtract_dense_rows(Integer step, Integer first)
{
    constexpr Integer height = DenseRows::height;
    const DenseRows& rows = dense_rows_[first / height];
    double* const x = gathered_;
    for (Integer k = 0; k < rows.width; ++k) {
        const Integer column = rows.columns[k];
        if (level_[column] == absent) add_element(column, 0.0, 0, step);
        x[k] = value_[column];
    }
    const double* const values = rows.values;
    triangular_solve<double>(Transpose, UnitTriangular, full_triangle(UpperTriangle, height, values, rows.width), x);
    general_product<double>(Transpose, full_matrix(height, rows.width - height, values + height, rows.width), -1.0, x,
                            1.0, x + height);
    for (Integer k = 0; k < rows.width; ++k) value_[rows.columns[k]] = x[k];
    for (Integer k = 1; k < height; ++k, --waiting_) steps_[taken_++] = to_eliminate_.take(first);
}

void LuFactorisation::add_element(Integer column, double value, Integer level, Integer step)
{
    value_[column] = value;
    level_[column] = level;
    columns_[count_++] = column;
    if (step_of_[column] >= step) return;
    to_eliminate_.insert(step_of_[column]);
    ++waiting_;
}

// The one with the largest pivot, unless the order is given. n: there is none.
Integer LuFactorisation::choose_column(Integer step) const
{
    if (!chooses_columns_) return order_.columns[step] - 1;
    Integer best = n_;
    for (Integer k = 0; k < count_; ++k) {
        const Integer column = columns_[k];
        if (step_of_[column] == n_ && (best == n_ || std::fabs(pivot_in(column)) > std::fabs(pivot_in(best))))
            best = column;
    }
    return best;
}

double LuFactorisation::pivot_in(Integer column) const
{
    if (column == n_) return 0.0;
    const double element = level_[column] == absent ? 0.0 : value_[column];
    return fill_.modified ? element + dropped_ : element;
}

// The sum of the magnitudes that an element of the row at work was added up from.
double LuFactorisation::size_of_terms(Integer row, Integer column) const
{
    if (column == n_) return 0.0;
    const double* const values = *arrays_.a;
    const Integer* const columns = *arrays_.column;
    double size = fill_.modified ? std::fabs(dropped_) : 0.0;
    for (Integer k = start_[row] - 1; k < start_[row + 1] - 1; ++k)
        if (columns[k] == column + 1) size += std::fabs(values[k]);
    for (Integer k = 0; k < taken_; ++k) {
        const Integer earlier = steps_[k];
        const Integer *const sorted_end = columns + sorted_end_[earlier], *const end = columns + left_[earlier + 1];
        const Integer* found = std::lower_bound(columns + right_[earlier], sorted_end, column);
        if (found == sorted_end || *found != column) found = std::find(sorted_end, end, column);
        if (found != end) size += std::fabs(value_[order_.columns[earlier] - 1] * values[found - columns]);
    }
    return size;
}

// A pivot that is small beside the matrix is of no use, unless its own row and column are as small: those may have
// another unit than the rest. Then it only must not be a rounding error.
bool LuFactorisation::is_too_small(Integer row, Integer column) const
{
    const double pivot = std::fabs(pivot_in(column));
    return pivot <= least_pivot_ && !(pivot > 8.0 * precision * size_of_terms(row, column));
}

// Adds the largest element of the row, or 1, to one that had to be the pivot, and returns its column.
Integer LuFactorisation::take_new_pivot(Integer row, Integer step)
{
    ++changed_pivots_;
    Integer column = order_.columns[step] - 1;
    if (chooses_columns_) {
        while (step_of_[first_free_column_] != n_) ++first_free_column_;
        column = first_free_column_;
    }
    if (level_[column] == absent) add_element(column, 0.0, 0, step);
    double size = largest_magnitude(start_[row + 1] - start_[row], *arrays_.a + start_[row] - 1);
    if (!(size > 0.0 && std::isfinite(size))) size = 1.0;
    value_[column] = value_[column] == -size ? size : value_[column] + size;
    dropped_ = 0.0;
    return column;
}

bool LuFactorisation::keep_row(Integer step, Integer pivot_column)
{
    Integer end = left_[step];
    if (!arrays_.reserve(std::ptrdiff_t{end} - arrays_.nnz + count_ + 1)) return false;
    double* const values = *arrays_.a;
    Integer *const columns = *arrays_.column, *const levels = *arrays_.row;
    for (Integer k = 0; k < taken_; ++k) {
        values[end] = value_[order_.columns[steps_[k]] - 1];
        columns[end++] = steps_[k];
    }
    const double pivot = values[end++] = pivot_in(pivot_column);
    right_[step] = end;
    Integer sorted_end = end;
    double largest = 0.0, sum = 0.0;
    for (Integer k = 0; k < count_; ++k) {
        const Integer column = columns_[k];
        if (step_of_[column] <= step) continue;
        if (sorted_end == end && (end == right_[step] || columns[end - 1] < column)) ++sorted_end;
        values[end] = value_[column] / pivot;
        largest = std::max(largest, std::fabs(values[end]));
        sum += values[end];
        columns[end] = column;
        levels[end++] = level_[column];
    }
    left_[step + 1] = end;
    sorted_end_[step] = sorted_end;
    largest_right_[step] = largest;
    sum_right_[step] = sum;
    return true;
}

// Keeps the last rows before the step `end` as a dense matrix, if that is worth it and there is memory.
void LuFactorisation::keep_dense_rows(Integer end)
{
    if (!keeps_all_fill()) return;
    constexpr std::ptrdiff_t height = DenseRows::height, least_length = 24;  // shorter rows gain nothing
    const Integer first = end - DenseRows::height;
    std::ptrdiff_t entries = 0;
    for (Integer step = first; step < end; ++step) entries += left_[step + 1] - right_[step];
    if (entries < height * least_length) return;

    // No row is at work, so its arrays can list the columns.
    const auto list = [&](Integer column) {
        if (level_[column] == absent) columns_[count_++] = column;
        level_[column] = 0;
    };
    const Integer* const columns = *arrays_.column;
    bool follow = true;  // what the first row is subtracted from must also lose all others
    list(order_.columns[first] - 1);
    for (Integer step = first; step < end; ++step) {
        follow = follow && level_[order_.columns[step] - 1] != absent;
        std::for_each(columns + right_[step], columns + left_[step + 1], list);
    }

    DenseRows& rows = dense_rows_[first / DenseRows::height];
    if (follow && 2 * entries >= height * count_)
        rows = {count_, allocate<Integer>(count_), allocate<double>(height, count_)};
    if (rows.columns == nullptr) release(rows.values);
    if (rows.values != nullptr) {
        Integer* const place = level_;
        Integer others = DenseRows::height;
        for (Integer k = 0; k < count_; ++k) {
            const Integer column = columns_[k], step = step_of_[column];
            place[column] = step < end ? step - first : others++;
            rows.columns[place[column]] = column;
        }
        std::fill(rows.values, rows.values + height * count_, 0.0);
        double* row = rows.values;
        for (Integer step = first; step < end; ++step, row += count_)
            for (Integer k = right_[step]; k < left_[step + 1]; ++k) row[place[columns[k]]] = (*arrays_.a)[k];
    }
    clear_row();
}

void LuFactorisation::clear_row()
{
    for (Integer k = 0; k < count_; ++k) level_[columns_[k]] = absent;
    count_ = taken_ = 0;
    dropped_ = 0.0;
}

// Puts the entries of each row in the order of the steps and drops zeros.
void LuFactorisation::finish()
{
    double* const a = *arrays_.a;
    Integer *const rows = *arrays_.row, *const columns = *arrays_.column;
    Integer end = arrays_.nnz;
    const auto add = [&](Integer row, Integer column, double value) {
        a[end] = value;
        rows[end] = row + 1;
        columns[end++] = column + 1;
    };
    for (Integer step = 0; step < n_; ++step) {
        const Integer first = left_[step], pivot = right_[step] - 1;
        left_[step] = end + 1;
        for (Integer k = first; k < pivot; ++k)
            if (a[k] != 0.0) add(step, columns[k], a[k] * a[right_[columns[k]] - 1]);
        const double reciprocal = 1.0 / a[pivot];

        Integer later = step;
        for (Integer k = pivot + 1; k < left_[step + 1]; ++k) {
            if (a[k] == 0.0) continue;
            to_eliminate_.insert(step_of_[columns[k]]);
            value_[step_of_[columns[k]]] = a[k];
            ++waiting_;
        }
        add(step, step, reciprocal);
        right_[step] = end;
        for (; waiting_ > 0; --waiting_) {
            later = to_eliminate_.take(later);
            add(step, later, value_[later]);
        }
    }
    left_[n_] = end + 1;
    arrays_.trim(end - arrays_.nnz, length_before_);
    *arrays_.count = end - arrays_.nnz;
    *arrays_.changed_pivots = changed_pivots_ == 0 && shortest_rows_ && has_kept_all_ ? -1 : changed_pivots_;
}

}  // namespace

bool factorise_lu(Integer n, const FillLimit& fill, const LuOrder& order, const FactorArrays& arrays,
                  Integer diagonal[])
{
    LuFactorisation factorisation(n, fill, order, arrays, diagonal);
    if (!factorisation || !factorisation.eliminate()) return false;
    factorisation.finish();
    return true;
}

}  // namespace xel::sparse
