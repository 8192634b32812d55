// The hybrid method and its pieces as functions of their own: the same cores, on the caller's arrays.
#include <cmath>

#include "linalg/factor/dogleg.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/factor/rank_one_update.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"
#include "roots/hybrid_method.hpp"
#include "xel/internal/c05.h"

using namespace xel::roots;

// The four solvers below share this assignment of roles. fjac serves as q, with ldfjac as its
// stride, and wa1 to wa4 become four separate work vectors.
static HybridArrays name_arrays(double x[], double fvec[], double fjac[], Integer ldfjac, double r[], double diag[],
                                double qtf[], double wa1[], double wa2[], double wa3[], double wa4[])
{
    return {.x = x,
            .f = fvec,
            .q = fjac,
            .stride = ldfjac,
            .r = r,
            .scale = diag,
            .qtf = qtf,
            .step = wa1,
            .point = wa2,
            .image = wa3,
            .residual = wa4};
}

// Nothing is checked here, and any mode other than 2 counts as false. The number of Jacobians in
// counts is dropped, as this form has no argument for it.
void c05ncs(Xel_Equations fcn, Integer n, double x[], double fvec[], double xtol, Integer maxfev, Integer ml,
            Integer mu, double epsfcn, double diag[], Integer mode, double factor, Integer nprint, Integer* info,
            Integer* nfev, double fjac[], Integer ldfjac, double r[], double qtf[], double wa1[], double wa2[],
            double wa3[], double wa4[])
{
    HybridCounts counts;
    *info = solve_system(fcn, n, {xtol, maxfev, {ml, mu, epsfcn}, mode == 2, factor, nprint},
                         name_arrays(x, fvec, fjac, ldfjac, r, diag, qtf, wa1, wa2, wa3, wa4), counts);
    *nfev = counts.evaluations;
}

void c05tcs(Xel_EquationsWithComm fcn, Integer n, double x[], double fvec[], double xtol, Integer maxfev, Integer ml,
            Integer mu, double epsfcn, double diag[], Integer mode, double factor, Integer nprint, Integer* info,
            Integer* nfev, double fjac[], Integer ldfjac, double r[], double qtf[], double wa1[], double wa2[],
            double wa3[], double wa4[], Xel_Comm* comm)
{
    HybridCounts counts;
    *info = solve_system({fcn, comm}, n, {xtol, maxfev, {ml, mu, epsfcn}, mode == 2, factor, nprint},
                         name_arrays(x, fvec, fjac, ldfjac, r, diag, qtf, wa1, wa2, wa3, wa4), counts);
    *nfev = counts.evaluations;
}

// The empty braces stand where the forms without derivatives pass ml, mu and epsfcn, which mean
// nothing when the caller supplies the Jacobian.
void c05pcz(Xel_EquationsJacobian fcn, Integer n, double x[], double fvec[], double fjac[], Integer ldfjac, double xtol,
            Integer maxfev, double diag[], Integer mode, double factor, Integer nprint, Integer* info, Integer* nfev,
            Integer* njev, double r[], double qtf[], double wa1[], double wa2[], double wa3[], double wa4[])
{
    HybridCounts counts;
    *info = solve_system(fcn, n, {xtol, maxfev, {}, mode == 2, factor, nprint},
                         name_arrays(x, fvec, fjac, ldfjac, r, diag, qtf, wa1, wa2, wa3, wa4), counts);
    *nfev = counts.evaluations;
    *njev = counts.jacobians;
}

void c05ucz(Xel_EquationsJacobianWithComm fcn, Integer n, double x[], double fvec[], double fjac[], Integer ldfjac,
            double xtol, Integer maxfev, double diag[], Integer mode, double factor, Integer nprint, Integer* info,
            Integer* nfev, Integer* njev, double r[], double qtf[], double wa1[], double wa2[], double wa3[],
            double wa4[], Xel_Comm* comm)
{
    HybridCounts counts;
    *info = solve_system({fcn, comm}, n, {xtol, maxfev, {}, mode == 2, factor, nprint},
                         name_arrays(x, fvec, fjac, ldfjac, r, diag, qtf, wa1, wa2, wa3, wa4), counts);
    *nfev = counts.evaluations;
    *njev = counts.jacobians;
}

// fcn receives iflag as it comes in, so it must already hold the request, 1 for values; a negative
// value stored there by fcn makes the evaluation count as failed. wa1 takes the displaced function
// values, and the number of evaluations is dropped.
void c05ncv(Xel_Equations fcn, Integer n, double x[], const double fvec[], double fjac[], Integer ldfjac,
            Integer* iflag, Integer ml, Integer mu, double epsfcn, double wa1[], double wa2[])
{
    CallersSystem(fcn).find_jacobian({ml, mu, epsfcn}, n, x, fvec, fjac, ldfjac, iflag, wa1, wa2);
}

