#include "linalg/sparse/lu_factorisation.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <utility>

#include "linalg/sparse/count_order.hpp"
#include "linalg/sparse/dense_block.hpp"
#include "linalg/sparse/element_lists.hpp"
#include "linalg/sparse/repeated_element.hpp"

namespace xel::sparse {
namespace {

// The largest multiplier allowed is never less, so that rounding errors rule out none of several elements that are
// equal in size.
constexpr double least_tolerance = 1.0001;
// Multipliers up to this do no harm: among such pivots the larger one is better.
constexpr double harmless_multiplier = 2.0;

// A maximum that keeps a NaN.
void raise_to(double& largest, double value)
{
    if (value > largest || value != value) largest = value;
}

// The active part of the matrix lies in two stores: by columns with values, by rows only as column numbers.
struct Store : ElementLists {
    Integer reference = 0;  // end after the last compression
};

class Elimination {
public:
    Elimination(LuFactors& factors, const LuSettings& settings, bool keep, const LuScratch& scratch, double colmax[],
                LuStatistics& statistics)
        : f_(factors), set_(settings), keep_(keep), scratch_(scratch), colmax_(colmax), told_(statistics)
    {
        rows_ = {{f_.rowstart, f_.rowcount, f_.colidx, nullptr, f_.m, f_.n}};
        columns_ = {{f_.colstart, f_.colcount, f_.rowidx, f_.val, f_.n, f_.m}};
        row_order_ = {f_.m, f_.n, f_.rowperm, scratch.row_place, scratch.row_classes};
        column_order_ = {f_.n, f_.m, f_.colperm, scratch.column_place, scratch.column_classes};
    }
    LuInfo run(Integer nnz);

private:
    enum class Phase { column_singletons, row_singletons, rows_and_columns, columns_only, dense };
    struct Pivot {
        Integer row = none, column = none;
        std::int64_t merit = 0;
    };
    struct Candidate {
        std::int64_t merit = std::numeric_limits<std::int64_t>::max();
        double size = 0.0, ratio = std::numeric_limits<double>::infinity();
        Integer row = none, column = none;
    };

    LuInfo take_input(Integer nnz);
    void sort_into_columns();
    bool has_repeated_element() const;
    void list_rows();

    LuInfo eliminate();
    Pivot choose_pivot(Integer pivots);
    void change_phase(Integer pivots, const Pivot& pivot);
    Pivot search() const;
    void search_columns(Integer count, Integer limit, Integer& seen, Candidate& best) const;
    bool search_rows(Integer count, Integer limit, Integer& seen, Candidate& best) const;
    void consider(Integer row, Integer column, std::int64_t merit, std::ptrdiff_t place, Candidate& best) const;
    bool rest_fits_as_dense(Integer pivots) const;

    LuInfo make_room(const Pivot& pivot);
    void take_out(const Pivot& pivot);
    bool update_columns();
    bool update_column(Integer k);
    Integer add_multiples(Integer column, double u);
    bool add_to_rows();
    void update_orders(const Pivot& pivot);
    void bring_largest_forward(Integer column) const;
    void compress(Store& store);
    LuInfo too_short();

    void factorise_rest(Integer pivots);
    void arrange_factors();

    LuFactors& f_;
    const LuSettings& set_;
    const bool keep_;
    const LuScratch& scratch_;
    double* const colmax_;
    LuStatistics& told_;

