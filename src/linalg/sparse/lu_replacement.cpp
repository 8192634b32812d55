#include "linalg/sparse/lu_replacement.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "linalg/sparse/upper_columns.hpp"

namespace xel::sparse {
namespace {

// The element at position first moves to position last, the others one place forward.
void move_behind(Integer order[], Integer first, Integer last)
{
    std::rotate(order + first, order + first + 1, order + last + 1);
}

class Replacement {
public:
    Replacement(LuFactors& factors, const LuSettings& settings, Integer column)
        : f_(factors),
          set_(settings),
          column_(column),
          rows_{f_.rowstart, f_.rowcount, f_.colidx, f_.val, f_.m, f_.n, f_.u_end},
          columns_(f_.columns)
    {
    }
    ~Replacement() { f_.u_end = rows_.end; }
    // False when there is no room.
    bool run(bool had_elements, const NewColumn& v);
    double diagonal() const { return diagonal_; }
    double norm() const { return norm_; }

private:
    bool is_regular(double pivot) const
    {
        return std::fabs(pivot) > set_.smallest_pivot && std::fabs(pivot) > set_.smallest_share * norm_;
    }
    void remove_old(bool had_elements);
    void remove_from_row(Integer row);
    bool add_new(const NewColumn& v);
    Integer pivot_beyond_rank(const NewColumn& v) const;
    bool extend_rank(const NewColumn& v, Integer row);
    bool find_pivot_without_column();
    bool sweep(Integer first, Integer last);
    void judge_last_row(Integer excluded_column);

    bool begin(Integer row, Integer eliminations);
    void take_from_columns(Integer row, std::ptrdiff_t from) const;
    bool settle(Integer row, Integer column) const;
    void mark(Integer row) const;
    void unmark(Integer row) const;
    bool must_interchange(Integer row, Integer rival, Integer column) const;
    void subtract(Integer row, Integer pivot_row, Integer column);
    void remove_marked(Integer row, Integer column);

    bool ensure_room(std::ptrdiff_t places);
    void compress();
    void add_to_l(double multiplier, Integer row, Integer pivot_row);
    void append(Integer row, Integer column, double value);

