// What the functions on the bidiagonal form by rotations have in common.
#pragma once

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/bidiagonal_by_rotations.hpp"

namespace xel {

// The names can be replaced so that a refusal names the argument as the caller's own interface
// does.
inline bool accepts_right_hand_sides(const Report& report, Integer n, Integer tda, Integer ncoly, Integer tdy,
                                     const char* ncoly_name = "ncoly", const char* tdy_name = "tdy")
{
    return report.at_least("n", n, 0) && report.spans("tda", tda, "n", n) && report.at_least(ncoly_name, ncoly, 0) &&
           report.spans(tdy_name, tdy, ncoly_name, ncoly);
}

// tdq matters only when the factor is wanted; otherwise any value passes.
inline bool accepts_left_factor(const Report& report, bool wanted, Integer tdq, Integer n)
{
    if (!wanted || tdq >= n) return true;
    return report.refuse<XE_TDQ_LT_N>("tdq", tdq, "n", n, "tdq", "n");
}

inline bool accepts_reduction(const Report& report, Integer n, Integer tda, Integer ncoly, Integer tdy, bool want_q,
                              Integer tdq)
{
    return accepts_right_hand_sides(report, n, tda, ncoly, tdy) && accepts_left_factor(report, want_q, tdq, n);
}

// d and e serve twice: until the left factor is formed they hold the sines and the cosines of the
// rotations, and only then do they receive the diagonal and the superdiagonal.
inline void reduce_real_triangle(Integer n, const MatrixView<double>& a, double d[], double e[], Integer ncoly,
                                 const MatrixView<double>& y, bool want_q, const MatrixView<double>& q)
{
    reduce_by_rotations<double>(n, a, {e, d}, ncoly, y, want_q, q);
    // This has to come before the loop that fills d and e, which destroys the rotations.
    if (want_q) {
        for (Integer j = 0; j < n; ++j) q(j, j) = 1.0;
        form_left_factor<double>(n, q, {e, d});
    }
    for (Integer j = 0; j < n; ++j) {
        d[j] = a(j, j);
        // The last row has no element above the diagonal, so e[n - 1] isn't set here.
        if (j + 1 < n) e[j] = a(j, j + 1);
    }
}

// Multiplies y by P^H, or puts P^H in the place of a when y has no columns.
template <class T>
void use_right_factor(Integer n, const MatrixView<T>& a, const RotationArrays<T>& rotations, Integer ncoly,
                      const MatrixView<T>& y)
{
    if (ncoly > 0) multiply_by_right_factor(n, a, rotations, ncoly, y);
    else form_right_factor(n, a, rotations);
}
// Checks the arguments and provides the rotation arrays for the function above. The cosines are
// real even when T is complex.
template <class T>
void use_right_factor(const Report& report, Integer n, T a[], Integer tda, Integer ncoly, T y[], Integer tdy)
{
    if (!accepts_right_hand_sides(report, n, tda, ncoly, tdy)) return;
    // An empty matrix succeeds before any memory is asked for.
    if (n == 0) return report.success();
    const Workspace<double> cosines(n);
    const Workspace<T> sines(n);
    // Tested before the work begins, so a and y are unchanged when memory is lacking.
    if (!cosines || !sines) return report.out_of_memory();
    use_right_factor<T>(n, {a, tda}, {cosines, sines}, ncoly, {y, tdy});
    report.success();
}

}  // namespace xel
