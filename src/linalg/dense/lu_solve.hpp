// Solutions from the factors that a factorisation with determinant leaves.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "linalg/factor/determinant.hpp"
#include "linalg/factor/lu.hpp"

namespace xel {

inline bool accepts_system(const Report& report, Integer n, Integer nrhs, Integer tda, Integer tdb)
{
    return report.at_least("n", n, 1) && report.spans("tda", tda, "n", n) && report.at_least("nrhs", nrhs, 1) &&
           report.spans("tdb", tdb, "nrhs", nrhs);
}

// Whether a pivot is no more than the rounding errors of the terms that it is the difference of. Then A is singular as
// far as one can tell, even if the factorisation has taken that pivot, and a solution would consist of such errors. How
// rows and columns are scaled doesn't matter.
template <class T>
bool has_lost_pivot(Integer n, const MatrixView<const T>& factors)
{
    constexpr Integer abreast = 8;  // columns whose elements are neighbours
    for (Integer first = 0; first < n; first += abreast) {
        const Integer count = std::min(abreast, n - first);
        double terms[abreast] = {};
        for (Integer j = 0; j < first + count; ++j)
            for (Integer k = std::max(0, j + 1 - first); k < count; ++k)
                terms[k] += precision * largest_part(factors(first + k, j)) * largest_part(factors(j, first + k));
        for (Integer k = 0; k < count; ++k)
            if (largest_part(factors(first + k, first + k)) < 8.0 * std::sqrt(first + k + 1.0) * terms[k]) return true;
    }
    return false;
}

template <class T>
void solve_with_factors(const Report& report, Integer n, Integer nrhs, const T a[], Integer tda, const Integer pivot[],
                        T b[], Integer tdb)
{
    if (!accepts_system(report, n, nrhs, tda, tdb)) return;
    solve_lu<T>(NoTranspose, n, nrhs, {a, tda}, pivot, {b, tdb});
    report.success();
}

}  // namespace xel
