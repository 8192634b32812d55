// Solves with sparse factors. Elements up to drop in size count as zero. The vectors start at their first element.
#pragma once

#include <cmath>

#include "optim/sparse_qp/lu_factors.hpp"

namespace xel::optim::sparse {

// v := L^-1 v
inline void solve_l(const LuFactors& f, double drop, Numbered<double> v)
{
    std::ptrdiff_t end = std::ptrdiff_t{f.la} + 1;
    for (Integer k = 1; k <= f.l_columns; ++k) {
        const std::ptrdiff_t start = end - f.colcount[k];
        const double pivot = v[f.colidx[start]];
        if (!(std::fabs(pivot) <= drop))
            for (std::ptrdiff_t e = start; e < end; ++e) v[f.rowidx[e]] += f.val[e] * pivot;
        end = start;
    }
    for (std::ptrdiff_t e = std::ptrdiff_t{f.la} - f.first_l; e > std::ptrdiff_t{f.la} - f.l; --e) {
        const double pivot = v[f.colidx[e]];
        if (!(std::fabs(pivot) <= drop)) v[f.rowidx[e]] += f.val[e] * pivot;
    }
}

// v := L^-T v
inline void solve_l_transposed(const LuFactors& f, double drop, Numbered<double> v)
{
    const std::ptrdiff_t later = std::ptrdiff_t{f.la} - f.first_l;
    for (std::ptrdiff_t e = std::ptrdiff_t{f.la} - f.l + 1; e <= later; ++e) {
        const double changed = v[f.rowidx[e]];
        if (!(std::fabs(changed) <= drop)) v[f.colidx[e]] += f.val[e] * changed;
    }
    std::ptrdiff_t start = later + 1;
    for (Integer k = f.l_columns; k >= 1; --k) {
        const std::ptrdiff_t end = start + f.colcount[k];
        double sum = 0.0;
        for (std::ptrdiff_t e = start; e < end; ++e) sum += f.val[e] * v[f.rowidx[e]];
        v[f.colidx[start]] += sum;
        start = end;
    }
}

// w := U^-1 v. Returns what is left of v outside the rank: positive where the system has no solution.
inline double solve_u(const LuFactors& f, double drop, Numbered<double> v, Numbered<double> w)
{
    Integer last = f.rank;
    while (last >= 1 && std::fabs(v[f.rowperm[last]]) <= drop) --last;
    for (Integer k = last + 1; k <= f.n; ++k) w[f.colperm[k]] = 0.0;
    for (Integer k = last; k >= 1; --k) {
        const Integer i = f.rowperm[k];
        const std::ptrdiff_t start = f.rowstart[i], end = start + f.rowcount[i];
        double rest = v[i];
        for (std::ptrdiff_t e = start + 1; e < end; ++e) rest -= f.val[e] * w[f.colidx[e]];
        w[f.colperm[k]] = std::fabs(rest) <= drop ? 0.0 : rest / f.val[start];
    }
    double residual = 0.0;
    for (Integer k = f.rank + 1; k <= f.m; ++k) residual += std::fabs(v[f.rowperm[k]]);
    return residual;
}

// v := U^-T w, which spoils w. Returns what is left of w outside the rank.
inline double solve_u_transposed(const LuFactors& f, double drop, Numbered<double> v, Numbered<double> w)
{
    for (Integer k = f.rank + 1; k <= f.m; ++k) v[f.rowperm[k]] = 0.0;
    for (Integer k = 1; k <= f.rank; ++k) {
        const Integer i = f.rowperm[k];
        const double rest = w[f.colperm[k]];
        if (std::fabs(rest) <= drop) {
            v[i] = 0.0;
            continue;
        }
        const std::ptrdiff_t start = f.rowstart[i], end = start + f.rowcount[i];
        const double value = v[i] = rest / f.val[start];
        for (std::ptrdiff_t e = start + 1; e < end; ++e) w[f.colidx[e]] -= value * f.val[e];
    }
    double residual = 0.0;
    for (Integer k = f.rank + 1; k <= f.n; ++k) residual += std::fabs(w[f.colperm[k]]);
    return residual;
}

}  // namespace xel::optim::sparse
