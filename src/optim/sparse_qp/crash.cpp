/*
 * Chooses m basic variables for the m rows of a program at its point x. crash needs the row kinds
 * from find_row_kinds, brings the slacks up to date and leaves the choice to a Crash object. The
 * steps of that object share the marks of the rows, the statuses in the program and basics_, which
 * ends the search when it reaches m. mark_rows has to come before the others, as they start from
 * its marks.
 */
#include "optim/sparse_qp/crash.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {

void find_row_kinds(const Program& p, RowKind kind[])
{
    // The margin lets bounds a little short of infinity count as infinite: with an infinity of
    // 1e20, a row from -9.5e19 to 9.5e19 is free.
    const double big = 0.9 * p.infinity;
    for (Integer i = 0; i < p.a.m; ++i) {
        const double lower = p.lower[p.a.n + i], upper = p.upper[p.a.n + i];
        kind[i] = lower == upper                ? RowKind::equality
                : lower <= -big && upper >= big ? RowKind::free
                                                : RowKind::inequality;
    }
}

void compute_slacks(const Program& p)
{
    double* const slack = p.x + p.a.n;
    std::fill_n(slack, p.a.m, 0.0);
    for (Integer j = 0; j < p.a.n; ++j)
        if (std::fabs(p.x[j]) > negligible)
            for (Integer k = p.a.start[j]; k < p.a.start[j + 1]; ++k) slack[p.a.row[k]] += p.a.value[k] * p.x[j];
}

namespace {

// What is farther from its bound than bounds are usually exceeded isn't on it: a start at the solution would be lost.
constexpr double on_bound = 1e-6;
// Elements of the scaled matrix are about 1. With a smaller pivot the basis would be nearly singular.
constexpr double smallest_pivot = 0.001;
constexpr double nearly_free = 10000.0;  // bounds so far away, where amounts are about 1, will hardly be met

// untouched and touched also serve as indexes into size and row in try_column, where element 0
// stays unused; covered would be past their end and is handled apart.
enum Mark : Integer { untouched = 1, touched = 2, covered = 3 };  // touched: a basic column has an element there
enum Pass { free_columns, preferred, unit, pairs, others };

class Crash {
public:
    Crash(CrashRows rows, Program& program, const RowKind kind[], Integer nonlinear_rows, double tolerance,
          Integer mark[])
        : rows_(rows), p_(program), kind_(kind), tolerance_(tolerance), mark_(mark), n_(program.a.n), m_(program.a.m)
    {
        // With 10 rows, 3 of them nonlinear, a nonlinear crash treats rows 0 to 2, one on all rows
        // 0 to 9, and the linear ones 3 to 9.
        const bool nonlinear = rows == CrashRows::nonlinear, all = rows == CrashRows::all;
        first_ = nonlinear || all ? 0 : nonlinear_rows;
        end_ = nonlinear ? nonlinear_rows : m_;
    }
    CrashCounts run();

private:
    // From linear_inequalities on, in the order of CrashRows, a crash adds to the basis it finds
    // instead of starting anew.
    bool keeps_basis() const { return rows_ >= CrashRows::linear_inequalities; }
    bool has_basic_slack(Integer i) const { return p_.status[n_ + i] == Status::basic; }
    void cover(Integer i, Integer basic)
    {
        // A row must not be covered twice, or basics_ would reach m while another row still lacks
        // a basic variable.
        mark_[i] = covered;
        p_.status[basic] = Status::basic;
        ++basics_;
    }
    void mark_rows();
    bool to_near_bound(Integer slack) const;
    bool try_column(Integer j, Pass pass);

