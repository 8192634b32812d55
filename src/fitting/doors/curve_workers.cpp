// e01bey, e01bez, e01bfz, e01bgz, e01bhx, e01bhy, e01bhz: pieces of the monotone curves.
#include "fitting/hermite_cubic.hpp"
#include "xel/internal/e01.h"

// Compares the signs of two numbers, and hands the work on piecewise cubic curves to HermiteCurve,
// which each caller builds afresh from its own arrays.
double e01bey(double a, double b)
{
    if (a == 0.0 || b == 0.0) return 0.0;
    // Signs are compared rather than the product taken, which could underflow: 1e-200 and 1e-200
    // give 1, though their product is 0.
    return (a < 0.0) == (b < 0.0) ? 1.0 : -1.0;
}

void e01bez(Integer n, const double x[], const double f[], double d[])
{
    xel::fitting::choose_monotone_slopes(n, x, f, d);
}

Integer e01bfz(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[],
               double pf[])
{
    return static_cast<Integer>(xel::fitting::HermiteCurve{n, x, f, d}.evaluate(m, px, pf, nullptr));
}
Integer e01bgz(Integer n, const double x[], const double f[], const double d[], Integer m, const double px[],
               double pf[], double pd[])
{
    return static_cast<Integer>(xel::fitting::HermiteCurve{n, x, f, d}.evaluate(m, px, pf, pd));
}

double e01bhx(double x1, double x2, double f1, double f2, double d1, double d2, double a, double b)
{
    // A single piece is treated as a curve with two points, so that it shares the integral of the
    // longer curves.
    const double x[] = {x1, x2}, f[] = {f1, f2}, d[] = {d1, d2};
    return xel::fitting::HermiteCurve{2, x, f, d}.integral(a, b);
}
double e01bhy(Integer n, const double x[], const double f[], const double d[], Integer ia, Integer ib)
{
    // ia and ib count from 1: ia = 1 stands for x[0], and both must lie in 1 .. n.
    return xel::fitting::HermiteCurve{n, x, f, d}.integral(x[ia - 1], x[ib - 1]);
}
double e01bhz(Integer n, const double x[], const double f[], const double d[], double a, double b, Integer* outside)
{
    const xel::fitting::HermiteCurve curve = {n, x, f, d};
    *outside = !curve.covers(a) || !curve.covers(b);
    // The integral is computed even where a limit lies outside; the flag merely reports it.
    return curve.integral(a, b);
}
