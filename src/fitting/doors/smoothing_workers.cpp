// e02bev, e02bew, e02bex, e02bey, e02dfw, e02dfv, e02zaz: steps of the smoothing fits, and searches among their knots.
#include <algorithm>

#include "fitting/bicubic_spline.hpp"
#include "fitting/smoothing_knots.hpp"
#include "fitting/smoothing_parameter.hpp"
#include "xel/internal/e02.h"

namespace {

// Writes the jumps for each interior knot one after another, with b moving on by the length of
// each set. For n = 10 and degree 3, q takes the values 4 and 5.
template <int degree>
void store_jumps(const double t[], Integer n, double b[])
{
    for (Integer q = degree + 1; q < n - degree - 1; ++q) {
        const auto jumps = xel::fitting::derivative_jumps<degree>(t, n, q);
        b = std::copy(jumps.begin(), jumps.end(), b);
    }
}

}  // namespace

void e02bev(const double t[], Integer k, double x, Integer l, double h[])
{
    // Starts from the single B-spline of degree 0 and raises the degree in place, up to k. The
    // interval l is counted from 1, with t[l-1] < t[l], so no difference of knots below is zero;
    // t[l-k] to t[l+k-1] are read.
    h[0] = 1.0;
    for (Integer j = 1; j <= k; ++j) {
        double below = 0.0;  // what the last B-spline of the lower degree adds to this one
        for (Integer i = 0; i < j; ++i) {
            // Each old value is split between two new ones. For knots 0 and 1 and x = 0.25, the
            // first step gives h = {0.75, 0.25}, with sum 1.
            const double right = t[l + i], left = t[l + i - j];
            const double share = h[i] / (right - left);
            h[i] = below + share * (right - x);
            below = share * (x - left);
        }
        h[j] = below;
    }
}

void e02bew(const double t[], Integer n, Integer k2, double b[])
{
    // The degree is a template argument further down, so it is chosen here from k2 = degree + 2;
    // any other k2 leaves b untouched.
    switch (k2 - 2) {
        case 1:
            return store_jumps<1>(t, n, b);
        case 2:
            return store_jumps<2>(t, n, b);
        case 3:
            return store_jumps<3>(t, n, b);
        case 4:
            return store_jumps<4>(t, n, b);
        case 5:
            return store_jumps<5>(t, n, b);
        default:
            return;
    }
}

double e02bex(double* p1, double* f1, double p2, double f2, double* p3, double* f3)
{
    // The zero is computed from all three points before the middle one replaces an end: p3 if f2
    // is negative, otherwise p1.
    const double zero = xel::fitting::rational_zero({*p1, *f1}, {p2, f2}, {*p3, *f3});
    (f2 < 0.0 ? *p3 : *p1) = p2;
    (f2 < 0.0 ? *f3 : *f1) = f2;
    return zero;
}

void e02bey(const double x[], double t[], Integer* n, double ivl_ssq[], Integer ivl_npts[], Integer* n_ivl)
{
    // Follows from n = n_ivl + 2 * degree + 1: 8 knots with one interval give degree 3.
    const int degree = (*n - *n_ivl - 1) / 2;
    if (!xel::fitting::insert_knot(x, degree, t, *n, ivl_ssq, ivl_npts, *n_ivl)) return;
    ++*n;
    ++*n_ivl;
}

void e02dfw(Integer n, double a, double b, const double t[], Integer nmax, Integer* ifail)
{
    *ifail = n < 8 || !(a < b) || nmax < n;
    // With 8 knots there are no interior ones, and the result is 0 without a look at t.
    if (*ifail != 0 || n == 8) return;
    if (!(t[3] < t[4])) *ifail = -1;
    else if (!(t[n - 4] > t[n - 5])) *ifail = -2;
    else {
        // Equal neighbours pass. For {0, 0, 0, 0, 2, 1, 3, 3, 3, 3} the first fall is at index 5,
        // which becomes ifail.
        const double* const fall = std::is_sorted_until(t, t + n);
        *ifail = fall == t + n ? 0 : static_cast<Integer>(fall - t);
    }
}

// At x = tmax the search passes the end knots, so l steps back to the last interval: from 8 to 4
// for four knots at 0, four at 1 and x = tmax = 1.
void e02dfv(Integer n, const double t[], double tmax, double x, Integer* l)
{
    *l = static_cast<Integer>(std::upper_bound(t, t + n, x) - t);
    while (x == tmax && *l > 0 && t[*l - 1] == tmax) --*l;
}

Integer e02zaz(Integer n, const double t[], double x)
{
    return static_cast<Integer>(xel::fitting::piece_at(t, n, x) + 1);
}
