/*
 * Factorises a square sparse matrix in place and solves with it and its transpose, at a cost that
 * follows the nonzeros met where these are few. After a factorisation, U is listed by columns as
 * well and L by rows, so that each kind of solve can walk in the direction it needs. Replacing a
 * column updates U and adds row eliminations to L, which change_ records and the solves replay.
 * reserve comes first, then start, add and factorise; only then do the solves and replace have
 * valid lists. Solves share the marks and stacks of one search.
 */
#include "optim/sparse_qp/basis_factors.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {

// Arrays by rows have rows places, since find_order may take more rows than columns. The lists for
// solves need only m, as they serve square bases.
BasisFactors::BasisFactors(Integer m, Integer rows)
    : m_(m),
      by_order_(array(colmax_, m), array(rowperm_, rows), array(colperm_, m), array(colcount_, m),
                array(rowcount_, rows), array(colstart_, m), array(rowstart_, rows), array(scratch_.row_classes, m),
                array(scratch_.column_classes, rows), array(scratch_.row_place, rows), array(scratch_.column_place, m),
                array(scratch_.row_note, rows), array(scratch_.column_note, m), array(columns_start_, m),
                array(columns_count_, m), array(row_of_, m), array(column_of_, m), array(l_row_, m),
                array(l_start_, std::ptrdiff_t{m} + 1), array(order_, m), array(stack_, m), array(next_, m),
                array(mark_, m), array(change_, most_changes))
{
    if (!by_order_) return;
    f_.rowperm = rowperm_;
    f_.colperm = colperm_;
    f_.colcount = colcount_;
    f_.rowcount = rowcount_;
    f_.colstart = colstart_;
    f_.rowstart = rowstart_;
    // round_ is raised before each search, so 0 is never the mark of a current one.
    std::fill_n(mark_, m, 0);
}

bool BasisFactors::reserve(Integer la)
{
    // Stays 0 if the allocation fails; add then stores nothing, and the caller can tell that
    // memory ran out.
    f_.la = 0;
    by_elements_.emplace(array(val_, la), array(rowidx_, la), array(colidx_, la), array(columns_val_, la),
                         array(columns_row_, la), array(l_val_, la), array(l_column_, la));
    if (!by_order_ || !*by_elements_) return false;
    f_.la = la;
    f_.val = val_;
    f_.rowidx = rowidx_;
    f_.colidx = colidx_;
    return true;
}

// ---- The factorisation ----

LuInfo BasisFactors::factorise()
{
    f_.m = f_.n = m_;
    // The old column lists don't fit the new factors; list_columns sets the pointer again once
    // they do.
    f_.columns = nullptr;
    const LuInfo info = xel::sparse::factorise(f_, settings, true, elements_, scratch_, colmax_, statistics_);
    changes_ = 0;
    if (info == LuInfo::done) {
        list_columns();
        list_l_by_rows();
    }
    return info;
}

LuInfo BasisFactors::find_order(Integer rows)
{
    f_.m = rows;
    f_.n = m_;
    // A copy, so that the tolerance for real factorisations stays as it was.
    LuSettings stricter = settings;
    stricter.factor_tolerance = small_multiplier;
    return xel::sparse::factorise(f_, stricter, false, elements_, scratch_, colmax_, statistics_);
}