    const CrashRows rows_;
    Program& p_;
    const RowKind* const kind_;
    const double tolerance_;
    Integer* const mark_;
    const Integer n_, m_;
    Integer first_, end_, basics_ = 0;  // the rows treated; rows with a basic variable
};

// Rows outside the treated ones are covered, by their slacks or by what is basic already.
void Crash::mark_rows()
{
    for (Integer i = 0; i < m_; ++i) {
        const bool treated = i >= first_ && i < end_, equality = kind_[i] == RowKind::equality;
        const bool wanted = rows_ == CrashRows::linear_equalities   ? equality
                          : rows_ == CrashRows::linear_inequalities ? !equality
                                                                    : true;
        if (treated && wanted) {
            mark_[i] = untouched;
            p_.status[n_ + i] = Status::at_lower;
        } else if (keeps_basis()) {
            mark_[i] = covered;
            ++basics_;
        } else {
            cover(i, n_ + i);
        }
    }
    for (Integer j = 0; j < n_; ++j) {
        if (p_.status[j] != Status::basic) continue;
        if (!keeps_basis()) {
            p_.status[j] = Status::between;  // preferred
            continue;
        }
        // This needs the marks of all rows, so it can't be merged into the loop above.
        for (Integer k = p_.a.start[j]; k < p_.a.start[j + 1]; ++k) {
            const Integer i = p_.a.row[k];
            const bool counts = rows_ == CrashRows::nonlinear || kind_[i] == RowKind::inequality;
            if (p_.a.value[k] != 0.0 && counts && mark_[i] == untouched) mark_[i] = touched;
        }
    }
}

// Puts a slack on its nearer bound if it is there but for rounding.
bool Crash::to_near_bound(Integer slack) const
{
    const double below = std::fabs(p_.x[slack] - p_.lower[slack]), above = std::fabs(p_.x[slack] - p_.upper[slack]);
    // With bounds 0 and 10, a slack of 3e-7 becomes 0 and at_lower, while one of 2e-6 stays as it
    // is.
    if (!(std::min(below, above) <= on_bound)) return false;
    p_.x[slack] = below <= above ? p_.lower[slack] : p_.upper[slack];
    p_.status[slack] = below <= above ? Status::at_lower : Status::at_upper;
    return true;
}

// The column becomes basic if it has its largest element in a row that nothing else touches, or completes one.
bool Crash::try_column(Integer j, Pass pass)
{
    const ColumnMatrix& a = p_.a;
    double largest = 0.0;
    for (Integer k = a.start[j]; k < a.start[j + 1]; ++k)
        if (kind_[a.row[k]] != RowKind::free) largest = std::max(largest, std::fabs(a.value[k]));
    if (!(largest > smallest_pivot)) return false;

    // Smaller elements are ignored here and in the marking below, so the basis is triangular only
    // up to them: with a largest element of 4 and a tolerance of 0.1, those up to 0.4 don't count.
    const double significant = largest * tolerance_;
    Integer elements = 0, blocked = 0, row[3] = {none, none, none};
    double size[3] = {};
    for (Integer k = a.start[j]; k < a.start[j + 1]; ++k) {
        const Integer i = a.row[k], mark = mark_[i];
        // A row with a basic slack is no obstacle, since the slack's column has no other element
        // to disturb the triangular order.
        if (!(std::fabs(a.value[k]) > significant) || has_basic_slack(i)) continue;
        ++elements;
        if (mark == covered) {
            ++blocked;
        } else if (std::fabs(a.value[k]) > size[mark]) {
            size[mark] = std::fabs(a.value[k]);
            row[mark] = i;
        }
    }
    if ((pass == unit && elements != 1) || (pass == pairs && elements != 2)) return false;
    // Without elements in covered rows the column can go before the earlier ones in the triangular
    // order, so a touched row may be its pivot: of 2 in an untouched row and 3 in a touched one,
    // the 3 is taken. One more element in a covered row rules that out. The 2 is taken then, in a
    // row that no earlier column reaches, and the column goes last.
    const Integer pivot = blocked == 0 && row[touched] != none ? row[touched] : row[untouched];
    if (pivot == none) return false;
    cover(pivot, j);
    for (Integer k = a.start[j]; k < a.start[j + 1]; ++k) {
        const Integer i = a.row[k];
        if (std::fabs(a.value[k]) > significant && mark_[i] == untouched && !has_basic_slack(i)) mark_[i] = touched;
    }
    return true;
}

CrashCounts Crash::run()
{
    CrashCounts counts;
    if (keeps_basis() && first_ == end_) return counts;
    mark_rows();
    // to_near_bound changes x and status, so it is asked on later crashes only; a slack that it
    // accepts leaves its row to the columns.
    for (Integer i = first_; i < end_; ++i)
        if (kind_[i] != RowKind::equality && mark_[i] != covered && !(keeps_basis() && to_near_bound(n_ + i))) {
            cover(i, n_ + i);
            ++counts.slacks;
        }
    for (const Pass pass : {free_columns, preferred, unit, pairs, others})
        for (Integer j = 0; j < n_ && basics_ < m_; ++j) {
            if (p_.status[j] >= Status::superbasic || p_.lower[j] == p_.upper[j]) continue;
            if (pass == free_columns && !(p_.lower[j] <= -nearly_free && p_.upper[j] >= nearly_free)) continue;
            if (pass == preferred && p_.status[j] != Status::between) continue;
            counts.columns[pass] += try_column(j, pass);
        }
    for (Integer i = 0; i < m_ && basics_ < m_; ++i) {
        if (mark_[i] == covered) continue;
        cover(i, n_ + i);
        ++counts.padding;
    }
    for (Integer i = first_; i < end_; ++i)
        if (kind_[i] != RowKind::equality && !has_basic_slack(i)) to_near_bound(n_ + i);
    return counts;
}

}  // namespace

void crash(CrashRows rows, Program& program, const RowKind kind[], Integer nonlinear_rows, double tolerance,
           Integer mark[], SimplexMonitor& monitor)
{
    monitor.crash_begins(rows);
    // to_near_bound compares these values with the bounds. A nonlinear crash takes the slacks as
    // they are in x.
    if (rows != CrashRows::nonlinear) compute_slacks(program);
    if (rows == CrashRows::slacks_only) {
        std::fill_n(program.status, program.a.n, Status::at_lower);
        std::fill_n(program.status + program.a.n, program.a.m, Status::basic);
        return;
    }
    monitor.crash_done(Crash(rows, program, kind, nonlinear_rows, tolerance, mark).run());
}

}  // namespace xel::optim::sparse
