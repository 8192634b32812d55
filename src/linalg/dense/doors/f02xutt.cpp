// f02xut, f02xut_f: where a bidiagonal matrix splits.
#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "xel/internal/f02.h"

namespace {

// Searches a bidiagonal matrix from its bottom upwards for the first negligible element, and tells
// its 1-based position and whether it lies on the diagonal. f02xut chooses the test: a positive
// tol gives the fixed threshold precision * tol, and otherwise an element is compared with its
// neighbours.
struct Split {
    Integer position;  // 0: none
    bool diagonal;
};

Split split_below(double threshold, Integer n, const double d[], const double e[])
{
    for (Integer k = n; k > 0; --k) {
        // There is no e[k - 1] at k = n, so the scan starts on the diagonal. For n = 3 the order
        // is d[2], e[1], d[1], e[0], d[0].
        if (k < n && std::fabs(e[k - 1]) < threshold) return {k, false};
        if (std::fabs(d[k - 1]) < threshold) return {k, true};
    }
    return {0, false};
}

Split split_beside_neighbours(Integer n, const double d[], const double e[])
{
    const auto vanishes = [](double x, double neighbour, double other) {
        const double size = std::fabs(x), beside = std::max(std::fabs(neighbour), std::fabs(other));
        // The second test covers elements that are tiny along with their neighbours, where
        // precision * beside would fall below xel::smallest.
        return size <= xel::precision * beside || std::max(size, beside) < xel::smallest / xel::precision;
    };
    for (Integer k = n; k > 0; --k) {
        const double before = k > 1 ? e[k - 2] : 0.0, behind = k < n ? e[k - 1] : 0.0;
        if (k < n && vanishes(behind, d[k - 1], d[k])) return {k, false};
        if (vanishes(d[k - 1], before, behind)) return {k, true};
    }
    return {0, false};
}

}  // namespace

void f02xut(double tol, Integer n, const double d[], const double e[], Boolean* negl_diag, Integer* split)
{
    const auto [position, diagonal] =
        tol > 0.0 ? split_below(xel::precision * tol, n, d, e) : split_beside_neighbours(n, d, e);
    *split = position;
    *negl_diag = diagonal;
}

void f02xut_f(double tol, Integer n, const double d[], const double e[], Boolean* negl_diag, Integer* split)
{
    f02xut(tol, n, d, e, negl_diag, split);
}
