// The polynomial solvers without their checks, and their pieces, as functions of their own.
#include "roots/polynomial_value.hpp"
#include "roots/polynomial_zeros.hpp"
#include "roots/quadratic.hpp"
#include "xel/internal/c02.h"

using namespace xel::roots;

namespace {

template <class V>
struct ValueResults {
    V *p, *dp, *d2p;
    double* err;
    Boolean* ovf;
};

// For a negative n nothing is written, not even ovf. For n = 0 the polynomial is the constant
// a[0], b is left alone, and the derivatives and the error keep the zeros that value starts with.
template <class V, class T>
void evaluate_into(const ValueResults<V>& to, V z, Integer n, const T a[], T b[])
{
    if (n < 0) return;
    PolynomialValue<V> value{};
    if (n > 0) value = evaluate(z, n, a, b);
    else if constexpr (std::is_same_v<V, T>) value.p = a[0];
    else value.p = {a[0], 0.0};

    *to.p = value.p;
    *to.ovf = !value.in_range();
    // Out of range, only p and ovf are set; dp, d2p and err keep what they held.
    if (*to.ovf) return;
    *to.dp = value.slope;
    *to.d2p = value.half_curvature;
    *to.err = value.error;
}

// infinity is the value handed on for a zero that has no finite place, as the larger one when a is
// 0.
template <class T>
void solve_quadratic(T a, T b, T c, Complex* zsm, Complex* zlg, Boolean* flag, Complex infinity)
{
    const auto [smaller, larger] = quadratic_zeros(a, b, c, infinity);
    *zsm = smaller;
    *zlg = larger;
    // The flag is only ever raised, so the caller must clear it before the call.
    if (xel::is_zero(a)) *flag = TRUE;
}

}  // namespace

void c02afz(const Complex a[], Integer n, const Boolean* scale, Complex z[], Integer* ierr)
{
    *ierr = find_zeros(n, a, *scale, z);
}

// zero takes real and imaginary parts in turn, so it needs room for 2n doubles.
void c02agz(const double a[], Integer n, const Boolean* scale, double zero[], Integer* ierr)
{
    *ierr = find_zeros(n, a, *scale, reinterpret_cast<Complex*>(zero));
}

// The fields must agree with each other: big_power is base to the power emax_m1, and almost_base
// times big_power is the largest double. c02agy and c02agr take a model but do not read it.
Integer c02agx(double x, Xel_Poly_Model* m)
{
    *m = {.tiny = xel::smallest,
          .huge = xel::largest_double,
          .eps = xel::precision,
          .almost_base = 0x1.fffffffffffffp0,
          .big_power = 0x1p1023,
          .base = 2,
          .emin = -1021,
          .emax = 1024,
          .emin_m1 = -1022,
          .emax_m1 = 1023};
    return exponent_of(x);
}

double c02agy(double x, Integer k, const Xel_Poly_Model*) { return xel::times_power_of_two(x, k); }

// Gives x the exponent e: if x has exponent 3 and e is 5, it is multiplied by 2^2 = 4.
double c02agr(double x, Integer e, const Xel_Poly_Model*) { return xel::times_power_of_two(x, e - exponent_of(x)); }

Boolean c02ags(double x) { return xel::is_zero(x); }

void c02agv(double x, Integer n, const double a[], double* p, double* dp, double* d2p, double* err, double b[],
            Boolean* ovf, const Xel_Poly_Limits*)
{
    evaluate_into<double>({p, dp, d2p, err, ovf}, x, n, a, b);
}

// The coefficients and b stay real although the point x + iy and the values are complex.
void c02agw(double x, double y, Integer n, const double a[], Complex* p, Complex* dp, Complex* d2p, double* err,
            double b[], Boolean* ovf, const Xel_Poly_Limits*)
{
    evaluate_into<Complex>({p, dp, d2p, err, ovf}, {x, y}, n, a, b);
}

void c02afy(Complex z, Integer n, const Complex a[], Complex* p, Complex* dp, Complex* d2p, double* err, Complex b[],
            Boolean* ovf, Xel_Poly_Limits)
{
    evaluate_into<Complex>({p, dp, d2p, err, ovf}, z, n, a, b);
}

void c02agt(double a, double b, double c, Complex* zsm, Complex* zlg, Boolean* flag, const Xel_Poly_Limits*,
            Xel_Poly_Model*)
{
    solve_quadratic(a, b, c, zsm, zlg, flag, {xel::out_of_range, 0.0});
}

// Differs from c02afx only in the value for infinity, which has both parts out of range here and
// an imaginary part of 0 there.
void c02agu(Complex a, Complex b, Complex c, Complex* zsm, Complex* zlg, Boolean* flag, const Xel_Poly_Limits*,
            Xel_Poly_Model*)
{
    solve_quadratic(a, b, c, zsm, zlg, flag, {xel::out_of_range, xel::out_of_range});
}

void c02afx(Complex a, Complex b, Complex c, Complex* zsm, Complex* zlg, Boolean* flag, const Xel_Poly_Limits*,
            Xel_Poly_Model*)
{
    solve_quadratic(a, b, c, zsm, zlg, flag, {xel::out_of_range, 0.0});
}

// The quotient is stored even when fail is set, so fail must be looked at first.
void c02afw(const Complex* x, const Complex* y, Complex* q, Boolean* fail)
{
    const auto [quotient, failed] = xel::safe_quotient(*x, *y);
    *q = quotient;
    *fail = failed;
}
