/*
 * Keeps the triangle R and the vector c of a least squares fit up to date with plane rotations
 * when a row or a column comes or goes. Adding a row turns it into R and leaves a remainder of y
 * for rss; removing one recovers those rotations and undoes them. Dropping a column shifts those
 * behind it and rotates the triangle back into shape. UnexplainedPart brackets such a change: it
 * must be built before q changes and applied afterwards.
 */
#include "stats/regression/model_changes.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/factor/triangular_systems.hpp"
#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::stats {
namespace {

// The part of a column that counts as rounding errors of the others.
constexpr double negligible = 1e-12;

}  // namespace

bool is_short_of_rank(Integer parameters, const MatrixView<const double>& q)
{
    for (Integer j = 0; j < parameters; ++j)
        if (std::fabs(q(j, j + 1)) <= negligible * norm(j + 1, column(q, 0, j + 1))) return true;
    return false;
}

// Builds an orthonormal basis of R's columns by Gram-Schmidt and strips c of its part along each
// basis vector; the squared length of the remainder is returned.
double UnexplainedPart::find(Integer parameters, const MatrixView<const double>& q) const
{
    if (work_ == nullptr) return 0.0;
    double *const rest = work_, *const basis = work_ + parameters;
    copy(parameters, column(q, 0, 0), rest);
    Integer rank = 0;
    for (Integer j = 0; j < parameters; ++j) {
        double* const next = basis + std::ptrdiff_t{rank} * parameters;
        copy(j + 1, column(q, 0, j + 1), next);
        std::fill(next + j + 1, next + parameters, 0.0);
        const double whole = norm(parameters, next);
        // The second pass removes what rounding errors have left.
        for (int time = 0; time < 2; ++time)
            for (Integer k = 0; k < rank; ++k) {
                const double* const known = basis + std::ptrdiff_t{k} * parameters;
                axpy(parameters, -dot(parameters, known, next), known, next);
            }
        const double length = norm(parameters, next);
        // A dependent column leaves rank alone, so the next one overwrites it. The negated test
        // also catches a column of zeros, which could not be scaled to length 1.
        if (!(length > negligible * whole)) continue;
        for (Integer i = 0; i < parameters; ++i) next[i] /= length;
        axpy(parameters, -dot(parameters, next, rest), next, rest);
        ++rank;
    }
    // At full rank the basis spans everything, so the result is exactly 0 instead of the rounding
    // errors in rest.
    return rank == parameters ? 0.0 : dot(parameters, rest, rest);
}

void UnexplainedPart::correct(Integer parameters, const MatrixView<const double>& q, double& rss) const
{
    if (work_ != nullptr) rss = larger(0.0, rss + (find(parameters, q) - before_));
}

// With one parameter, R = 3, c = 6 and the row x = 4, y = 13, the rotation (0.6, 0.8) gives R = 5
// and c = 14; y is left as 3, so rss grows by 9.
void add_observation(Integer parameters, const MatrixView<double>& q, double x[], double y, double& rss)
{
    const MatrixView<double> r = q.from(0, 1);
    for (Integer i = 0; i < parameters; ++i) {
        const Rotation<double> rotation = turn_onto(r(i, i), x[i]);
        rotate(parameters - i - 1, rotation, row(r, i, i + 1), x + i + 1);
        turn(rotation, q(i, 0), y);
    }
    rss += y * y;
}

// Solves R' s = alpha x. With rho, s makes a unit vector, and the rotations that turn it onto
// rho's place also turn the row out of R.
double remove_row(Integer n, double alpha, Strided<const double> x, const MatrixView<double>& r, double c[], double s[])
{
    copy_scaled(n, alpha, x, s);
    solve_columns<double>({r, UpperTriangle, Transpose, NotUnitTriangular}, n, 1, {s, 1});
    const double length = norm(n, s);
    // At a length of 1 up to rounding errors the row alone determines a direction: without it the triangle is singular.
    if (!(length < 1.0 - 256.0 * precision)) return -length;

    const double rho = std::sqrt((1.0 - length) * (1.0 + length));
    double rest = rho;
    // rest starts at rho > 0 and only gains in size, so no c[i] is 0 and remove_observation can
    // divide by it.
    for (Integer i = n - 1; i >= 0; --i) {
        const Rotation<double> rotation = turn_onto(rest, s[i]);
        c[i] = rotation.c;
        s[i] = rotation.s;
    }
    // Column j has nothing beneath row j, so its rotations start there; out gathers the removed
    // row's element.
    for (Integer j = 0; j < n; ++j) {
        double out = 0.0;
        for (Integer i = j; i >= 0; --i) turn({c[i], s[i]}, out, r(i, j));
    }
    return rho;
}

Integer remove_observation(Integer parameters, const MatrixView<double>& q, const double x[], double y, double& rss,
                           double work[])
{
    const MatrixView<double> r = q.from(0, 1);
    for (Integer i = 0; i < parameters; ++i)
        if (r(i, i) == 0.0) return XE_MAT_NOT_UPD;
    double *const c = work, *const s = work + parameters;
    if (!(remove_row(parameters, 1.0, x, r, c, s) > 0.0)) return XE_MAT_NOT_UPD;

    // Solves the equations of add_observation's rotations for the old c: from c = 14, y = 13 and
    // (0.6, 0.8) come 6 again and a remainder of 3.
    for (Integer i = 0; i < parameters; ++i) {
        q(i, 0) = (q(i, 0) - s[i] * y) / c[i];
        y = c[i] * y - s[i] * q(i, 0);
    }
    const bool possible = rss >= y * y;
    rss = possible ? rss - y * y : 0.0;
    return possible ? XE_NOERROR : XE_RSS_NOT_UPD;
}

void remove_variable(Integer parameters, const MatrixView<double>& q, Integer removed, double& rss, double work[])
{
    const MatrixView<double> r = q.from(0, 1);
    double *const own = work, *const beneath = work + parameters;
    const Integer last = parameters - 1;
    copy(removed + 1, column(r, 0, removed), own);
    std::fill(own + removed + 1, own + parameters, 0.0);
    // The columns behind it move up, which leaves an element of each beneath the diagonal.
    for (Integer j = removed; j < last; ++j) {
        // The element that would land beneath the diagonal goes to work, since that part of q is
        // not to be touched.
        copy(j + 1, column(r, 0, j + 1), column(r, 0, j));
        beneath[j] = r(j + 1, j + 1);
    }
    copy(parameters, own, column(r, 0, last));
    for (Integer i = removed; i < last; ++i) {
        const Rotation<double> rotation = turn_onto(r(i, i), beneath[i]);
        rotate(last - i, rotation, row(r, i, i + 1), row(r, i + 1, i + 1));
        turn(rotation, q(i, 0), q(i + 1, 0));
    }
    // The last element of c now belongs to the removed variable alone, so its square returns to
    // rss.
    rss += q(last, 0) * q(last, 0);
}

}  // namespace xel::stats
