/*
 * Turns each level of a factor into one row of regression variables, which all observations at
 * that level share. Observations are counted by level first, because the polynomials and the
 * Helmert weights both depend on the counts. Polynomial columns are orthogonalised one after the
 * other under those counts; the other codings are filled in element by element.
 */
#include "stats/regression/dummy_variables.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/number_sort.hpp"

namespace xel::stats {

Integer find_orthonormal_polynomials(Integer levels, const double v[], const double count[],
                                     const MatrixView<double>& p)
{
    double n = 0.0, mean = 0.0, widest = 0.0;
    for (Integer t = 0; t < levels; ++t) n += count[t];
    for (Integer t = 0; t < levels; ++t) mean += v[t] * (count[t] / n);
    for (Integer t = 0; t < levels; ++t) widest = std::max(widest, std::fabs(v[t] - mean));

    const auto remove = [&](Integer k, auto earlier) {
        double product = 0.0, squares = 0.0;
        for (Integer t = 0; t < levels; ++t) {
            product += count[t] * p(t, k) * earlier(t);
            squares += count[t] * earlier(t) * earlier(t);
        }
        for (Integer t = 0; t < levels; ++t) p(t, k) -= product / squares * earlier(t);
    };
    const auto norm = [&](Integer k) {
        double squares = 0.0;
        for (Integer t = 0; t < levels; ++t) squares += count[t] * p(t, k) * p(t, k);
        return std::sqrt(squares);
    };
    for (Integer k = 0; k < levels - 1; ++k) {
        // The next power, by a multiplication with the variable. In exact arithmetic the two polynomials before would
        // be all there is to remove; without the others, orthogonality is gone from about 40 levels on.
        for (Integer t = 0; t < levels; ++t) p(t, k) = (v[t] - mean) / widest * (k == 0 ? 1.0 : p(t, k - 1));
        const double before = norm(k);
        // Cancellation in the first pass can leave remnants of the earlier columns that are large
        // beside a small result; the second pass takes these out.
        for (int pass = 0; pass < 2; ++pass) {
            remove(k, [](Integer) { return 1.0; });
            for (Integer j = k - 1; j >= 0; --j) remove(k, [&](Integer t) { return p(t, j); });
        }
        const double after = norm(k);
        // The negated test also catches a NaN, such as 0 / 0 when widest is 0. Column k holds
        // degree k + 1, so a failure at k = 2 returns 3.
        if (!(after > 8.0 * precision * before)) return k + 1;
        for (Integer t = 0; t < levels; ++t) p(t, k) /= after;
    }
    return 0;
}

DummyOutcome find_level_rows(Xel_DummyType type, Integer n, Integer levels, const Integer factor[], const double v[],
                             double counts[], const MatrixView<double>& row, Integer& bad)
{
    if (type == Xel_Poly) {
        // counts is scratch space for a sorted copy here, so v keeps the order of the levels.
        std::copy_n(v, levels, counts);
        sort_doubles(counts, counts + levels);
        const auto not_rising = [](double a, double b) { return !(a < b); };
        if (std::adjacent_find(counts, counts + levels, not_rising) != counts + levels)
            return DummyOutcome::values_repeated;
    }
    std::fill_n(counts, levels, 0.0);
    // bad is itself the loop counter, so with no_level it holds the index, from 0, of the first
    // observation outside 1 to levels.
    for (bad = 0; bad < n; ++bad) {
        if (factor[bad] < 1 || factor[bad] > levels) return DummyOutcome::no_level;
        counts[factor[bad] - 1] += 1.0;
    }
    if (std::find(counts, counts + levels, 0.0) != counts + levels) return DummyOutcome::level_absent;

    if (type == Xel_Poly) {
        bad = find_orthonormal_polynomials(levels, v, counts, row);
        return bad == 0 ? DummyOutcome::complete : DummyOutcome::polynomial_vanishes;
    }
    HelmertWeights weights;
    const Integer columns = type == Xel_AllLevels ? levels : levels - 1;
    for (Integer t = 0; t < levels; ++t) {
        // The levels must come in order, since next() accumulates. Counts of 2, 3 and 5 give the
        // weights 0, 2/3 and 1; the first Helmert column is then -1, 2/3, 0, and sums to -2 + 2 +
        // 0 = 0 over the observations.
        const double weight = weights.next(counts[t]);
        for (Integer c = 0; c < columns; ++c) row(t, c) = dummy_variable(type, t, c, weight);
    }
    return DummyOutcome::complete;
}

}  // namespace xel::stats
