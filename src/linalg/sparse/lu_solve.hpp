// Solves with sparse factors. Elements up to drop in size count as zero. First: the number of the first row, column and
// place in the arrays of the factors, which is 1 in those of some callers. Inlined, they keep the addresses of the
// arrays in registers.
#pragma once

#include <cmath>

#include "linalg/sparse/lu_factors.hpp"

namespace xel::sparse {

template <Integer First>
constexpr std::ptrdiff_t at(Integer number)
{
    return std::ptrdiff_t{number} - First;
}

// v := L^-1 v
template <Integer First = 0>
inline void solve_l(const LuFactors& f, double drop, double v[])
{
    std::ptrdiff_t end = f.la;
    for (Integer k = 0; k < f.l_columns; ++k) {
        const std::ptrdiff_t start = end - f.colcount[k];
        const double pivot = v[at<First>(f.colidx[start])];
        if (!(std::fabs(pivot) <= drop))
            for (std::ptrdiff_t e = start; e < end; ++e) v[at<First>(f.rowidx[e])] += f.val[e] * pivot;
        end = start;
    }
    const std::ptrdiff_t first = std::ptrdiff_t{f.la} - f.l;
    for (std::ptrdiff_t e = std::ptrdiff_t{f.la} - f.first_l - 1; e >= first; --e) {
        const double pivot = v[at<First>(f.colidx[e])];
        if (!(std::fabs(pivot) <= drop)) v[at<First>(f.rowidx[e])] += f.val[e] * pivot;
    }
}

// v := L^-T v
template <Integer First = 0>
inline void solve_l_transposed(const LuFactors& f, double drop, double v[])
{
    std::ptrdiff_t start = std::ptrdiff_t{f.la} - f.first_l;
    for (std::ptrdiff_t e = std::ptrdiff_t{f.la} - f.l; e < start; ++e) {
        const double changed = v[at<First>(f.rowidx[e])];
        if (!(std::fabs(changed) <= drop)) v[at<First>(f.colidx[e])] += f.val[e] * changed;
    }
    for (Integer k = f.l_columns - 1; k >= 0; --k) {
        const std::ptrdiff_t end = start + f.colcount[k];
        double sum = 0.0;
        for (std::ptrdiff_t e = start; e < end; ++e) sum += f.val[e] * v[at<First>(f.rowidx[e])];
        v[at<First>(f.colidx[start])] += sum;
        start = end;
    }
}

// w := U^-1 v. Returns what is left of v outside the rank: positive where the system has no solution.
template <Integer First = 0>
inline double solve_u(const LuFactors& f, double drop, const double v[], double w[])
{
    Integer count = f.rank;
    while (count > 0 && std::fabs(v[at<First>(f.rowperm[count - 1])]) <= drop) --count;
    for (Integer k = count; k < f.n; ++k) w[at<First>(f.colperm[k])] = 0.0;
    for (Integer k = count - 1; k >= 0; --k) {
        const std::ptrdiff_t i = at<First>(f.rowperm[k]);
        const std::ptrdiff_t start = at<First>(f.rowstart[i]), end = start + f.rowcount[i];
        double rest = v[i];
        for (std::ptrdiff_t e = start + 1; e < end; ++e) rest -= f.val[e] * w[at<First>(f.colidx[e])];
        w[at<First>(f.colperm[k])] = std::fabs(rest) <= drop ? 0.0 : rest / f.val[start];
    }
    double residual = 0.0;
    for (Integer k = f.rank; k < f.m; ++k) residual += std::fabs(v[at<First>(f.rowperm[k])]);
    return residual;
}

// v := U^-T w, which spoils w. Returns what is left of w outside the rank.
template <Integer First = 0>
inline double solve_u_transposed(const LuFactors& f, double drop, double v[], double w[])
{
    for (Integer k = f.rank; k < f.m; ++k) v[at<First>(f.rowperm[k])] = 0.0;
    for (Integer k = 0; k < f.rank; ++k) {
        const std::ptrdiff_t i = at<First>(f.rowperm[k]);
        const double rest = w[at<First>(f.colperm[k])];
        if (std::fabs(rest) <= drop) {
            v[i] = 0.0;
            continue;
        }
        const std::ptrdiff_t start = at<First>(f.rowstart[i]), end = start + f.rowcount[i];
        const double value = v[i] = rest / f.val[start];
        for (std::ptrdiff_t e = start + 1; e < end; ++e) w[at<First>(f.colidx[e])] -= value * f.val[e];
    }
    double residual = 0.0;
    for (Integer k = f.rank; k < f.n; ++k) residual += std::fabs(w[at<First>(f.colperm[k])]);
    return residual;
}

}  // namespace xel::sparse
