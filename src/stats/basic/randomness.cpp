/*
 * Counts ascending runs and gaps in a sequence, and works out what to expect of them and how far
 * counts depart from it. The counters keep their unfinished run or gap between calls, so a
 * sequence may arrive in pieces.
 */
#include "stats/basic/randomness.hpp"

#include <cmath>

#include "linalg/factor/cholesky.hpp"

namespace xel::stats {

// A run is counted only when a smaller value ends it: 1 3 5 2 4 counts one run of 3 and leaves 2 4
// open. Runs longer than classes go into the last class. A limit of 0 or less means none.
bool RunCounter::count(Integer n, const double x[], Integer limit, Integer classes, Integer& runs, Integer counts[])
{
    for (Integer i = 0; i < n && !(limit > 0 && runs >= limit); ++i) {
        const double previous = last;
        last = x[i];
        if (!started) {
            started = true;
            length = 1;
        } else if (last > previous) {
            ++length;
        } else if (last < previous) {
            ++counts[std::min<std::ptrdiff_t>(length, classes) - 1];
            ++runs;
            total += length;
            length = 1;
        } else {
            // Equal neighbours, or a NaN, belong to neither a rise nor a fall and end the count.
            return false;
        }
    }
    return true;
}

// Levene and Wolfowitz, Ann. Math. Statist. 15, 1944: first for runs of at least p and at least q, whose differences
// give those of exactly so many.
void expect_runs(double total, Integer classes, double expected[], const MatrixView<double>& covariance, double work[])
{
    double *const at_least = work, *const factorial = work + classes;  // classes and 2 classes + 1 elements
    factorial[0] = 1.0;
    for (Integer i = 1; i <= 2 * classes; ++i) factorial[i] = i * factorial[i - 1];
    const double n = total;
    for (Integer i = 0; i < classes; ++i) {
        const double p = i + 1.0;
        // For p = 1 this is (n + 1) / 2, the expected number of all runs.
        at_least[i] = ((n + 1.0) * p - p * p + 1.0) / factorial[i + 2];
    }
    for (Integer i = 0; i < classes; ++i)
        for (Integer j = 0; j <= i; ++j) {
            const double p = i + 1.0, q = j + 1.0, s = p + q, pq = p * q;
            const double both = factorial[i + 2] * factorial[j + 2], sum = factorial[i + j + 2];
            // If p + q exceeds n, two separate runs of these lengths can't both fit, so only a run
            // that counts for both adds to the mean product.
            covariance(i, j) =
                s > n ? at_least[i] - at_least[i] * at_least[j]
                      : at_least[i] + (n + 1.0) * ((s * (1.0 - pq) + pq) / both - 2.0 * s / (sum * (s + 1.0))) +
                            2.0 * (s - 1.0) / sum + ((s * s - s - 2.0) * pq - s * s - pq * pq + 1.0) / both;
        }
    const auto beyond = [&](Integer i, Integer j) {  // symmetric, and 0 beyond the last class
        return std::max(i, j) == classes ? 0.0 : covariance(std::max(i, j), std::min(i, j));
    };
    for (Integer i = 0; i < classes; ++i) {
        expected[i] = at_least[i] - (i + 1 < classes ? at_least[i + 1] : 0.0);
        // Differences are taken in place. Rows and columns must ascend, because each element reads
        // only itself and ones that are still to be replaced.
        for (Integer j = 0; j <= i; ++j)
            covariance(i, j) = beyond(i, j) - beyond(i, j + 1) - beyond(i + 1, j) + beyond(i + 1, j + 1);
    }
    for (Integer i = 0; i < classes; ++i)
        for (Integer j = 0; j < i; ++j) covariance(j, i) = covariance(i, j);
}

// Returns x' A^-1 x, or -1 on failure, which no sum of squares can equal. Scaling x and a together
// leaves the value as it is: a = 4 and x = 6 give 3^2 = 9. Both a and x are overwritten.
double quadratic_form_of_inverse(Integer n, const MatrixView<double>& a, double x[])
{
    // The matrix gets ones on its diagonal, so that what the factorisation leaves of them shows how much is rounding
    // error.
    for (Integer i = 0; i < n; ++i) {
        const double scale = std::sqrt(a(i, i));
        if (!(scale > 0.0)) return -1.0;
        x[i] /= scale;
        for (Integer j = 0; j <= i; ++j) a(i, j) /= scale;
        // Starting at k = i divides the diagonal a second time, which makes it 1.
        for (Integer k = i; k < n; ++k) a(k, i) /= scale;
    }
    if (factorise_cholesky(n, a) != 0) return -1.0;
    double sum = 0.0;
    for (Integer i = 0; i < n; ++i) {
        // The squared pivot is what the earlier rows leave of that 1; near n * precision it is
        // only rounding error.
        if (!(a(i, i) * a(i, i) > n * precision)) return -1.0;
        for (Integer j = 0; j < i; ++j) x[i] -= a(i, j) * x[j];
        x[i] /= a(i, i);
        sum += x[i] * x[i];
    }
    return sum;
}

// The interval is open, and a gap is the number of values outside it before the next one inside.
// With limits 0 and 0.5, the values 0.7 0.9 0.2 0.3 give gaps of 2 and 0.
void GapCounter::count(Integer n, const double x[], double lower, double upper, Integer limit, Integer classes,
                       Integer& gaps, Integer counts[])
{
    for (Integer i = 0; i < n && !(limit > 0 && gaps >= limit); ++i) {
        unordered |= x[i] != x[i];
        if (x[i] > lower && x[i] < upper) {
            ++counts[std::min(length, classes - 1)];
            ++gaps;
            length = 0;
        } else if (length < classes - 1) {
            ++length;
        }
    }
}

void expect_gaps(Integer gaps, double probability, Integer classes, double expected[])
{
    for (Integer k = 0; k < classes; ++k) expected[k] = gaps * std::pow(1.0 - probability, k);
    // The last class keeps the whole remaining tail, so the sum stays gaps: 8 gaps, probability
    // 0.5 and 3 classes give 4, 2, 2.
    for (Integer k = 0; k < classes - 1; ++k) expected[k] *= probability;
}

// Pearson's chi-square sum for equal expectations, which must not be 0. Lines start step elements
// apart, and only the first size of each are read.
double unevenness(std::ptrdiff_t lines, Integer size, const Integer counts[], std::ptrdiff_t step, double expected)
{
    double sum = 0.0;
    for (std::ptrdiff_t line = 0; line < lines; ++line)
        for (Integer i = 0; i < size; ++i) {
            const double excess = counts[line * step + i] - expected;
            sum += excess * excess / expected;
        }
    return sum;
}

}  // namespace xel::stats
