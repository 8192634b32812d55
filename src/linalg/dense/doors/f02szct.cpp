// f02szc, f02szz: the singular value decomposition of a real bidiagonal matrix, and a sequence of rotations.
#include <algorithm>

#include "linalg/dense/least_squares.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
#include "xel/internal/f02.h"

// Copies the bidiagonal matrix to sv and work, so d and e survive unless the caller passes the
// same arrays. The decomposition then runs in those copies and turns the wanted matrices along.
void f02szc(Integer n, const double d[], const double e[], double sv[], Boolean wantb, double b[], Boolean wanty,
            double y[], Integer tdy, Integer ly, Boolean wantz, double z[], Integer tdz, Integer ncz, double work[],
            XelError* fail)
{
    const xel::Report report("f02szc", fail);
    if (!report.at_least("n", n, 1)) return;
    if (wanty && (!report.at_least("ly", ly, 1) || !report.spans("tdy", tdy, "n", n))) return;
    if (wantz && (!report.at_least("ncz", ncz, 1) || !report.spans("tdz", tdz, "ncz", ncz))) return;

    if (sv != d) std::copy_n(d, n, sv);
    // The superdiagonal is in e[1] to e[n - 1] and keeps these places in work, which leaves
    // work[0] free for the count.
    if (work != e) std::copy_n(e + 1, n - 1, work + 1);
    xel::TurnedMatrices<double> turned;
    if (wantb) turned.columns_of_b = 1, turned.b = {b, 1};
    if (wanty) turned.rows_of_y = ly, turned.y = {y, tdy};
    if (wantz) turned.columns_of_z = ncz, turned.z = {z, tdz};

    const xel::BidiagonalOutcome outcome = xel::bidiagonal_svd(n, sv, work + 1, turned);
    work[0] = outcome.iterations - 1;
    xel::has_converged(report.errnum(outcome.left), outcome, n);
}

// Rotation k turns x[k - 1] and x[k]; going upwards, each passes its result to the next. c[0] and
// s[0] are not read.
void f02szz(Integer n, const double c[], const double s[], double x[])
{
    for (Integer k = 1; k < n; ++k) xel::turn({c[k], s[k]}, x[k - 1], x[k]);
}
