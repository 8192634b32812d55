// f02xus, f02xus_f: the last superdiagonal element of a bidiagonal matrix taken to zero beside a negligible diagonal
// one.
#include "linalg/dense/bidiagonal_steps.hpp"
#include "xel/internal/f02.h"

void f02xus(Integer n, double d[], double e[], Boolean wantcs, double c[], double s[])
{
    if (n <= 1) return;
    const xel::KeptRotations rotations = xel::wanted(wantcs, c, s);
    double fill = e[n - 2];
    e[n - 2] = 0.0;
    for (Integer k = n - 2;; --k) {
        const xel::Rotation<double> rotation = xel::turn_onto(d[k], fill);
        rotations.put(k, rotation);
        if (k == 0) return;
        fill = -rotation.s * e[k - 1];
        e[k - 1] *= rotation.c;
    }
}

void f02xus_f(Integer n, double d[], double e[], Boolean wantcs, double c[], double s[])
{
    f02xus(n, d, e, wantcs, c, s);
}