// Two passes, as in a counting sort: the first counts the elements of each column, the second puts
// them in place. The pivot is the first element of its row and is left out, hence the + 1.
void BasisFactors::list_columns()
{
    columns_ = {{columns_start_, columns_count_, columns_row_, columns_val_, m_, m_}, f_.la, row_of_, column_of_};
    std::fill_n(columns_count_, m_, 0);
    for (Integer k = 0; k < m_; ++k) {
        const Integer row = f_.rowperm[k];
        columns_.pair(row, f_.colperm[k]);
        for (std::ptrdiff_t e = f_.rowstart[row] + 1; e < std::ptrdiff_t{f_.rowstart[row]} + f_.rowcount[row]; ++e)
            ++columns_.count[f_.colidx[e]];
    }
    // Counts of 2, 0 and 3 give the starts 0, 2 and 2 and the end 5. The counts return to 0 and
    // then serve as the places to fill next.
    Integer start = 0;
    for (Integer j = 0; j < m_; ++j) {
        columns_.start[j] = start;
        start += std::exchange(columns_.count[j], 0);
    }
    columns_.end = start;
    for (Integer i = 0; i < m_; ++i)
        for (std::ptrdiff_t e = f_.rowstart[i] + 1; e < std::ptrdiff_t{f_.rowstart[i]} + f_.rowcount[i]; ++e) {
            const Integer column = f_.colidx[e];
            const std::ptrdiff_t place = std::ptrdiff_t{columns_.start[column]} + columns_.count[column]++;
            columns_.index[place] = i;
            columns_.val[place] = f_.val[e];
        }
    f_.columns = &columns_;
}

// The elements of L lie at the end of the arrays, in the last l places below la. stack_ is
// borrowed for the counts, which is possible because no search is running.
void BasisFactors::list_l_by_rows()
{
    Integer* const count = stack_;
    std::fill_n(count, m_, 0);
    const std::ptrdiff_t first = std::ptrdiff_t{f_.la} - f_.l;
    for (std::ptrdiff_t e = first; e < f_.la; ++e) ++count[f_.rowidx[e]];
    l_rows_ = 0;
    Integer start = 0;
    // From the last pivot to the first, the order in which the transposed solve needs them. Rows
    // without elements are skipped, so they cost that solve nothing.
    for (Integer k = m_ - 1; k >= 0; --k) {
        const Integer row = f_.rowperm[k];
        if (count[row] == 0) continue;
        l_row_[l_rows_] = row;
        l_start_[l_rows_++] = start;
        // The count is added to start while its place takes the old start, from where the next
        // loop fills the row.
        start += std::exchange(count[row], start);
    }
    l_start_[l_rows_] = start;
    for (std::ptrdiff_t e = first; e < f_.la; ++e) {
        const Integer place = count[f_.rowidx[e]]++;
        l_column_[place] = f_.colidx[e];
        l_val_[place] = f_.val[e];
    }
}

// ---- Solves ----

void BasisFactors::solve(SparseVector& v, SparseVector& x, SparseVector* spike)
{
    solve_l(v);
    // The copy must be taken between the two solves, as solve_u uses v up.
    if (spike != nullptr) {
        spike->clear();
        spike->copy(v);
    }
    solve_u(v, x);
}

void BasisFactors::solve_transposed(SparseVector& c, SparseVector& y)
{
    // B = L U, so the transposed factors are undone in the opposite order, U first.
    solve_u_transposed(c, y);
    solve_l_transposed(y);
}

namespace {

// Adds to a vector as cheaply as its state allows: without a list once there are many nonzeros.
class Adder {
public:
    explicit Adder(SparseVector& v) : v_(v)
    {
        if (v.has_many()) v.count = SparseVector::unlisted;
    }
    void add(Integer i, double change) const
    {
        if (v_.is_listed()) v_.add(i, change);
        else v_.value[i] += change;
    }
    template <class Row>
    void add(std::ptrdiff_t first, std::ptrdiff_t end, double factor, const double val[], const Row& row) const
    {
        if (!v_.is_listed()) {
            for (std::ptrdiff_t e = first; e < end; ++e) v_.value[row[e]] += val[e] * factor;
            return;
        }
        // The state is tested once for a whole range, not at each element; the list is given up
        // only after the range.
        for (std::ptrdiff_t e = first; e < end; ++e) v_.add(row[e], val[e] * factor);
        if (v_.has_many()) v_.count = SparseVector::unlisted;
    }

private:
    SparseVector& v_;
};

}  // namespace