    Store rows_{}, columns_{};
    CountOrder row_order_{}, column_order_{};
    Phase phase_ = Phase::column_singletons;
    Integer left_ = 0;             // elements of the active part
    Integer top_ = 0;              // the first place that the factors use
    Integer l_first_ = 0, l_ = 0;  // the new column of L
    Integer u_first_ = 0, u_ = 0;  // and the new row of U, its pivot first
};

LuInfo Elimination::run(Integer nnz)
{
    if (const LuInfo fault = take_input(nnz); fault != LuInfo::done) return fault;
    row_order_.build(f_.rowcount);
    column_order_.build(f_.colcount);
    if (const LuInfo fault = eliminate(); fault != LuInfo::done) return fault;
    told_.needed = static_cast<Integer>(
        std::min<std::int64_t>(INT32_MAX, std::int64_t{f_.l} + f_.u + 2 * (std::int64_t{f_.m} + f_.n)));
    f_.first_l = f_.l;
    if (keep_) arrange_factors();
    return LuInfo::done;
}

// ---- The input ----

LuInfo Elimination::take_input(Integer nnz)
{
    std::fill_n(f_.rowcount, f_.m, 0);
    std::fill_n(f_.colcount, f_.n, 0);
    told_.largest_element = 0.0;
    for (Integer k = nnz - 1; k >= 0; --k) {
        const double size = std::fabs(f_.val[k]);
        const Integer i = f_.rowidx[k], j = f_.colidx[k];
        if (size <= set_.drop_tolerance) {
            --nnz;
            f_.val[k] = f_.val[nnz];
            f_.rowidx[k] = f_.rowidx[nnz];
            f_.colidx[k] = f_.colidx[nnz];
            continue;
        }
        raise_to(told_.largest_element, size);
        if (i < 0 || i >= f_.m || j < 0 || j >= f_.n) return LuInfo::bad_index;
        ++f_.rowcount[i];
        ++f_.colcount[j];
    }
    left_ = rows_.end = rows_.reference = columns_.end = columns_.reference = nnz;
    sort_into_columns();
    if (has_repeated_element()) return LuInfo::repeated;
    list_rows();
    return LuInfo::done;
}

// Each element in turn goes to the next place of its column, and makes whatever stands there look for its own.
void Elimination::sort_into_columns()
{
    Integer start = 0;
    for (Integer j = 0; j < f_.n; ++j) {
        f_.colstart[j] = start;
        start += f_.colcount[j];
    }
    for (Integer k = 0; k < columns_.end; ++k) {
        Integer column = f_.colidx[k], row = f_.rowidx[k];
        double value = f_.val[k];
        f_.colidx[k] = none;
        while (column != none) {
            const Integer place = f_.colstart[column]++;
            column = std::exchange(f_.colidx[place], none);
            std::swap(row, f_.rowidx[place]);
            std::swap(value, f_.val[place]);
        }
    }
    for (Integer j = 0; j < f_.n; ++j) f_.colstart[j] -= f_.colcount[j];
}

bool Elimination::has_repeated_element() const
{
    const auto row = [&](std::ptrdiff_t k) { return f_.rowidx[k]; };
    const auto start = [&](Integer j) { return std::ptrdiff_t{f_.colstart[j]}; };
    const auto end = [&](Integer j) { return columns_.beyond(j); };
    return find_repeated_element(f_.m, f_.n, row, start, end, f_.rowperm).place >= 0;
}

void Elimination::list_rows()
{
    Integer start = 0;
    for (Integer i = 0; i < f_.m; ++i) {
        f_.rowstart[i] = start;
        start += f_.rowcount[i];
    }
    for (Integer j = 0; j < f_.n; ++j)
        for (std::ptrdiff_t k = f_.colstart[j]; k < columns_.beyond(j); ++k) f_.colidx[f_.rowstart[f_.rowidx[k]]++] = j;
    for (Integer i = 0; i < f_.m; ++i) f_.rowstart[i] -= f_.rowcount[i];
}

// ---- The choice of a pivot ----

// Takes an element for the best one if its multipliers are allowed, and smaller than those of a best one with the same
// merit. The first element of a column is its largest.
void Elimination::consider(Integer row, Integer column, std::int64_t merit, std::ptrdiff_t place, Candidate& best) const
{
    const std::ptrdiff_t first = f_.colstart[column], end = first + f_.colcount[column];
    const double size = std::fabs(f_.val[place]);
    double rival = std::fabs(f_.val[first]);
    if (place == first) {
        rival = 0.0;
        for (std::ptrdiff_t k = first + 1; k < end; ++k) rival = std::max(rival, std::fabs(f_.val[k]));
    } else if (size * std::max(set_.factor_tolerance, least_tolerance) < rival) {
        return;
    }
    const double ratio = rival / size;
    if (merit == best.merit) {
        const bool both_harmless = best.ratio <= harmless_multiplier && ratio <= harmless_multiplier;
        if (both_harmless ? size <= best.size : ratio >= best.ratio) return;
    }
    best = {merit, size, ratio, row, column};
}

void Elimination::search_columns(Integer count, Integer limit, Integer& seen, Candidate& best) const
{
    const Integer end = column_order_.end(count);
    for (Integer k = column_order_.begin(count); k < end && seen < limit; ++k, ++seen) {
        const Integer column = f_.colperm[k];
        for (Integer e = 0; e < count; ++e) {
            const std::ptrdiff_t place = std::ptrdiff_t{f_.colstart[column]} + e;
            const Integer row = f_.rowidx[place];
            const std::int64_t merit = std::int64_t{f_.rowcount[row] - 1} * (count - 1);
            if (merit <= best.merit) consider(row, column, merit, place, best);
        }
    }
}

// True once a row with one element has given a pivot.
bool Elimination::search_rows(Integer count, Integer limit, Integer& seen, Candidate& best) const
{
    const Integer end = row_order_.end(count);
    for (Integer k = row_order_.begin(count); k < end && seen < limit; ++k, ++seen) {
        const Integer row = f_.rowperm[k];
        for (Integer e = 0; e < count; ++e) {
            const Integer column = f_.colidx[std::ptrdiff_t{f_.rowstart[row]} + e];
            const std::int64_t merit = std::int64_t{f_.colcount[column] - 1} * (count - 1);
            if (merit > best.merit) continue;
            std::ptrdiff_t place = f_.colstart[column];
            while (f_.rowidx[place] != row) ++place;
            consider(row, column, merit, place, best);
            if (count == 1 && best.row == row) return true;
        }
    }
    return false;
}

// Searches columns and rows with one element, with two, and so on, until as many have been seen as the phase wants, or
// nothing better can follow: what is left then has too many elements both in its column and in its row.
Elimination::Pivot Elimination::search() const
{
    const Integer columns_limit = phase_ == Phase::dense ? 1 : set_.columns_searched;
    const bool with_rows = phase_ == Phase::row_singletons || phase_ == Phase::rows_and_columns;
    const Integer rows_limit = with_rows ? set_.columns_searched - 1 : 0;
    Integer columns_seen = 0, rows_seen = 0;
    Candidate best;
    for (std::int64_t count = 1; count <= std::max(f_.m, f_.n); ++count) {
        if (columns_seen >= columns_limit && rows_seen >= rows_limit) break;
        const auto length = static_cast<Integer>(count);
        if (columns_seen < columns_limit) {
            if (best.merit <= (count - 1) * (count - 1)) break;
            if (count <= f_.m) search_columns(length, columns_limit, columns_seen, best);
        }
        if (rows_seen < rows_limit) {
            if (best.merit <= count * (count - 1)) break;
            if (count <= f_.n && search_rows(length, rows_limit, rows_seen, best)) break;
        }
    }
    return {best.row, best.column, best.merit};
}

// The next pivot, as the phase of the elimination wants it.
Elimination::Pivot Elimination::choose_pivot(Integer pivots)
{
    if (phase_ == Phase::column_singletons) {
        const Integer first = column_order_.begin(1);
        if (first < column_order_.end(1)) {
            const Integer column = f_.colperm[first];
            return {f_.rowidx[f_.colstart[column]], column, 0};
        }
        told_.column_singletons = pivots;
        for (Integer k = first; k < f_.n; ++k) bring_largest_forward(f_.colperm[k]);
        phase_ = Phase::row_singletons;
    }
    const Pivot pivot = search();
    change_phase(pivots, pivot);
    return pivot;
}

// The pivot found may end the phase, by one step at most.
void Elimination::change_phase(Integer pivots, const Pivot& pivot)
{
    const Integer rows = f_.m - pivots, columns = f_.n - pivots;
    const double rest = static_cast<double>(rows) * columns;
    if (phase_ == Phase::row_singletons) {
        if (pivot.merit == 0) return;
        told_.row_singletons = pivots - told_.column_singletons;
        phase_ = Phase::rows_and_columns;
    } else if (phase_ == Phase::rows_and_columns) {
        if (left_ < std::min(set_.rows_searched_until, set_.sparse_until) * rest) return;
        told_.columns_then = columns;
        phase_ = Phase::columns_only;
    } else if (phase_ == Phase::columns_only) {
        if (left_ < set_.sparse_until * rest) return;
        told_.columns_dense = columns;
        phase_ = Phase::dense;
    }
}

bool Elimination::rest_fits_as_dense(Integer pivots) const
{
    return phase_ == Phase::dense && std::int64_t{f_.m - pivots} * (f_.n - pivots) <= top_ / 2;
}

void Elimination::bring_largest_forward(Integer column) const
{
    const std::ptrdiff_t first = f_.colstart[column], end = first + f_.colcount[column];
    std::ptrdiff_t largest = first;
    for (std::ptrdiff_t k = first + 1; k < end; ++k)
        if (std::fabs(f_.val[k]) > std::fabs(f_.val[largest])) largest = k;
    if (largest == first || first == end) return;
    std::swap(f_.val[first], f_.val[largest]);
    std::swap(f_.rowidx[first], f_.rowidx[largest]);
}

// ---- The elimination ----

LuInfo Elimination::eliminate()
{
    for (Integer i = 0; i < f_.m; ++i) scratch_.row_note[i].multiplier = none;
    const Integer bottom = keep_ ? f_.la : f_.la - f_.n;
    top_ = bottom;
    Integer pivots = 0;
    bool dense = false;
    for (; pivots < std::min(f_.m, f_.n) && row_order_.begin(1) < f_.m; ++pivots) {
        const Pivot pivot = choose_pivot(pivots);
        if (rest_fits_as_dense(pivots)) {
            dense = true;
            break;
        }
        if (!keep_) top_ = bottom;
        told_.merit_sum += static_cast<double>(pivot.merit);
        if (const LuInfo fault = make_room(pivot); fault != LuInfo::done) return fault;
        take_out(pivot);
        if (!update_columns()) return too_short();
        update_orders(pivot);
        rows_.drop_free_end();
        columns_.drop_free_end();
    }
    if (phase_ == Phase::column_singletons) told_.column_singletons = pivots;
    if (phase_ == Phase::row_singletons) told_.row_singletons = pivots - told_.column_singletons;
    row_order_.move_empty_to_end(f_.rowcount);
    column_order_.move_empty_to_end(f_.colcount);
    f_.rank = pivots;
    if (dense) factorise_rest(pivots);
    return LuInfo::done;
}

LuInfo Elimination::too_short()
{
    const std::int64_t wanted = std::int64_t{f_.la} + columns_.reference + 2 * (std::int64_t{f_.m} + f_.n);
    told_.needed = static_cast<Integer>(std::min<std::int64_t>(wanted, INT32_MAX));
    return LuInfo::too_short;
}

// Places for the new column of L and the new row of U, and some beyond for what the stores will gain.
LuInfo Elimination::make_room(const Pivot& pivot)
{
    u_ = f_.rowcount[pivot.row];
    l_ = f_.colcount[pivot.column] - 1;
    f_.l += l_;
    f_.u += u_;
    const std::int64_t start = std::int64_t{top_} - l_ - u_, needed = std::int64_t{u_} + l_;
    for (Store* store : {&columns_, &rows_}) {
        const auto has_room = [&] { return start - l_ - u_ - store->end >= needed; };
        if (!has_room() || store->end > f_.longest_store(set_, store->reference)) compress(*store);
        if (!has_room()) return too_short();
    }
    l_first_ = top_ - l_;
    u_first_ = l_first_ - u_;
    top_ = u_first_;
    return LuInfo::done;
}

// Moves the pivot's row and column from the stores into the factors.
void Elimination::take_out(const Pivot& pivot)
{
    rows_.bring_forward(pivot.row, rows_.find(pivot.row, pivot.column));
    columns_.bring_forward(pivot.column, columns_.find(pivot.column, pivot.row));
    const std::ptrdiff_t row = f_.rowstart[pivot.row], column = f_.colstart[pivot.column];

    const double diagonal = f_.val[u_first_] = f_.val[column];
    if (!keep_) f_.val[std::ptrdiff_t{f_.la} - f_.n + pivot.column] = diagonal;
    for (Integer k = 0; k < u_; ++k) f_.colidx[u_first_ + k] = std::exchange(f_.colidx[row + k], none);
    for (Integer k = 1; k < u_; ++k) {
        const Integer j = f_.colidx[u_first_ + k];
        scratch_.column_note[j] = f_.colcount[j];
        const std::ptrdiff_t place = columns_.find(j, pivot.row);
        f_.val[u_first_ + k] = f_.val[place];
        columns_.remove(j, place);
    }
    f_.rowidx[column] = none;
    const double factor = -1.0 / diagonal;
    for (Integer k = 0; k < l_; ++k) {
        const Integer i = std::exchange(f_.rowidx[column + k + 1], none);
        f_.rowidx[l_first_ + k] = i;
        f_.val[l_first_ + k] = f_.val[column + k + 1] * factor;
        scratch_.row_note[i] = {k, none, f_.rowcount[i], 0};
        rows_.remove(i, rows_.find(i, pivot.column));
    }
    // From now on the counts of this row and column are lengths of factors, told apart by their sign.
    f_.rowcount[pivot.row] = -u_;
    f_.colcount[pivot.column] = -(l_ + 1);
}

// False: no room is left. The rows of the pivot's column get their new elements in the end, since each may gain
// several.
bool Elimination::update_columns()
{
    bool fits = true;
    for (Integer k = 1; l_ > 0 && fits && k < u_; ++k) fits = update_column(k);
    fits = fits && add_to_rows();
    for (Integer k = 0; k < l_; ++k) scratch_.row_note[f_.rowidx[l_first_ + k]].multiplier = none;
    return fits;
}

// Updates the column of element number k of the new row of U, whose unused rowidx notes how many elements it gains.
bool Elimination::update_column(Integer k)
{
    const Integer column = f_.colidx[u_first_ + k];
    const double u = f_.val[u_first_ + k];
    const Integer met = add_multiples(column, u);
    Integer& gained = f_.rowidx[u_first_ + k] = 0;
    if (met == l_) return true;

    // Fill-in follows the column, which moves to the end of its store where it has no room.
    const Integer most = l_ - met, count = f_.colcount[column];
    if (!columns_.has_room_after(column, most) || columns_.beyond(column) + most > top_) {
        const auto has_room = [&] { return top_ - 1 - columns_.end >= count + most; };
        if (!has_room()) compress(columns_);
        if (!has_room()) return false;
        columns_.move_to_end(column);
    }
    std::ptrdiff_t next = columns_.beyond(column);
    for (Integer e = 0; e < l_; ++e) {
        const Integer i = f_.rowidx[l_first_ + e];
        const double value = f_.val[l_first_ + e] * u;
        LuRowNote& row = scratch_.row_note[i];
        if (row.met_in == column || std::fabs(value) <= set_.drop_tolerance) continue;
        f_.val[next] = value;
        f_.rowidx[next++] = i;
        ++row.new_elements;
        ++gained;
    }
    f_.colcount[column] += gained;
    left_ += gained;
    columns_.end = std::max(columns_.end, static_cast<Integer>(next));
    return true;
}

// Adds u times the multipliers to the column's elements in their rows, and returns how many rows that were. Elements
// that become small leave the matrix.
Integer Elimination::add_multiples(Integer column, double u)
{
    const std::ptrdiff_t first = f_.colstart[column], end = columns_.beyond(column);
    std::ptrdiff_t kept = first;
    Integer met = 0;
    for (std::ptrdiff_t e = first; e < end; ++e) {
        const Integer i = f_.rowidx[e];
        double value = f_.val[e];
        LuRowNote& row = scratch_.row_note[i];
        if (row.multiplier != none) {
            value += f_.val[l_first_ + row.multiplier] * u;
            row.met_in = column;
            ++met;
            if (std::fabs(value) <= set_.drop_tolerance) {
                rows_.remove(i, rows_.find(i, column));
                --left_;
                continue;
            }
        }
        f_.val[kept] = value;
        f_.rowidx[kept++] = i;
    }
    f_.colcount[column] = static_cast<Integer>(kept - first);
    std::fill(f_.rowidx + kept, f_.rowidx + end, none);
    return met;
}

// Enters the new elements of the columns in their rows, column by column.
bool Elimination::add_to_rows()
{
    std::int64_t needed = 0;
    for (Integer k = 0; k < l_; ++k) {
        const Integer i = f_.rowidx[l_first_ + k], more = scratch_.row_note[i].new_elements;
        if (more > 0) needed += std::int64_t{f_.rowcount[i]} + 1 + more;
    }
    if (needed == 0) return true;
    const auto has_room = [&] { return top_ - rows_.end >= needed; };
    if (!has_room()) compress(rows_);
    if (!has_room()) return false;

    for (Integer k = 0; k < l_; ++k) {
        const Integer i = f_.rowidx[l_first_ + k], more = scratch_.row_note[i].new_elements;
        if (more == 0) continue;
        if (!rows_.has_room_after(i, more)) rows_.move_to_end(i);
        // The places are taken from now on, whatever the columns.
        const std::ptrdiff_t next = rows_.beyond(i);
        std::fill_n(f_.colidx + next, more, 0);
        rows_.end = std::max(rows_.end, static_cast<Integer>(next + more));
    }
    for (Integer k = 1; k < u_; ++k) {
        const Integer j = f_.colidx[u_first_ + k];
        const std::ptrdiff_t end = columns_.beyond(j);
        for (std::ptrdiff_t e = end - f_.rowidx[u_first_ + k]; e < end; ++e) {
            const Integer i = f_.rowidx[e];
            f_.colidx[rows_.beyond(i)] = j;
            ++f_.rowcount[i];
        }
    }
    return true;
}

void Elimination::update_orders(const Pivot& pivot)
{
    // The pivot's row and column have left, with all their elements.
    left_ -= u_ + l_;
    column_order_.change(pivot.column, l_ + 1, 0);
    for (Integer k = 1; k < u_; ++k) {
        const Integer j = f_.colidx[u_first_ + k];
        column_order_.change(j, scratch_.column_note[j], f_.colcount[j]);
    }
    row_order_.change(pivot.row, u_, 0);
    for (Integer k = 0; k < l_; ++k) {
        const Integer i = f_.rowidx[l_first_ + k];
        row_order_.change(i, scratch_.row_note[i].count, f_.rowcount[i]);
    }
    if (phase_ == Phase::column_singletons) return;
    if (phase_ == Phase::row_singletons || phase_ == Phase::rows_and_columns) {
        for (Integer k = 1; k < u_; ++k) bring_largest_forward(f_.colidx[u_first_ + k]);
    } else {
        const Integer first = column_order_.begin(1), searched = phase_ == Phase::dense ? 1 : set_.columns_searched;
        for (Integer k = first; k < f_.n && k < first + searched; ++k) bring_largest_forward(f_.colperm[k]);
    }
}

void Elimination::compress(Store& store)
{
    store.compress();
    store.reference = store.end;
    ++f_.compressions;
}

// ---- The dense end ----

void Elimination::factorise_rest(Integer pivots)
{
    const Integer rows = f_.m - pivots, columns = f_.n - pivots;
    told_.columns_dense = columns;
    const std::int64_t elements = std::int64_t{rows} * columns;
    if (top_ - columns_.end < elements) compress(columns_);

    // Gathered behind the columns, the block is then moved to the front, out of the way of its own factors.
    double* const gathered = f_.val + columns_.end;
    std::fill(gathered, gathered + elements, 0.0);
    Integer* const row_order = f_.rowperm + pivots;
    Integer* const column_order = f_.colperm + pivots;
    Integer* const place = scratch_.row_place;
    for (Integer k = 0; k < rows; ++k) place[row_order[k]] = k;
    for (Integer k = 0; k < columns; ++k) {
        const Integer j = column_order[k];
        double* const column = gathered + std::ptrdiff_t{k} * rows;
        for (std::ptrdiff_t from = f_.colstart[j]; from < columns_.beyond(j); ++from)
            column[place[f_.rowidx[from]]] = f_.val[from];
    }
    double* const block = f_.val;
    std::copy(gathered, gathered + elements, block);
    const Integer rank = factorise_dense(rows, columns, block, row_order, column_order, set_.drop_tolerance);
    f_.rank = pivots + rank;
    for (Integer k = rank; k < rows; ++k) f_.rowcount[row_order[k]] = 0;

    for (Integer k = 0; k < rank; ++k) {
        const double* const diagonal = block + std::ptrdiff_t{k} * rows + k;
        if (!keep_) {
            f_.val[std::ptrdiff_t{f_.la} - f_.n + column_order[k]] = *diagonal;
            continue;
        }
        Integer multipliers = 0, others = 0;
        for (Integer i = k + 1; i < rows; ++i) {
            if (std::fabs(diagonal[i - k]) <= set_.drop_tolerance) continue;
            f_.val[--top_] = diagonal[i - k];
            f_.rowidx[top_] = row_order[i];
            ++multipliers;
        }
        for (Integer j = columns - 1; j >= k; --j) {
            const double value = diagonal[std::ptrdiff_t{j - k} * rows];
            if (j > k && std::fabs(value) <= set_.drop_tolerance) continue;
            f_.val[--top_] = value;
            f_.colidx[top_] = column_order[j];
            ++others;
        }
        f_.colcount[column_order[k]] = -(multipliers + 1);
        f_.rowcount[row_order[k]] = -others;
        f_.l += multipliers;
        f_.u += others;
    }
}

// ---- The layout of the factors ----

// Arranges the factors: from pairs below one another, each a row of U beneath a column of L, to U at the front and L at
// the back.
void Elimination::arrange_factors()
{
    const auto move = [&](std::ptrdiff_t from, std::ptrdiff_t to, std::ptrdiff_t count) {
        const auto shift = [&](auto* array) {
            if (to < from) std::copy(array + from, array + from + count, array + to);
            else std::copy_backward(array + from, array + from + count, array + to + count);
        };
        if (count == 0 || from == to) return;
        shift(f_.val);
        shift(f_.rowidx);
        shift(f_.colidx);
    };
    std::ptrdiff_t next_u = 0;         // U grows upwards from here,
    std::ptrdiff_t l_start = f_.la;    // L downwards from here,
    std::ptrdiff_t pairs_end = f_.la;  // and between them lie the pairs still to be moved, from top_
    Integer* const lengths = scratch_.column_classes;
    double* const row_values = colmax_;
    Integer* const row_columns = scratch_.row_classes;
    for (Integer k = 0; k < f_.rank; ++k) {
        const Integer row = f_.rowperm[k], column = f_.colperm[k];
        const Integer u = -f_.rowcount[row], l = -f_.colcount[column] - 1;
        move(pairs_end - l, l_start - l, l);
        pairs_end -= l;
        l_start -= l;
        std::fill_n(f_.colidx + l_start, l, row);
        if (l > 0) lengths[f_.l_columns++] = l;

        // The row waits apart, for the others may have to give way.
        pairs_end -= u;
        std::copy_n(f_.val + pairs_end, u, row_values);
        std::copy_n(f_.colidx + pairs_end, u, row_columns);
        if (next_u + u > top_) {
            const std::ptrdiff_t left = pairs_end - top_;
            move(top_, l_start - left, left);
            top_ = static_cast<Integer>(l_start - left);
            pairs_end = l_start;
        }
        std::copy_n(row_values, u, f_.val + next_u);
        std::copy_n(row_columns, u, f_.colidx + next_u);
        f_.rowcount[row] = u;
        f_.rowstart[row] = static_cast<Integer>(next_u);
        next_u += u;
    }
    std::copy_n(lengths, f_.l_columns, f_.colcount);
    f_.u_end = static_cast<Integer>(next_u);
    std::fill_n(f_.colstart, f_.n, none);
}

// ---- What the factors tell ----

LuInfo judge(const LuFactors& f, const LuSettings& settings, double colmax[], LuStatistics& told)
{
    for (std::ptrdiff_t k = std::ptrdiff_t{f.la} - f.l; k < f.la; ++k)
        raise_to(told.largest_multiplier, std::fabs(f.val[k]));
    std::fill_n(colmax, f.n, 0.0);
    for (Integer k = 0; k < f.u_end; ++k) raise_to(colmax[f.colidx[k]], std::fabs(f.val[k]));
    for (Integer j = 0; j < f.n; ++j) raise_to(told.largest_u, colmax[j]);

    double smallest = 1e30;  // as callers get it where no pivot is smaller
    for (Integer k = 0; k < f.n; ++k) {
        const Integer j = f.colperm[k];
        bool regular = false;
        if (k < f.rank) {
            const double pivot = std::fabs(f.val[f.rowstart[f.rowperm[k]]]);
            raise_to(told.largest_pivot, pivot);
            if (pivot < smallest) {
                smallest = pivot;
                told.smallest_pivot_column = j;
            }
            regular = pivot > settings.smallest_pivot && pivot > settings.smallest_share * colmax[j];
        }
        if (regular) continue;
        ++told.singular_columns;
        told.last_singular = j;
        colmax[j] = -colmax[j];
    }
    told.smallest_pivot = f.rank > 0 ? smallest : 0.0;
    return told.singular_columns > 0 ? LuInfo::singular : LuInfo::done;
}

}  // namespace

LuInfo factorise(LuFactors& factors, const LuSettings& settings, bool keep, Integer nnz, const LuScratch& scratch,
                 double colmax[], LuStatistics& statistics)
{
    statistics = {};
    statistics.column_singletons = factors.m;
    factors.rank = factors.l_columns = factors.first_l = factors.l = factors.u = factors.u_end = 0;
    factors.compressions = 0;
    const std::int64_t needed = std::int64_t{nnz} + 2 * (std::int64_t{factors.m} + factors.n);
    statistics.needed = static_cast<Integer>(std::min<std::int64_t>(needed, INT32_MAX));
    if (factors.la < needed) return LuInfo::too_short;

    const LuInfo info = Elimination(factors, settings, keep, scratch, colmax, statistics).run(nnz);
    return info != LuInfo::done || !keep ? info : judge(factors, settings, colmax, statistics);
}

}  // namespace xel::sparse