void c05tcv(Xel_EquationsWithComm fcn, Integer n, double x[], const double fvec[], double fjac[], Integer ldfjac,
            Integer* iflag, Integer ml, Integer mu, double epsfcn, double wa1[], double wa2[], Xel_Comm* comm)
{
    CallersSystem(fcn, comm).find_jacobian({ml, mu, epsfcn}, n, x, fvec, fjac, ldfjac, iflag, wa1, wa2);
}

// c05ncx and c05ncw keep reflections as I - v v' / v_0, where v is the vector of a reflector
// (linalg/factor/reflectors.hpp) multiplied by its tau. None of them is I: a column that needs no reflection changes
// its sign.

void c05ncx(Integer n, double a[], Integer lda, double rdiag[], double acnorm[])
{
    const xel::MatrixView<double> q{a, lda};
    // The norms are those of the columns as given, so they must be taken before the factorisation
    // overwrites a.
    for (Integer j = 0; j < n; ++j) acnorm[j] = xel::norm(n, xel::column(q, 0, j));
    xel::factorise_qr<double>(n, n, q, rdiag);
    for (Integer j = 0; j < n; ++j) {
        const double tau = rdiag[j], diagonal = q(j, j);
        // A tau of 0 stands for I, which has no form v v' / v_0. With a diagonal of 5, v_0 = 2 is
        // stored instead: the reflection has 1 - 2 * 2 / 2 = -1 there, and rdiag becomes -5.
        const bool untouched = tau == 0.0 && diagonal != 0.0;
        // The new reflection changes the sign of all of row j of the triangle, so the elements
        // right of the diagonal must follow.
        if (untouched) xel::negate(n - j - 1, &q(j, j) + 1);
        else xel::scale(n - j - 1, tau, xel::column(q, j + 1, j));
        // The reflector's first element is 1, so multiplied by tau it is tau, and v v' / v_0 comes
        // to tau times the old product. Where tau and the diagonal are both 0, v_0 is 0, which
        // c05ncw tells apart.
        q(j, j) = untouched ? 2.0 : tau;
        rdiag[j] = untouched ? -diagonal : diagonal;
    }
}

void c05ncw(Integer n, double q[], Integer ldq, double wa[])
{
    const xel::MatrixView<double> vectors{q, ldq};
    for (Integer j = 0; j < n; ++j) {
        wa[j] = vectors(j, j);
        // v_0 is the tau itself, and dividing by it restores the vector with a leading 1. A v_0 of
        // 0 must not be divided by; it stays in wa as a tau of 0, for no reflection.
        if (wa[j] != 0.0) xel::scale(n - j - 1, 1.0 / wa[j], xel::column(vectors, j + 1, j));
    }
    xel::form_orthogonal_factor<double>(n, n, n, vectors, wa);
}

void c05ncu(Integer n, double r[], const double diag[], const double qtb[], double delta, double x[], double wa1[],
            double wa2[])
{
    xel::dogleg({n, r}, diag, qtb, delta, x, wa1, wa2);
}

// u is only read, while s, v and w are open to change.
void c05ncz(Integer m, Integer n, double s[], const double u[], double v[], double w[], Boolean* sing)
{
    *sing = xel::update_triangle(m, n, s, u, v, w);
}

void c05ncy(Integer m, Integer n, double a[], Integer lda, const double v[], const double w[])
{
    xel::apply_rotations(m, n, a, lda, v, w);
}

// A NaN fails both comparisons below, joins the ordinary sum and so reaches the result.
double c05nct(Integer n, const double x[])
{
    // Squares that may leave the range are summed with a scale of their own.
    xel::ScaledSum small, large;
    double ordinary = 0.0;
    // Dividing by n bounds the sum, not just each square: for n = 4 the limit is 3.26e18, and four
    // squares below it add up to less than 4.3e37.
    const double largest_ordinary = 1.304e19 / n;
    for (Integer i = 0; i < n; ++i) {
        const double a = std::fabs(x[i]);
        if (a <= 1e-19) small.add(a);
        else if (a >= largest_ordinary) large.add(a);
        else ordinary += a * a;
    }
    // The scale is divided out twice because its square could overflow. The small elements are
    // left out, being far too small to change a sum that holds a large one.
    if (large.scale != 0.0) return large.scale * std::sqrt(large.sumsq + (ordinary / large.scale) / large.scale);
    // Only small elements, or none but zeros, were met; the root is taken before the scale is
    // multiplied in, as the square of the scale could underflow.
    if (ordinary == 0.0) return small.scale * std::sqrt(small.sumsq);
    // Should the small part underflow here, nothing is lost, since ordinary is above 1e-38.
    return std::sqrt(ordinary + small.scale * (small.scale * small.sumsq));
}