void BasisFactors::solve_l(SparseVector& v) const
{
    const Adder adder(v);
    // The first column of L lies last. With la = 100 and counts of 3 and 2, the columns take the
    // places 97 to 99 and then 95 to 96. The values are added, so they are stored with the sign
    // already turned.
    std::ptrdiff_t end = f_.la;
    for (Integer k = 0; k < f_.l_columns; ++k) {
        const std::ptrdiff_t start = end - colcount_[k];
        const double pivot = v.value[colidx_[start]];
        if (pivot != 0.0) adder.add(start, end, pivot, val_, rowidx_);
        end = start;
    }
    // Replacements came after the factorisation, so their eliminations follow L, oldest first.
    // Each adds a combination of other rows to a single row.
    for (Integer k = 0; k < changes_; ++k) {
        const RowChange& change = change_[k];
        double sum = 0.0;
        for (Integer e = change.start; e < change.end; ++e) sum += val_[e] * v.value[colidx_[e]];
        if (sum != 0.0) adder.add(change.row, sum);
    }
}

void BasisFactors::solve_l_transposed(SparseVector& y) const
{
    const Adder adder(y);
    // Everything runs backwards here: the newest replacement first, then L from its last pivot. A
    // row is final when its turn comes, because only rows with later pivots add to it.
    for (Integer k = changes_ - 1; k >= 0; --k) {
        const double changed = y.value[change_[k].row];
        if (changed != 0.0) adder.add(change_[k].start, change_[k].end, changed, val_, colidx_);
    }
    for (Integer k = 0; k < l_rows_; ++k) {
        const double changed = y.value[l_row_[k]];
        if (changed != 0.0) adder.add(l_start_[k], l_start_[k + 1], changed, l_val_, l_column_);
    }
}

// Lists in order_, from the returned place on, all that from leads to, each before what it leads to itself. next(k)
// gives those that k leads to directly.
template <class Next>
Integer BasisFactors::reach(const SparseVector& from, Next&& next)
{
    // A new number makes all old marks invalid without clearing them, which would cost m steps for
    // each search. Only when the numbers run out are they cleared.
    if (++round_ == INT32_MAX) {
        std::fill_n(mark_, m_, 0);
        round_ = 1;
    }
    Integer place = m_;
    for (Integer k = 0; k < from.count; ++k) {
        if (mark_[from.index[k]] == round_) continue;
        Integer depth = 0;
        stack_[0] = from.index[k];
        next_[0] = 0;
        mark_[from.index[k]] = round_;
        // Depth first, with a stack of its own instead of recursion, as a chain may be m long.
        // next_ remembers how far each entry has got, so no successor is looked at from the start
        // again.
        while (depth >= 0) {
            const auto [first, count] = next(stack_[depth]);
            Integer e = next_[depth];
            while (e < count && mark_[first[e]] == round_) ++e;
            next_[depth] = e + 1;
            if (e == count) {
                // An entry is placed once all it leads to is placed, and order_ fills from the
                // back. If 3 leads to 1 and 1 to 0, the order read forwards is 3, 1, 0.
                order_[--place] = stack_[depth--];
                continue;
            }
            mark_[first[e]] = round_;
            stack_[++depth] = first[e];
            next_[depth] = 0;
        }
    }
    return place;
}

namespace {

struct Successors {
    const Integer* first;
    Integer count;
};

// A search costs several times what passing over zeros does, so it pays only where few elements are met.
constexpr double most_given = 0.05, most_expected = 0.1;  // shares of the elements
constexpr double weight_of_last = 0.1;                    // in what a kind of solves is expected to give

// For m = 1000, fewer than 50 listed nonzeros must be given, and earlier solves into the same
// result must have filled less than a tenth on average.
bool will_stay_sparse(const SparseVector& from, const SparseVector& result, Integer m)
{
    return from.is_listed() && from.count < most_given * m && result.usual_share < most_expected;
}
void note_share(SparseVector& result, Integer m)
{
    // A moving average: 0.5 becomes 0.46 after a result with 100 nonzeros of 1000. Solves without
    // a search count too, so a kind of solve can return to searching.
    result.usual_share += weight_of_last * (static_cast<double>(result.count) / m - result.usual_share);
}

}  // namespace

