// f02xuw, f02xuw_f: a superdiagonal element of a bidiagonal matrix taken to zero beside a negligible diagonal one.
#include "linalg/dense/bidiagonal_steps.hpp"
#include "xel/internal/f02.h"

void f02xuw(Integer k, Integer n, double d[], double e[], Boolean wantcs, double c[], double s[])
{
    if (k < 1 || k >= n) return;
    const xel::KeptRotations rotations = xel::wanted(wantcs, c, s);
    double fill = e[k - 1];
    e[k - 1] = 0.0;
    for (Integer j = k;; ++j) {
        const xel::Rotation<double> rotation = xel::turn_onto(d[j], fill);
        rotations.put(j - 1, {rotation.c, -rotation.s});
        if (j == n - 1) return;
        fill = -rotation.s * e[j];
        e[j] *= rotation.c;
    }
}

void f02xuw_f(Integer k, Integer n, double d[], double e[], Boolean wantcs, double c[], double s[])
{
    f02xuw(k, n, d, e, wantcs, c, s);
}