    LuFactors& f_;
    const LuSettings& set_;
    const Integer column_;
    ElementLists rows_;
    UpperColumns* const columns_;
    Integer position_ = 0;  // of the column in the order of pivots
    Integer last_ = none;   // of the new column's last element
    double diagonal_ = 0.0, norm_ = 0.0;
};

bool Replacement::run(bool had_elements, const NewColumn& v)
{
    remove_old(had_elements);
    if (!v) return position_ >= f_.rank || find_pivot_without_column();
    if (!add_new(v)) return false;
    if (const Integer row = pivot_beyond_rank(v); row != none) return extend_rank(v, row);
    if (f_.rank == 0) return true;

    const Integer rank = f_.rank;
    if (rank < f_.n) {
        if (position_ < rank - 1) {
            last_ = rank - 1;
        } else {
            std::swap(f_.colperm[position_], f_.colperm[rank - 1]);
            position_ = rank - 1;
        }
    }
    if (position_ <= last_) {
        move_behind(f_.rowperm, position_, last_);
        move_behind(f_.colperm, position_, last_);
        if (!sweep(position_, last_)) return false;
        position_ = last_;
    }
    const Integer row = f_.rowperm[position_];
    diagonal_ = f_.rowcount[row] > 0 && f_.colidx[f_.rowstart[row]] == column_ ? f_.val[f_.rowstart[row]] : 0.0;
    if (!is_regular(diagonal_)) {
        if (columns_ == nullptr) return find_pivot_without_column();
        // The row has left the lists by columns, and a basis of a smaller rank is factorised anew.
        --f_.rank;
        return true;
    }
    if (rank < f_.n) judge_last_row(none);
    return true;
}

// The row that the column had its pivot in goes last, and looks for one in the columns without.
bool Replacement::find_pivot_without_column()
{
    const Integer last = f_.rank - 1;
    if (position_ < last) {
        move_behind(f_.rowperm, position_, last);
        move_behind(f_.colperm, position_, f_.n - 1);
        if (!sweep(position_, last)) return false;
    }
    judge_last_row(column_);
    return true;
}

void Replacement::remove_old(bool had_elements)
{
    position_ = 0;
    if (columns_ != nullptr) {
        const Integer pivot_row = columns_->row_of[column_];
        rows_.remove(pivot_row, f_.rowstart[pivot_row]);
        for (std::ptrdiff_t e = columns_->start[column_]; e < columns_->beyond(column_); ++e) {
            const Integer row = std::exchange(columns_->index[e], none);
            rows_.remove(row, rows_.find(row, column_));
        }
        f_.u -= columns_->count[column_] + 1;
        columns_->count[column_] = 0;
        while (f_.colperm[position_] != column_) ++position_;
    } else {
        for (;; ++position_) {
            if (had_elements && position_ < f_.rank) remove_from_row(f_.rowperm[position_]);
            if (f_.colperm[position_] == column_) break;
        }
    }
    rows_.drop_free_end();
}

void Replacement::remove_from_row(Integer row)
{
    for (std::ptrdiff_t place = f_.rowstart[row]; place < rows_.beyond(row); ++place) {
        if (f_.colidx[place] != column_) continue;
        rows_.remove(row, place);
        --f_.u;
        return;
    }
}

bool Replacement::add_new(const NewColumn& v)
{
    const auto is_zero = [&](Integer row) { return std::fabs(v[row]) <= set_.drop_tolerance; };
    const auto add = [&](Integer row) {
        if (is_zero(row)) return true;
        if (!ensure_room(std::ptrdiff_t{f_.rowcount[row]} + 2)) return false;
        norm_ += std::fabs(v[row]);
        append(row, column_, v[row]);
        return columns_ == nullptr || columns_->add(column_, row, v[row]);
    };
    last_ = f_.rank - 1;
    while (last_ >= 0 && is_zero(f_.rowperm[last_])) --last_;
    if (v.listed == nullptr) {
        for (Integer k = 0; k <= last_; ++k)
            if (!add(f_.rowperm[k])) return false;
    } else {
        for (Integer k = 0; k < v.count; ++k)
            if (!add(v.listed[k])) return false;
    }
    return true;
}

// The row outside the rank where the new column has its largest element, if that can be a pivot.
Integer Replacement::pivot_beyond_rank(const NewColumn& v) const
{
    if (f_.rank == f_.m) return none;
    Integer best = f_.rowperm[f_.rank];
    for (Integer k = f_.rank + 1; k < f_.m; ++k)
        if (std::fabs(v[f_.rowperm[k]]) > std::fabs(v[best])) best = f_.rowperm[k];
    return is_regular(v[best]) ? best : none;
}

// The new column has its pivot in this row, the last one of a larger rank. The row that it had its pivot in before
// takes another one, or leaves the rank.
bool Replacement::extend_rank(const NewColumn& v, Integer row)
{
    if (!ensure_room(std::ptrdiff_t{f_.m} - f_.rank + 1)) return false;
    const Integer last = f_.rank++;
    Integer place = last;
    for (Integer k = last; k < f_.m; ++k) {
        const Integer other = f_.rowperm[k];
        if (other == row) place = k;
        else if (!(std::fabs(v[other]) <= set_.drop_tolerance)) add_to_l(-v[other] / v[row], other, row);
    }
    std::swap(f_.rowperm[place], f_.rowperm[last]);
    append(row, column_, v[row]);
    diagonal_ = v[row];
    if (position_ >= last) {
        std::swap(f_.colperm[position_], f_.colperm[last]);
        return true;
    }
    move_behind(f_.rowperm, position_, last);
    move_behind(f_.colperm, position_, last - 1);
    if (!sweep(position_, last)) return false;
    judge_last_row(none);
    return true;
}

// ---- The elimination of a row ----

// The row at position last loses its elements in the columns of the positions from first on. Where its element is much
// larger than the pivot there, the two rows change roles.
bool Replacement::sweep(Integer first, Integer last)
{
    diagonal_ = 0.0;
    Integer row = f_.rowperm[last];
    if (columns_ != nullptr) take_from_columns(row, f_.rowstart[row]);
    if (!begin(row, last - first)) return false;
    for (Integer k = first; k < last; ++k) {
        const Integer column = f_.colperm[k];
        if (f_.colstart[column] == none) continue;
        const Integer rival = f_.rowperm[k];
        if (must_interchange(row, rival, column)) {
            const std::ptrdiff_t place = f_.colstart[column];
            unmark(row);
            rows_.bring_forward(row, place);
            f_.rowperm[last] = rival;
            f_.rowperm[k] = row;
            if (!settle(row, column)) return false;
            if (columns_ != nullptr) take_from_columns(rival, f_.rowstart[rival] + 1);
            if (!begin(rival, last - k)) return false;
            row = rival;
        }
        if (f_.colstart[column] != none) subtract(row, f_.rowperm[k], column);
    }
    const std::ptrdiff_t place = last < f_.n ? f_.colstart[f_.colperm[last]] : none;
    unmark(row);
    if (place != none) {
        diagonal_ = f_.val[place];
        rows_.bring_forward(row, place);
        if (!settle(row, f_.colperm[last])) return false;
    }
    if (rows_.end > f_.longest_store(set_, f_.u)) compress();
    return true;
}

// While a row is being eliminated, colstart says where its elements stand. It may come to have one in every column, and
// each elimination adds to L.
bool Replacement::begin(Integer row, Integer eliminations)
{
    if (eliminations > 0 && !ensure_room(std::ptrdiff_t{f_.n} + 1 + eliminations)) return false;
    mark(row);
    return true;
}
void Replacement::mark(Integer row) const
{
    for (std::ptrdiff_t place = f_.rowstart[row]; place < rows_.beyond(row); ++place)
        f_.colstart[f_.colidx[place]] = static_cast<Integer>(place);
}
void Replacement::unmark(Integer row) const
{
    for (std::ptrdiff_t place = f_.rowstart[row]; place < rows_.beyond(row); ++place)
        f_.colstart[f_.colidx[place]] = none;
}

// While it changes, a row is not kept by columns.
void Replacement::take_from_columns(Integer row, std::ptrdiff_t from) const
{
    for (std::ptrdiff_t place = from; place < rows_.beyond(row); ++place) {
        const Integer column = f_.colidx[place];
        columns_->remove(column, columns_->find(column, row));
    }
}
bool Replacement::settle(Integer row, Integer column) const
{
    if (columns_ == nullptr) return true;
    columns_->pair(row, column);
    for (std::ptrdiff_t place = f_.rowstart[row] + 1; place < rows_.beyond(row); ++place)
        if (!columns_->add(f_.colidx[place], row, f_.val[place])) return false;
    return true;
}

bool Replacement::must_interchange(Integer row, Integer rival, Integer column) const
{
    const std::ptrdiff_t start = f_.rowstart[rival];
    if (f_.rowcount[rival] == 0 || f_.colidx[start] != column) return true;
    const double size = std::fabs(f_.val[f_.colstart[column]]), pivot = std::fabs(f_.val[start]);
    if (set_.update_tolerance * size < pivot) return false;
    return set_.update_tolerance * pivot < size || f_.rowcount[rival] > f_.rowcount[row];
}

// Subtracts from row the multiple of pivot_row that takes away its element in the pivot's column.
void Replacement::subtract(Integer row, Integer pivot_row, Integer column)
{
    const double element = f_.val[f_.colstart[column]];
    remove_marked(row, column);
    if (std::fabs(element) <= set_.drop_tolerance) return;
    const std::ptrdiff_t pivot = f_.rowstart[pivot_row], end = rows_.beyond(pivot_row);
    const double multiplier = -element / f_.val[pivot];
    add_to_l(multiplier, row, pivot_row);
    for (std::ptrdiff_t e = pivot + 1; e < end; ++e) {
        const Integer j = f_.colidx[e];
        const double change = multiplier * f_.val[e];
        if (const std::ptrdiff_t place = f_.colstart[j]; place != none) {
            f_.val[place] += change;
            if (std::fabs(f_.val[place]) <= set_.drop_tolerance) remove_marked(row, j);
            continue;
        }
        const Integer start = f_.rowstart[row];
        append(row, j, change);
        if (f_.rowstart[row] == start) f_.colstart[j] = static_cast<Integer>(rows_.beyond(row) - 1);
        else mark(row);
    }
}

void Replacement::remove_marked(Integer row, Integer column)
{
    const std::ptrdiff_t place = std::exchange(f_.colstart[column], none);
    rows_.remove(row, place);
    if (place < rows_.beyond(row)) f_.colstart[f_.colidx[place]] = static_cast<Integer>(place);
    --f_.u;
}

// The last row of the rank takes its largest element outside the excluded column as its pivot. Where that is too small,
// the rank falls.
void Replacement::judge_last_row(Integer excluded_column)
{
    const Integer row = f_.rowperm[f_.rank - 1], count = f_.rowcount[row];
    const std::ptrdiff_t start = f_.rowstart[row];
    std::ptrdiff_t largest = none;
    for (std::ptrdiff_t place = start; place < start + count; ++place)
        if (f_.colidx[place] != excluded_column &&
            (largest == none || std::fabs(f_.val[place]) > std::fabs(f_.val[largest])))
            largest = place;
    diagonal_ = largest == none ? 0.0 : f_.val[largest];
    if (largest != none && std::fabs(diagonal_) > set_.smallest_pivot) {
        const Integer column = f_.colidx[largest];
        rows_.bring_forward(row, largest);
        Integer* const last = f_.colperm + f_.rank - 1;
        std::iter_swap(last, std::find(last, f_.colperm + f_.n, column));
        return;
    }
    --f_.rank;
    f_.u -= count;
    f_.rowcount[row] = 0;
    for (std::ptrdiff_t place = start; place < start + count; ++place) f_.colidx[place] = none;
    rows_.drop_free_end();
}

// ---- Places ----

bool Replacement::ensure_room(std::ptrdiff_t places)
{
    const auto has_room = [&] { return std::ptrdiff_t{f_.la} - f_.l - rows_.end >= places; };
    if (!has_room()) compress();
    return has_room();
}
void Replacement::compress()
{
    rows_.compress();
    ++f_.compressions;
}

void Replacement::add_to_l(double multiplier, Integer row, Integer pivot_row)
{
    const std::ptrdiff_t place = std::ptrdiff_t{f_.la} - ++f_.l;
    f_.val[place] = multiplier;
    f_.rowidx[place] = row;
    f_.colidx[place] = pivot_row;
}

void Replacement::append(Integer row, Integer column, double value)
{
    if (f_.rowcount[row] == 0) f_.rowstart[row] = rows_.end;
    else if (!rows_.has_room_after(row, 1)) rows_.move_to_end(row);
    const std::ptrdiff_t place = rows_.beyond(row);
    f_.val[place] = value;
    f_.colidx[place] = column;
    ++f_.rowcount[row];
    ++f_.u;
    rows_.end = std::max(rows_.end, static_cast<Integer>(place + 1));
}

}  // namespace

LuReplacement replace_column(LuFactors& factors, const LuSettings& settings, Integer column, bool had_elements,
                             const NewColumn& v)
{
    const Integer rank = factors.rank;
    Replacement replacement(factors, settings, column);
    const bool fits = replacement.run(had_elements, v);
    LuChange change = LuChange::too_short;
    if (fits) {
        change = factors.rank == rank ? LuChange::done
               : factors.rank < rank  ? LuChange::rank_fell
                                      : LuChange::rank_rose;
    }
    return {change, replacement.diagonal(), replacement.norm()};
}

}  // namespace xel::sparse
