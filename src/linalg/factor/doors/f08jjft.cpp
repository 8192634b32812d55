// f08jjf: selected eigenvalues of a symmetric tridiagonal matrix by bisection.
#include "linalg/factor/bisection.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Finds all eigenvalues, those between vl and vu, or those numbered il to iu, by bisection. The
// letters and bounds are checked first, then the request is reduced to one of three choices. The
// results go straight into the caller's w, iblock and isplit, and the counts are copied out last.
void f08jjf(const char* range, const char* order, Integer n, double vl, double vu, Integer il, Integer iu,
            double abstol, const double d[], const double e[], Integer* m, Integer* nsplit, double w[],
            Integer iblock[], Integer isplit[], double work[], Integer iwork[], Integer* info)
{
    using Wanted = xel::WantedEigenvalues;
    const int range_letter = *range | 0x20, order_letter = *order | 0x20;
    const bool between = range_letter == 'v', by_index = range_letter == 'i';
    // Bounds count only for the range that uses them. For n = 0 by index, il must be 1 and iu must
    // be 0, since min(0, 1) <= iu <= 0.
    const Integer bad = xel::Check()
                            .require(1, range_letter == 'a' || between || by_index)
                            .require(2, order_letter == 'b' || order_letter == 'e')
                            .sizes(3, n)
                            .require(5, !between || vl < vu)
                            .require(6, !by_index || (il >= 1 && il <= std::max<Integer>(1, n)))
                            .require(7, !by_index || (iu >= std::min(n, il) && iu <= n));
    if (xel::refuses("F08JJF/DSTEBZ", bad, info)) return;

    *m = *nsplit = 0;
    if (n == 0) return;
    // Indices that cover the whole spectrum, such as 1 to 5 for n = 5, are treated as a request
    // for all.
    const auto choice = between ? Wanted::between : by_index && !(il == 1 && iu == n) ? Wanted::by_index : Wanted::all;
    xel::FoundEigenvalues found{0, 0, w, iblock, isplit};
    *info = xel::find_by_bisection({choice, vl, vu, il, iu}, n, d, e, abstol, found, work, iwork);
    // With 'b' the eigenvalues stay in the order in which the bisection left them.
    if (order_letter == 'e') found.sort();
    *m = found.count;
    *nsplit = found.blocks;
}
