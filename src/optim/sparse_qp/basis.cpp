/*
 * Keeps the factors of the basic columns in step with the statuses of the variables, and the basic
 * variables on the rows. A factorisation lists the basic variables, hands their elements to the
 * factors, puts slacks where columns depend on others, and then corrects x by the residuals of the
 * rows. Between factorisations, solve_column and replace exchange single columns. The first m
 * places of p_.listed are the basis, the superbasic variables follow, and a position in the
 * factors is a place in that list. begin must succeed before anything else, as it reserves the
 * memory.
 */
#include "optim/sparse_qp/basis.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "optim/sparse_qp/pivot_order.hpp"

namespace xel::optim::sparse {
namespace {

// A row whose terms add up to 1000 in size hides a residual of up to 1e-11.
constexpr double row_rounding = 1e-14;     // in a row, relative to the sum of the sizes of its terms
// About 6.7e7, so growth up to here costs at most about half of the 53 bits of a double.
constexpr double largest_growth = 0x1p26;  // of elements in the factors, before multipliers are held smaller

}  // namespace

// The factors get m + most_superbasics rows because choose_basis factorises the transposed matrix,
// with a row for each basic or superbasic variable. A failed allocation shows only in begin.
Basis::Basis(Program& program, Integer most_superbasics, SimplexMonitor& monitor)
    : factors(program.a.m, program.a.m + most_superbasics),
      p_(program),
      monitor_(monitor),
      arrays_(array(by_row.value, program.a.m), array(by_row.index, program.a.m), array(by_column.value, program.a.m),
              array(by_column.index, program.a.m), array(spike_.value, program.a.m), array(spike_.index, program.a.m),
              array(residual_, program.a.m), array(row_size_, program.a.m),
              array(order_, std::ptrdiff_t{program.a.m} + most_superbasics))
{
}

bool Basis::begin(const FactorMemory& wanted)
{
    if (!arrays_) return false;
    for (SparseVector* v : {&by_row, &by_column, &spike_}) v->begin(p_.a.m);
    memory = wanted;
    if (wanted.first_length > 0) return factors.reserve(wanted.first_length);
    const std::int64_t per_column = std::max(5, p_.a.elements() / p_.a.n), m = p_.a.m;
    const double typical = wanted.elements_each * static_cast<double>(per_column * std::min(p_.a.m, p_.a.n));
    // With m = 1000, n = 2000, 6000 elements and 3.0 for each, per_column is 5, typical is 15000
    // and the second bound 12000, so 15000 are reserved.
    const double length = std::max({typical, static_cast<double>(p_.a.elements() + 6 * m), 500.0});
    // Compared as a double, since the cast is undefined beyond the range of Integer.
    return length <= INT32_MAX && factors.reserve(static_cast<Integer>(length));
}

bool Basis::grow()
{
    if (memory.most_restarts != 0 && memory.restarts >= memory.most_restarts) return false;
    ++memory.restarts;
    monitor_.factors_grow(std::max(factors.statistics().needed - factors.factors().la, 0));
    // At least double: with la = 1000, 1500 needed, 300 elements and m = 100 it becomes 2000. The
    // sums are in 64 bits, so that they can't overflow before the cap below.
    const std::int64_t length =
        std::max<std::int64_t>({factors.statistics().needed, factors.factors().la * std::int64_t{2},
                                factors.elements() + 6 * std::int64_t{p_.a.m}});
    return factors.reserve(static_cast<Integer>(std::min<std::int64_t>(length, INT32_MAX)));
}

// ---- Factorisation ----

Halt Basis::factorise(Demand demand, bool choose)
{
    ++factorisations;
    since = updates = 0;
    changed = false;
    monitor_.factorisation_begins(factorisations, demand);
    // Growing loses the factors, which costs nothing here, since they are about to be computed
    // anew.
    if (factors.factors().compressions > memory.most_compressions) grow();
    if (choose && p_.superbasics > 0)
        if (const Halt halt = choose_basis()) return halt;
    // A correction that fails its last check has already moved x, so the next round starts from
    // another point.
    for (int corrections = 0; corrections < 3; ++corrections) {
        if (const Halt halt = factorise_current()) return halt;
        if (correct()) return {};
    }
    // The flag is never cleared, so a Basis starts again from the slacks once in its life; the
    // next failure ends the run.
    if (std::exchange(began_anew_, true)) return ProgramEnding::inaccurate;
    return begin_anew();
}

// Nothing is wrong with the point where a basis is too bad to solve with it: the iterations can find another one.
Halt Basis::begin_anew()
{
    for (Integer j = 0; j < p_.a.n; ++j)
        if (p_.status[j] == Status::basic) p_.release(j);
    std::fill_n(p_.status + p_.a.n, p_.a.m, Status::basic);
    drop_basic_superbasics();
    changed = true;
    if (const Halt halt = factorise_current()) return halt;
    if (!correct()) return ProgramEnding::inaccurate;
    return {};
}

// Repeats listing and factorising until the factors are usable. Only singular bases use up tries:
// more room takes its try back, and a lower tolerance starts the count again.
Halt Basis::factorise_current()
{
    for (Integer tries = 0; tries <= most_tries; ++tries) {
        list_basics();
        factors.start();
        // A place without a variable gives an empty column; the factorisation then finds the basis
        // singular, and use_slacks fills the place.
        for (Integer k = 0; k < p_.a.m; ++k)
            if (p_.listed[k] != none)
                p_.a.each(p_.listed[k], [&](Integer i, double value) { factors.add(i, k, value); });
        const LuInfo info = factors.factorise();
        const LuStatistics& lu = factors.statistics();
        if (info == LuInfo::too_short) {
            // reserve leaves la at 0 when memory fails, which tells that case from a reached limit
            // on restarts.
            if (!grow()) return factors.factors().la == 0 ? ProgramEnding::no_memory : ProgramEnding::no_room;
            --tries;
        } else if (info == LuInfo::singular) {
            monitor_.basis_factorised(factors);
            use_slacks();
            changed = true;
        } else if (info != LuInfo::done) {
            return ProgramEnding::no_factors;
        } else {
            monitor_.basis_factorised(factors);
            fresh_elements = factors.factors().l + factors.factors().u;
            if (lu.largest_u < largest_growth * lu.largest_element) return {};
            double& most = factors.settings.factor_tolerance;
            const double before = most;
            // Smaller multipliers hold the growth down: a tolerance of 100 falls to 10, 3.16 and
            // 1.78. Below 2 there is no further step, and the factors are accepted in spite of
            // their growth. The reference changes the settings themselves, so later factorisations
            // keep the lower value.
            if (most >= 2.0) {
                most = std::sqrt(most);
                monitor_.factor_tolerance_falls(before, most);
            }
            if (most < factors.settings.update_tolerance)
                monitor_.update_tolerance_falls(std::exchange(factors.settings.update_tolerance, most), most);
            if (before < 2.0) return {};
            tries = -1;
        }
    }
    return ProgramEnding::singular;
}

// The slacks first, then the columns.
void Basis::list_basics()
{
    const Integer m = p_.a.m, n = p_.a.n;
    Integer count = 0;
    BasisContent content;
    for (Integer j = n; j < n + m; ++j) {
        if (p_.status[j] != Status::basic) continue;
        if (j == p_.objective) objective_position = count;
        p_.listed[count++] = j;
    }
    content.slacks = content.elements = count;
    for (Integer j = 0; j < n; ++j) {
        if (p_.status[j] != Status::basic) continue;
        content.elements += p_.a.count(j);
        ++content.columns;
        content.nonlinear += j < p_.nonlinear;
        p_.listed[count++] = j;
    }
    // There may be fewer basic variables than rows, but never more: the superbasic ones start at
    // place m and would be overwritten.
    std::fill(p_.listed + count, p_.listed + m, none);
    monitor_.basis_listed(content, m);
}

// The basic variable that the factors pair with a row.
Integer Basis::pivot_column(Integer row)
{
    const LuFactors& f = factors.factors();
    Integer k = 0;
    while (f.rowperm[k] != row) ++k;
    return p_.listed[f.colperm[k]];
}

// Columns that depend on others leave the basis; the slacks of the rows without a pivot take their places. The
// objective's slack stays, from where the costs are read: the column leaves that has taken its row.
void Basis::use_slacks()
{
    const LuFactors& f = factors.factors();
    Integer replaced = 0;
    for (Integer k = 0; k < p_.a.m; ++k) {
        const Integer position = f.colperm[k];
        // A dependent column is marked by a maximum that isn't positive. The test is written so
        // that NaN doesn't count as one.
        if (!(factors.colmax()[position] <= 0.0)) continue;
        const Integer row = f.rowperm[k];
        Integer j = p_.listed[position];
        if (j != none && j == p_.objective) j = pivot_column(j - p_.a.n);
        if (j != none) p_.release(j);
        p_.status[p_.a.n + row] = Status::basic;
        monitor_.column_replaced(j + 1, row + 1, ++replaced);
    }
    monitor_.columns_replaced(replaced);
    drop_basic_superbasics();
}

// Slacks that became basic may have been superbasic.
void Basis::drop_basic_superbasics()
{
    Integer* const superbasic = p_.listed + p_.a.m;
    const Integer* const end = std::remove_if(superbasic, superbasic + p_.superbasics,
                                              [&](Integer j) { return p_.status[j] == Status::basic; });
    p_.superbasics = static_cast<Integer>(end - superbasic);
}

// Pivots found with small multipliers in all columns that may be basic tell which of them make the best basis.
Halt Basis::choose_basis()
{
    const Integer m = p_.a.m, all = p_.free_variables();
    list_basics();
    // A basis with empty places is left to the repair in factorise_current.
    if (p_.listed[m - 1] == none) return {};
    LuInfo info;
    do {
        // The slacks will be in the basis, so their rows need nothing else.
        std::fill_n(order_, m, 0);
        for (Integer k = 0; k < all; ++k)
            if (p_.listed[k] >= p_.a.n) order_[p_.listed[k] - p_.a.n] = 1;
        factors.start();
        // The matrix goes in transposed, variables as rows, so that the order of the row pivots
        // ranks the variables. Each pass adds all elements again, because grow loses them.
        for (Integer k = 0; k < all; ++k)
            p_.a.each(p_.listed[k], [&](Integer i, double value) {
                if (p_.listed[k] >= p_.a.n || order_[i] == 0) factors.add(k, i, value);
            });
        info = factors.find_order(all);
    } while (info == LuInfo::too_short && grow());
    if (info == LuInfo::too_short) return factors.factors().la == 0 ? ProgramEnding::no_memory : ProgramEnding::no_room;
    if (info != LuInfo::done) return ProgramEnding::no_factors;
    monitor_.choice_factorised(factors, all);

    const Integer swaps = take_pivot_order(m, all, factors.factors().rowperm, p_.listed, p_.status, order_);
    monitor_.basis_chosen(swaps);
    changed = swaps > 0;
    return {};
}

// ---- The rows ----

// residual_ := right side - A x + s
Basis::Residual Basis::largest_residual()
{
    const ColumnMatrix& a = p_.a;
    for (Integer i = 0; i < a.m; ++i) {
        const double slack = p_.x[a.n + i], right = right_side != nullptr ? right_side[i] : 0.0;
        residual_[i] = slack + right;
        row_size_[i] = std::fabs(slack) + std::fabs(right);
    }
    for (Integer j = 0; j < a.n; ++j) {
        const double x = p_.x[j];
        if (x == 0.0) continue;
        for (Integer k = a.start[j]; k < a.start[j + 1]; ++k) {
            const double term = a.value[k] * x;
            residual_[a.row[k]] -= term;
            row_size_[a.row[k]] += std::fabs(term);
        }
    }
    Residual largest{0, 0.0, 0.0};
    for (Integer i = 0; i < a.m; ++i) {
        const double size = std::fabs(residual_[i]);
        largest.size = larger(largest.size, size);
        // NaN fails this comparison and so is recorded. The loop must then stop, because std::max
        // would pass over the NaN at the next row and a finite residual would replace it.
        if (size <= std::max(row_rounding * row_size_[i], largest.visible)) continue;
        largest.row = i;
        largest.visible = size;
        if (size != size) break;
    }
    return largest;
}

bool Basis::passes(const Residual& left, double before)
{
    // With a tolerance of 1e-4, a residual of 99 before the correction may leave 0.01, and one of
    // 0 may leave 1e-4. NaN fails.
    if (left.visible <= row_tolerance * (1.0 + before)) return true;
    double sum = 0.0;
    for (Integer k = 0; k < p_.free_variables(); ++k) sum += std::fabs(p_.x[p_.listed[k]]);
    monitor_.row_check_failed(left.visible, left.row + 1, sum / std::sqrt(1.0 * p_.free_variables()));
    return false;
}

bool Basis::correct()
{
    const double before = largest_residual().size;
    if (before <= negligible) return true;
    // Solving B d = residual and adding d to the basic variables cancels the residual, apart from
    // rounding.
    for (Integer i = 0; i < p_.a.m; ++i)
        if (residual_[i] != 0.0) by_row.add(i, residual_[i]);
    factors.solve(by_row, by_column);
    double largest = 0.0;
    by_column.each(
        [&](Integer, double change) { largest = std::fabs(change) <= largest ? largest : std::fabs(change); });
    // Rounding in a change this large would exceed the residual it should remove, so x stays as it
    // is.
    if (!(precision * largest <= before)) {  // made of rounding errors
        by_column.clear();
        return false;
    }
    by_column.each([&](Integer position, double change) { p_.x[p_.listed[position]] += change; });
    by_column.clear();
    return passes(largest_residual(), before);
}

void Basis::spread_errors(SparseVector& x)
{
    largest_residual();
    double factor = 0.0;
    // The factors run 1.618, 1.236, 1.854 and so on, between 1 and 2, so that the errors of
    // different rows don't cancel. largest_residual was called for row_size_ alone.
    for (Integer i = 0; i < p_.a.m; ++i) {
        factor = next_factor(factor);
        if (row_size_[i] > 0.0) by_row.add(i, (1.0 + factor) * row_size_[i]);
    }
    factors.solve(by_row, x);
}

bool Basis::is_accurate() { return passes(largest_residual(), 0.0); }

// ---- Changes ----

void Basis::solve_column(Integer j, SparseVector& x)
{
    // The spike stays for replace. Other solves here don't pass one, so they may come in between,
    // but another solve_column overwrites it.
    p_.a.each(j, [&](Integer i, double value) { by_row.add(i, value); });
    factors.solve(by_row, x, &spike_);
}

bool Basis::replace(Integer position)
{
    // Only the factors change here; the list and the statuses are left to the caller. Failed
    // attempts count too.
    ++updates;
    return factors.replace(position, spike_).change == LuChange::done;
}

}  // namespace xel::optim::sparse
