/*
 * Picks the starting basis by factorising, for their pivot order alone, the candidate columns in
 * the rows whose slack is fixed or nonbasic. Each pivot pairs a variable with a row. The statuses
 * are rewritten only at the end, since the choice and the counts both read them.
 */
#include "optim/sparse_qp/first_basis.hpp"

#include <algorithm>
#include <cstdint>

namespace xel::optim::sparse {

Halt choose_first_basis(Program& p, const LuSettings& settings, SimplexMonitor& monitor)
{
    const Integer n = p.a.n, m = p.a.m;
    monitor.crash_begins(CrashRows::all);
    const auto needs_column = [&](Integer i) {
        const Integer slack = n + i;
        return p.lower[slack] == p.upper[slack] || p.status[slack] != Status::basic;
    };
    const auto is_candidate = [&](Integer j) {
        return p.lower[j] < p.upper[j] &&
               (p.status[j] == Status::basic || (p.x[j] > p.lower[j] && p.x[j] < p.upper[j]));
    };
    BasisFactors factors(m, std::max(n, m));
    factors.settings = settings;
    // In 64 bits the doubling can't overflow before the check against INT32_MAX.
    for (std::int64_t length = p.a.elements() + std::int64_t{6} * m;; length *= 2) {
        if (length > INT32_MAX || !factors.reserve(static_cast<Integer>(length))) return ProgramEnding::no_memory;
        factors.start();
        for (Integer j = 0; j < n; ++j)
            if (is_candidate(j))
                p.a.each(j, [&](Integer i, double value) {
                    // Transposed: variables are the rows of this matrix, so rowperm tells
                    // variables and colperm the program's rows.
                    if (needs_column(i)) factors.add(j, i, value);
                });
        const LuInfo info = factors.find_order(std::max(n, m));
        // Singular will do: rows left without a pivot keep their slacks.
        if (info == LuInfo::done || info == LuInfo::singular) break;
        if (info != LuInfo::too_short) return ProgramEnding::no_factors;
    }

    CrashCounts counts;
    for (Integer i = 0; i < m; ++i) counts.slacks += !needs_column(i);
    const LuFactors& f = factors.factors();
    // With m = 10, 4 slacks and rank 5, one row is padded.
    counts.padding = m - counts.slacks - f.rank;
    for (Integer k = 0; k < f.rank; ++k) {
        const Integer j = f.rowperm[k];
        const bool is_free = !p.has_lower(j) && !p.has_upper(j);
        Integer elements = 0;
        p.a.each(j, [&](Integer i, double) { elements += needs_column(i); });
        // Nonbasic, bounded columns with 1, 2 or 3 elements in these rows count in places 2, 3 and
        // 4.
        ++counts.columns[is_free ? 0 : p.status[j] == Status::basic ? 1 : elements <= 2 ? elements + 1 : 4];
    }
    monitor.crash_done(counts);

    for (Integer j = 0; j < n; ++j)
        if (p.status[j] == Status::basic) p.release(j);
    // From m basic slacks on, each pivot exchanges one for a variable, which keeps the basis at m.
    for (Integer i = 0; i < m; ++i) p.status[n + i] = Status::basic;
    for (Integer k = 0; k < f.rank; ++k) {
        p.status[f.rowperm[k]] = Status::basic;
        p.release(n + f.colperm[k]);
    }
    return {};
}

}  // namespace xel::optim::sparse
