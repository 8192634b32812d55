// e01dau, e01dap, e01dan, e01dat, e01dav, e01dax, e01day: searches among knots, and B-splines of any order.
#include <algorithm>

#include "xel/internal/e01.h"

namespace {

// The interval between knots that x lies in, counted from 1, for t[0] <= x < t[n-1].
Integer interval_by_halving(std::ptrdiff_t n, const double t[], double x)
{
    return static_cast<Integer>(std::upper_bound(t + 1, t + n - 1, x) - t);
}

// The same interval, found from a hint: in steps of doubled length, until x lies between two knots.
Integer interval_from(Integer hint, Integer n, const double t[], double x)
{
    std::ptrdiff_t low = hint, high = hint, step = 1;
    if (x >= t[low - 1]) {
        while (high < n && x >= t[high - 1]) {
            low = high;
            high = std::min<std::ptrdiff_t>(high + step, n);
            step *= 2;
        }
    } else {
        while (low > 1 && x < t[low - 1]) {
            high = low;
            low = std::max<std::ptrdiff_t>(low - step, 1);
            step *= 2;
        }
    }
    const Integer place = high > low ? interval_by_halving(high - low + 1, t + low - 1, x) : 1;
    return static_cast<Integer>(low + place - 1);
}

// Turns the values of the B-splines of order j - 1 into those of order j.
void raise_order(Integer j, const double u[], double x, double b[])
{
    if (j == 1) {
        b[0] = 1.0;
        return;
    }
    double above = 0.0;  // the share of the B-spline of the lower order on the right
    for (Integer r = j; r >= 1; --r) {
        const double share = r > 1 ? b[r - 2] / (u[j + r - 2] - u[r - 1]) : 0.0;
        b[r - 1] = (x - u[r - 1]) * share + (u[j + r - 1] - x) * above;
        above = share;
    }
}

}  // namespace

void e01dau(Integer n, const double t[], double x, Integer* l) { *l = interval_by_halving(n, t, x); }
void e01dap(Integer n, const double t[], double x, Integer* l) { *l = interval_from(*l, n, t, x); }
void e01dan(Integer n, const double t[], double x, Integer* l)
{
    if (n == 0 || !(x >= t[0])) *l = 0;
    else if (x >= t[n - 1]) *l = n;
    else *l = interval_from(std::clamp<Integer>(*l, 1, n - 1), n, t, x);
}

void e01dat(Integer j, const double u[], double x, double b[]) { raise_order(j, u, x, b); }
void e01dav(Integer k, const double u[], double x, double b[])
{
    for (Integer j = 1; j <= k; ++j) raise_order(j, u + k - j, x, b);
}

void e01dax(double a, double b, Integer n, const double x[], const double w[], Integer incw, Integer* first,
            Integer* count, Integer* ndist, Integer* ifail)
{
    *ifail = *count = *ndist = 0;
    *first = n + 1;
    Integer different = 0;
    double previous = 0.0;
    for (Integer i = 0; i < n; ++i) {
        if (w[std::ptrdiff_t{i} * incw] == 0.0) continue;
        if (!(a <= x[i] && x[i] <= b)) {
            *ifail = 1;
            return;
        }
        if (*count == 0) *first = i + 1;
        else if (x[i] < previous) *ifail = 2;
        different += *count == 0 || x[i] > previous;
        ++*count;
        previous = x[i];
    }
    if (*ifail == 0) *ndist = different;
}

void e01day(Integer k, Integer nint, Integer m, const double x[], const double w[], Integer incw, Integer first,
            Integer ndist, double knots[])
{
    // The different abscissae are counted from 1; a knot lies between the last two that were met.
    const double step = (ndist - 1.0) / (nint + k - 1.0);
    Integer i = first - 1, met = 1;
    double last = x[i], previous = last;
    for (Integer j = 1; j <= nint; ++j) {
        const double place = 1.0 + step * (k / 2 + j - 1.0);
        const Integer whole = static_cast<Integer>(place);
        while (met <= whole && ++i < m) {
            if (w[std::ptrdiff_t{i} * incw] == 0.0 || x[i] == last) continue;
            previous = last;
            last = x[i];
            ++met;
        }
        const double share = place - whole;
        knots[j - 1] = (1.0 - share) * previous + share * last;
    }
}
