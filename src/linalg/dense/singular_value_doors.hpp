// What the real and the complex functions for singular value decompositions have in common.
#pragma once

#include "linalg/dense/rotation_doors.hpp"
#include "linalg/dense/singular_values.hpp"

namespace xel {

// iter is written for each outcome, so a caller sees the count even when the decomposition failed.
inline void tell(const Report& report, const BidiagonalOutcome& outcome, Integer* iter, Integer* failinfo)
{
    *iter = outcome.iterations;
    // failinfo keeps the caller's value when nothing is left over.
    if (outcome.left > 0) *failinfo = outcome.left;
    outcome.tell(report);
}

template <class T>
void triangular_svd(const Report& report, Integer n, T a[], Integer tda, Integer ncolb, T b[], Integer tdb,
                    Boolean wantq, T q[], Integer tdq, double sv[], Boolean wantp, Integer* iter, double e[],
                    Integer* failinfo)
{
    // Order 0 ends here, before the other arguments are checked, and iter and failinfo stay as
    // they were.
    if (n == 0) return report.success();
    if (!accepts_right_hand_sides(report, n, tda, ncolb, tdb, "ncolb", "tdb") ||
        !accepts_left_factor(report, wantq, tdq, n))
        return;
    tell(report, triangular_svd<T>(n, a, tda, {ncolb, {b, tdb}}, {wantq != 0, q, tdq}, sv, wantp != 0, e), iter,
         failinfo);
}

// p is the array for P^H, and tdp_name what the caller knows its trailing dimension by.
template <class T>
void general_svd(const Report& report, Integer m, Integer n, T a[], Integer tda, Integer ncolb, T b[], Integer tdb,
                 Boolean wantq, T q[], Integer tdq, double sv[], Boolean wantp, const char* tdp_name, T p[],
                 Integer tdp, Integer* iter, double e[], Integer* failinfo)
{
    if (m == 0 || n == 0) return report.success();
    if (!report.at_least("m", m, 0) || !accepts_right_hand_sides(report, n, tda, ncolb, tdb, "ncolb", "tdb")) return;
    // Only for m < n does Q go to q, with m columns: m = 3 and n = 5 need tdq >= 3. For m >= n it
    // replaces a, and tdq doesn't matter.
    if (wantq && m < n && tdq < m) return report.error<XE_TDQ_LT_M>("tdq", tdq, "m", m, "tdq", "m");
    // P^H goes to p only if Q has taken a; in the other cases P^H itself replaces a, and tdp isn't
    // looked at.
    if (wantq && wantp && m >= n && tdp < n) return report.error<XE_TDP_LT_N>(tdp_name, tdp, "n", n, tdp_name, "n");
    tell(report, general_svd<T>(m, n, a, tda, {ncolb, {b, tdb}}, {wantq != 0, q, tdq}, sv, {wantp != 0, p, tdp}, e),
         iter, failinfo);
}

}  // namespace xel