void BasisFactors::solve_u(SparseVector& v, SparseVector& x)
{
    const double drop = settings.drop_tolerance;
    // Settling takes the value out of v, so v is all zeros at the end and only its count needs
    // resetting. Each row is settled once, so x gets no index twice, provided it came clear.
    const auto settle = [&](Integer row) {
        const double rest = std::exchange(v.value[row], 0.0);
        if (std::fabs(rest) <= drop) return;
        const Integer column = columns_.column_of[row];
        const double result = rest / f_.val[f_.rowstart[row]];
        x.value[column] = result;
        x.index[x.count++] = column;
        const std::ptrdiff_t end = columns_.beyond(column);
        for (std::ptrdiff_t e = columns_.start[column]; e < end; ++e)
            v.value[columns_.index[e]] -= result * columns_.val[e];
    };
    if (will_stay_sparse(v, x, m_)) {
        const auto rows_above = [&](Integer row) {
            const Integer column = columns_.column_of[row];
            return Successors{columns_row_ + columns_.start[column], columns_.count[column]};
        };
        for (Integer k = reach(v, rows_above); k < m_; ++k) settle(order_[k]);
    } else {
        // U is triangular in the order of the pivots, so going from the last to the first finishes
        // each unknown before it is used.
        for (Integer k = m_ - 1; k >= 0; --k) settle(f_.rowperm[k]);
    }
    v.count = 0;
    note_share(x, m_);
}

void BasisFactors::solve_u_transposed(SparseVector& c, SparseVector& y)
{
    // Costs may be small in the units of the caller, all of them.
    double largest = 0.0;
    c.each([&](Integer, double cost) { largest = std::max(largest, std::fabs(cost)); });
    // With a largest cost of 1e-6 the tolerance shrinks by that factor; costs above 1 don't raise
    // it. If all are zero it is 0, and the comparison below still skips them.
    const double drop = settings.drop_tolerance * std::min(1.0, largest);
    const auto settle = [&](Integer column) {
        const double rest = std::exchange(c.value[column], 0.0);
        if (std::fabs(rest) <= drop) return;
        const Integer row = columns_.row_of[column];
        const std::ptrdiff_t start = f_.rowstart[row], end = start + f_.rowcount[row];
        const double result = rest / f_.val[start];
        y.value[row] = result;
        y.index[y.count++] = row;
        for (std::ptrdiff_t e = start + 1; e < end; ++e) c.value[f_.colidx[e]] -= result * f_.val[e];
    };
    if (will_stay_sparse(c, y, m_)) {
        // The elements behind the pivot in its row are the columns that this result changes.
        const auto columns_right = [&](Integer column) {
            const Integer row = columns_.row_of[column];
            return Successors{colidx_ + f_.rowstart[row] + 1, f_.rowcount[row] - 1};
        };
        for (Integer k = reach(c, columns_right); k < m_; ++k) settle(order_[k]);
    } else {
        for (Integer k = 0; k < m_; ++k) settle(f_.colperm[k]);
    }
    c.count = 0;
    note_share(y, m_);
}

LuReplacement BasisFactors::replace(Integer column, const SparseVector& spike)
{
    const Integer before = f_.l;
    LuReplacement replacement = replace_column(f_, settings, column, true,
                                               {spike.value, spike.is_listed() ? spike.index : nullptr, spike.count});
    // Without a record of the eliminations the solves would be wrong, so the caller is told to
    // renew the factors.
    if (!list_changes(before)) replacement.change = LuChange::too_short;
    return replacement;
}

// The new eliminations, row by row. False: there are too many.
bool BasisFactors::list_changes(Integer before)
{
    // New elements lie in front of the older ones. With la = 100 and l grown from 10 to 14 they
    // take the places 86 to 89; if 87 to 89 share a row, they make the first change and 86 the
    // second.
    Integer end = f_.la - before;
    while (end > f_.la - f_.l) {
        if (changes_ == most_changes) return false;
        Integer start = end - 1;
        const Integer row = rowidx_[start];
        while (start > f_.la - f_.l && rowidx_[start - 1] == row) --start;
        change_[changes_++] = {row, start, end};
        end = start;
    }
    return true;
}

}  // namespace xel::optim::sparse
