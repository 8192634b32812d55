/*
 * Follows the largest eigenvalue magnitude of a growing tridiagonal matrix. start takes the first
 * diagonal element, and each update adds a row and widens Gershgorin's bounds. In bisection mode,
 * approach_end then narrows a bracket at the ends of the spectrum by counting eigenvalues, and
 * accept judges the new estimate against earlier ones and may finish the run.
 */
#include "linalg/sparse/spectral_estimate.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"

namespace xel::sparse {
namespace {

// One end of the spectrum: -1 the smallest eigenvalue, 1 the largest one.
struct SpectrumEnd {
    int side;
    Integer m;
    const double *d, *e2;

    Integer count_beyond(double x) const
    {
        const Integer below = count_eigenvalues_below(m, precision, d, e2, x);
        return side < 0 ? below : m - below;
    }
};

// How often a bracket can be halved before it is narrow.
Integer count_halvings(double width, double narrow)
{
    // A width of 1 and a narrow of 0.25 give 3 halvings. A width of zero gives minus infinity and
    // so none, and the cap keeps an infinite quotient from the cast.
    const double halvings = std::trunc(std::log2(width / narrow)) + 1.0;
    return halvings >= 1.0 ? static_cast<Integer>(std::min(halvings, 1100.0)) : 0;
}

// Moves x, a point inside of the end before the matrix grew, as near to the end as need be; returns a point beyond it.
// Eigenvalues of a magnitude up to that of known aren't looked for.
double approach_end(const SpectrumEnd& end, double& x, double bound, double far_bound, double known, double narrow)
{
    const double start = x;
    double outside = bound;
    Integer beyond = 0;
    // A new row moves the extreme eigenvalues outward or leaves them, so x should still have one
    // beyond it. If rounding hides it, x moves towards far_bound in m equal steps, and outside
    // follows behind.
    for (Integer i = 1; i <= end.m; ++i) {
        beyond = end.count_beyond(x);
        if (beyond > 0) break;
        outside = x;
        x = start + (far_bound - start) * i / end.m;
    }
    for (Integer halvings = count_halvings(std::fabs(x - bound), narrow); halvings > 0; --halvings) {
        const double middle = 0.5 * (outside + x);
        const Integer count = end.count_beyond(middle);
        if (count > 0) {
            x = middle;
            beyond = count;
        } else if (end.side * middle <= known) {
            break;
        } else {
            outside = middle;
        }
        // A narrow bracket isn't enough while several eigenvalues lie beyond x.
        if (std::fabs(x - outside) <= narrow && beyond <= 1) break;
    }
    return outside;
}

}  // namespace

// The pivots of the factorization of the matrix less x have as many negative signs as there are
// eigenvalues below x. With d = {2, 2}, e2 = {1} and x = 2.5 they are -0.5 and 1.5, so the count
// is 1: the eigenvalues are 1 and 3.
Integer count_eigenvalues_below(Integer m, double least_pivot, const double d[], const double e2[], double x)
{
    double pivot = d[0] - x;
    Integer count = pivot < 0.0;
    for (Integer i = 1; i < m; ++i) {
        // Avoids a division by zero. The zero was not counted as negative, which agrees with a
        // positive substitute.
        if (pivot == 0.0) pivot = least_pivot;
        pivot = d[i] - (e2[i - 1] / pivot + x);
        count += pivot < 0.0;
    }
    return count;
}

void SpectralEstimate::start(Mode as, Integer most_updates, double relative_error, double first, double d[])
{
    mode = as;
    its = 0;
    limit = most_updates;
    last = first;
    last_beside = 0.0;
    sigmax = farthest = std::fabs(first);
    sigerr = 0.0;
    if (mode != Mode::bisection) return;
    sigerr = 1.0;
    tolerance = relative_error;
    narrow = std::max(precision, tolerance / 16.0);
    // With these negative values the first new estimate can't count as a fall, and its error comes
    // out as at least 1: from 2 to 3 with outside 3.01 it is 5.01 / 3.
    before = before_that = -sigmax;
    low = high = least = most = d[0] = first;
}

// To be called only while is_running: bisection after limit updates would write beyond d and e2.
void SpectralEstimate::update(double diagonal, double beside, double d[], double e2[])
{
    // The last row's radius is complete only now that its second neighbour is known. The new row
    // has one neighbour so far and is looked at again next time.
    const double size = std::fabs(beside), radius = last_beside + size;
    farthest = std::max({farthest, std::fabs(last) + radius, std::fabs(diagonal) + size});
    if (mode == Mode::bound) {
        sigmax = std::max(sigmax, farthest);
    } else {
        ++its;
        const Integer m = its + 1;
        d[m - 1] = diagonal;
        e2[m - 2] = beside * beside;
        least = std::min({least, last - radius, diagonal - size});
        most = std::max({most, last + radius, diagonal + size});
        const double width = farthest * narrow;
        double outside = most;
        // An end is searched only if its bound allows a magnitude as large as the present
        // estimate.
        if (least <= -sigmax) approach_end({-1, m, d, e2}, low, least, most, sigmax, width);
        if (most >= sigmax) outside = approach_end({1, m, d, e2}, high, most, least, sigmax, width);
        accept(std::max(std::fabs(low), std::fabs(high)), std::fabs(outside));
    }
    last = diagonal;
    last_beside = size;
}

// largest: the new estimate; outside: a point beyond the largest eigenvalue.
void SpectralEstimate::accept(double largest, double outside)
{
    // A NaN in largest also gives up, and sigmax keeps its former value.
    if (!(largest >= before && largest >= before_that)) {
        mode = Mode::given_up;
        return;
    }
    before_that = before;
    before = sigmax;
    sigmax = largest;
    const double upper = std::max(largest, outside);
    sigerr = std::max(std::fabs(upper - before), std::fabs(upper - before_that)) / (sigmax == 0.0 ? 1.0 : sigmax);
    if (sigerr <= tolerance || its >= limit) mode = Mode::done;
}

}  // namespace xel::sparse
