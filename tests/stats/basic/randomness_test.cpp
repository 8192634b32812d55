// Tests whether a sequence is random, as a whole and in pieces.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/g08.h"

using xel::test::ErrorRecord;

namespace {

using Sequence = std::vector<double>;
Integer size(const Sequence& x) { return static_cast<Integer>(x.size()); }

// Numbers strictly between 0 and 1 that are the same in every run. The modulus is prime and the
// state starts at 1, so it never becomes 0, and no value returns within the lengths used here.
// That matters for runs up, where equal neighbours are an error.
Sequence irregular(Integer n)
{
    Sequence x;
    std::uint64_t state = 1;
    for (Integer i = 0; i < n; ++i) {
        // The product stays below 2^47, so 64 bits hold it before the remainder is taken.
        state = (state * 48271) % 2147483647;
        x.push_back(static_cast<double>(state) / 2147483647);
    }
    return x;
}

// Hands a sequence over in pieces of the given length, or as a whole for 0: feed(letter, n, x).
template <class Feed>
void in_pieces(const Sequence& x, Integer length, Feed feed)
{
    // Any length other than 0 has to be smaller than the sequence. Otherwise the single piece
    // would go out as "F" and no last call would follow to finish the statistic.
    if (length == 0) return feed("S", size(x), x.data());
    for (Integer first = 0; first < size(x); first += length) {
        const Integer n = std::min(length, size(x) - first);
        // Six numbers in pieces of four go out as "F" with 4 and "l" with 2. The last letter is in
        // lower case here and in upper case in other tests, so both have to be understood.
        feed(first == 0 ? "F" : first + n == size(x) ? "l" : "I", n, x.data() + first);
    }
}

TEST(RunsUp, MomentsAreThoseOfAllPermutations)
{
    // Small enough to go through all orders, 24 and 5040 of them, so the averages are exact but
    // for rounding.
    for (const Integer n : {4, 7}) {
        constexpr Integer classes = 3;
        double sums[classes] = {}, products[classes][classes] = {}, all = 0;
        Sequence x(n);
        std::iota(x.begin(), x.end(), 0);
        do {
            double runs[classes] = {};
            for (Integer i = 0, length = 1; i < n; ++i, ++length)
                if (i == n - 1 || x[i] > x[i + 1]) {
                    // Runs of three or more share the last class. The length is set to 0 and the
                    // loop raises it to 1 for the next run. For example 0 2 1 3 has two runs of
                    // length 2.
                    ++runs[std::min(length, classes) - 1];
                    length = 0;
                }
            for (Integer i = 0; i < classes; ++i) {
                sums[i] += runs[i];
                // The sums of products give the covariance as the mean of the product less the
                // product of the means.
                for (Integer j = 0; j < classes; ++j) products[i][j] += runs[i] * runs[j];
            }
            ++all;
        } while (std::next_permutation(x.begin(), x.end()));

        // The matrix has a leading dimension of 4 for three classes, so that mixing up the two
        // would show. The workspace of 13 is 3 * (3 + 5) / 2 + 1, as in runs_up.
        double expected[classes], covariance[classes * 4], work[13];
        Integer ifail = -1;
        g08eaz_f(n, classes, expected, covariance, 4, work, 13, &ifail);
        EXPECT_EQ(ifail, 0);
        for (Integer i = 0; i < classes; ++i) {
            EXPECT_NEAR(expected[i], sums[i] / all, 1e-14);
            for (Integer j = 0; j < classes; ++j)
                EXPECT_NEAR(covariance[i + 4 * j], products[i][j] / all - sums[i] / all * sums[j] / all, 1e-14)
                    << n << ": " << i << ", " << j;
        }
    }
}

// What the workers return, shared by the tests below. The values start at -1, so a result that was
// never set can be told from a real one.
struct Statistic {
    double chi = -1, df = -1, prob = -1;
    Integer ifail = 1, found = -1;
    std::vector<Integer> counts;
};
// Feeds one sequence to g08eaf_f, piece by piece. Counts, covariances and workspace live outside
// the lambda because they have to last from one call to the next.
Statistic runs_up(const Sequence& x, Integer piece, Integer classes, Integer limit = 0)
{
    Statistic s;
    s.counts.resize(classes, -1);
    Sequence expected(classes), covariance(classes * classes), work(classes * (classes + 5) / 2 + 1);
    in_pieces(x, piece, [&](const char* letter, Integer n, const double part[]) {
        // ifail is both input and output, so it is set anew for each piece, and what remains is
        // the outcome of the last call.
        s.ifail = 1;
        g08eaf_f(letter, n, part, limit, classes, &s.found, s.counts.data(), expected.data(), covariance.data(),
                 classes, &s.chi, &s.df, &s.prob, work.data(), size(work), &s.ifail, 1);
    });
    if (s.ifail == 0 && classes == 2) {
        // With two classes the quadratic form can be written out with the inverse of a 2 by 2
        // matrix, and the chi-square tail for two degrees of freedom is exp(-chi / 2).
        const double a = s.counts[0] - expected[0], b = s.counts[1] - expected[1];
        const double* const c = covariance.data();
        EXPECT_NEAR(s.chi, (a * a * c[3] - 2 * a * b * c[1] + b * b * c[0]) / (c[0] * c[3] - c[1] * c[1]), 1e-10);
        EXPECT_NEAR(s.prob, std::exp(-s.chi / 2), 1e-13);
    }
    return s;
}

TEST(RunsUp, CountTheSameInPieces)
{
    // The runs are 1 2 3, then 2, then 1 4. The last one is cut off by the end and doesn't count,
    // which leaves one of length 1 and one longer.
    const Sequence short_one = {1, 2, 3, 2, 1, 4};
    for (const Integer piece : {0, 1, 4}) {
        const Statistic s = runs_up(short_one, piece, 2);
        EXPECT_EQ(s.ifail, 0);
        EXPECT_EQ(s.found, 2);
        EXPECT_EQ(s.counts, (std::vector<Integer>{1, 1}));
    }
    const Sequence x = irregular(1000);
    const Statistic whole = runs_up(x, 0, 5), pieces = runs_up(x, 77, 5);
    EXPECT_EQ(whole.ifail, 0);
    EXPECT_GT(whole.prob, 0.01);
    EXPECT_EQ(pieces.counts, whole.counts);
    // Equality without a tolerance is right here: the pieces lead to the same whole counts, and
    // the same calculation follows.
    EXPECT_EQ(pieces.chi, whole.chi);
    EXPECT_EQ(runs_up(x, 77, 5, 100).found, 100);
    // A thousand numbers have about 500 runs, so a limit of 900 is never reached, and that is
    // reported. The limit of 100 above ends the count early.
    EXPECT_EQ(runs_up(x, 77, 5, 900).ifail, 10);

    double chi, df, prob;
    Integer runs;
    ErrorRecord fail;
    g08eac(1000, x.data(), 5, &runs, &chi, &df, &prob, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(runs, whole.found);
    EXPECT_EQ(chi, whole.chi);
    // The degrees of freedom equal the number of classes and aren't one less.
    EXPECT_EQ(df, 5);
    EXPECT_EQ(prob, whole.prob);
    // In turn: equal neighbours, a sequence that rises throughout and so completes no run, more
    // classes than five numbers allow, and twice covariances that can't be used.
    const struct {
        Sequence x;
        Integer classes, code;
    } refused[] = {{{1, 2, 3, 3, 1}, 2, XE_G08EA_TIE},
                   {{1, 2, 3, 4, 5}, 2, XE_G08EA_RUNS_LENGTH},
                   {{5, 4, 3, 2, 1}, 5, XE_2_INT_ARG_GE},
                   {x, 200, XE_G08EA_COVAR},
                   {irregular(1000000), 900000, XE_G08EA_COVAR}};  // whose covariances no memory would hold
    for (const auto& [sequence, classes, code] : refused) {
        g08eac(size(sequence), sequence.data(), classes, &runs, &chi, &df, &prob, &fail);
        EXPECT_EQ(fail.code, code);
    }
}

Statistic pairs(const Sequence& x, Integer piece, Integer cells, Integer lag)
{
    Statistic s;
    s.counts.resize(cells * cells);
    Sequence work(2 * lag);
    double expected = 0;
    in_pieces(x, piece, [&](const char* letter, Integer n, const double part[]) {
        s.ifail = 1;
        g08ebf_f(letter, n, part, cells, lag, s.counts.data(), cells, &expected, &s.chi, &s.df, &s.prob, work.data(),
                 &s.ifail, 1);
    });
    // Here found is the number of pairs, summed from the counts and not returned by the worker.
    s.found = std::accumulate(s.counts.begin(), s.counts.end(), 0);
    return s;
}

TEST(Pairs, StandLagApartAndMeetOnce)
{
    // Ten cells tell the values 0.05, 0.15, ... apart.
    const struct {
        // Pairs are formed in blocks of 2 * lag numbers. With 7 numbers and a lag of 2 the first
        // block gives 0-2 and 1-3, the next begins at 4 and gives 4-6, and 5 has no partner.
        Integer n, lag;
        std::vector<std::pair<int, int>> pairs;
    } cases[] = {{5, 1, {{0, 1}, {2, 3}}},
                 {7, 2, {{0, 2}, {1, 3}, {4, 6}}},
                 {10, 3, {{0, 3}, {1, 4}, {2, 5}, {6, 9}}},
                 {4, 3, {{0, 3}}}};
    for (const auto& [n, lag, expected] : cases) {
        Sequence x;
        for (Integer i = 0; i < n; ++i) x.push_back(0.05 + 0.1 * i);
        std::vector<Integer> counts(100);
        for (const auto& [i, j] : expected) counts[i + 10 * j] = 1;
        // Pieces of one number are shorter than the lags of 2 and 3, so the worker has to keep
        // numbers from earlier calls until their partners arrive.
        for (const Integer piece : {0, 1, 2, 3}) EXPECT_EQ(pairs(x, piece, 10, lag).counts, counts) << n << ", " << lag;
    }
}

TEST(Pairs, FillTheSquareEvenlyOrNot)
{
    Sequence even, one(400, 1.0);  // 1 belongs to the last cell
    // The two expressions run through all 25 combinations of 0, 0.2, ... 0.8, so 200 pairs put 8
    // into each cell.
    for (Integer i = 0; i < 200; ++i) even.insert(even.end(), {i % 5 / 5.0, i / 5 % 5 / 5.0});
    double chi, df, prob;
    ErrorRecord fail;
    g08ebc(400, even.data(), 5, 1, &chi, &df, &prob, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_NEAR(chi, 0, 1e-20);
    EXPECT_EQ(df, 24);
    EXPECT_EQ(prob, 1);
    g08ebc(400, one.data(), 5, 1, &chi, &df, &prob, &fail);
    // All 200 pairs in one cell where 8 are expected: 192^2 / 8 + 24 * 8 = 4800.
    EXPECT_NEAR(chi, 200 * 24, 1e-10);
    g08ebc(400, one.data(), 10, 1, &chi, &df, &prob, &fail);
    // Now 2 pairs are expected in each cell, which is too few and is reported, yet the statistic
    // is still given.
    EXPECT_EQ(fail.code, XE_G08EB_CELL);
    EXPECT_NEAR(chi, 200 * 99, 1e-10);
    one.back() = 1.5;
    g08ebc(400, one.data(), 5, 1, &chi, &df, &prob, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARRAY_CONS);
    // The value outside the range stands in the last of four pieces, and its error is the one that
    // remains in ifail.
    EXPECT_EQ(pairs(one, 100, 5, 1).ifail, 6);
}

TEST(Triplets, CountTheSameInPieces)
{
    const Sequence x = irregular(2000);
    double chi, df, prob;
    ErrorRecord fail;
    g08ecc(2000, x.data(), 4, &chi, &df, &prob, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(df, 63);
    std::vector<Integer> direct(64);
    for (Integer i = 0; i + 2 < 2000; i += 3)
        ++direct[static_cast<int>(4 * x[i]) + 4 * static_cast<int>(4 * x[i + 1]) + 16 * static_cast<int>(4 * x[i + 2])];
    double squares = 0;
    for (const Integer count : direct) squares += 1.0 * count * count;
    // 2000 numbers make 666 triplets and leave two over. Chi-square is the sum of (count - e)^2 /
    // e with e = 666 / 64, multiplied out.
    EXPECT_NEAR(chi, squares * 64 / 666 - 666, 1e-10);
    EXPECT_NEAR(prob, 0.17472803431531, 1e-13);
    // None of the pieces 1, 5 and 700 is a multiple of 3, so triplets are split between calls.
    for (const Integer piece : {0, 1, 5, 700}) {
        Statistic s;
        std::vector<Integer> counts(5 * 5 * 4, -1);  // a row and a column more than there are cells
        double expected = 0;
        in_pieces(x, piece, [&](const char* letter, Integer n, const double part[]) {
            s.ifail = 1;
            g08ecf_f(letter, n, part, 4, counts.data(), 5, &expected, &s.chi, &s.df, &s.prob, &s.ifail, 1);
        });
        EXPECT_EQ(s.ifail, 0);
        EXPECT_DOUBLE_EQ(expected, 666.0 / 64);
        EXPECT_NEAR(s.chi, chi, 1e-10) << piece;
        EXPECT_EQ(counts[1 + 5 * (2 + 5 * 3)], direct[1 + 4 * (2 + 4 * 3)]);
        // The fifth row lies outside the four cells and must keep its -1.
        EXPECT_EQ(counts[4], -1);
    }
    g08ecc(90, x.data(), 2, &chi, &df, &prob, &fail);
    EXPECT_EQ(fail.code, XE_G08EC_CELL);
    // So many cells that hardly any is occupied, each by one triplet.
    g08ecc(90, x.data(), 1626, &chi, &df, &prob, &fail);
    EXPECT_EQ(fail.code, XE_G08EC_CELL);
    // The number of cells, 4298942376, is more than 32 bits can hold. With 30 triplets in
    // different cells chi-square is cells * 30 / 30 - 30.
    EXPECT_NEAR(chi, std::pow(1626, 3) - 30, 1e-5);
}

TEST(Gaps, LieBetweenValuesInside)
{
    const Sequence x = {0.9, 0.5, 0.4, 0.6, 0.5};  // the ends of the interval are outside
    for (const Integer piece : {0, 1, 3}) {
        Statistic s;
        s.counts.resize(3);
        Sequence expected(3);
        in_pieces(x, piece, [&](const char* letter, Integer n, const double part[]) {
            s.ifail = 1;
            g08edf_f(letter, n, part, 0, 3, 0.4, 0.6, 1, &s.found, s.counts.data(), expected.data(), &s.chi, &s.df,
                     &s.prob, &s.ifail, 1);
        });
        EXPECT_EQ(s.ifail, 9);
        EXPECT_EQ(s.found, 2);
        // One number, 0.9, stands before the first 0.5, and two, 0.4 and 0.6, before the second.
        // The third class takes gaps of two and more.
        EXPECT_EQ(s.counts, (std::vector<Integer>{0, 1, 1}));
        // The interval covers 0.2 of the length 1, so a gap of k has the chance 0.2 * 0.8^k, and
        // the last class gets what is left, 0.8^2.
        EXPECT_NEAR(expected[0], 2 * 0.2, 1e-15);
        EXPECT_NEAR(expected[1], 2 * 0.2 * 0.8, 1e-15);
        EXPECT_NEAR(expected[2], 2 * 0.8 * 0.8, 1e-15);
    }

    const Sequence random = irregular(3000);
    Sequence late(150, 2.0);
    // A single gap of 149. The interval nearly fills the length 1.0001, so a value outside has a
    // chance of about 1e-4, and its 99th power for the last class underflows to 0.
    late.back() = 0.5;
    const struct {
        Sequence x;
        Integer limit, classes;
        double lower, upper, length;
        Integer code;
    } cases[] = {{random, 0, 3, 0.2, 0.5, 1, XE_NOERROR},
                 {random, 2000, 6, 0.2, 0.5, 1, XE_G08ED_GAPS},
                 {random, 2000, 60, 0.2, 0.5, 1, XE_G08ED_FREQ_LT_ONE},
                 {random, 0, 6, 2, 3, 4, XE_G08ED_GAPS_ZERO},
                 {late, 0, 100, 0, 1, 1.0001, XE_G08ED_FREQ_ZERO},
                 {random, 0, 1, 0.2, 0.5, 1, XE_INT_2},
                 {random, 3001, 6, 0.2, 0.5, 1, XE_2_INT_ARG_GT},
                 {random, 0, 6, 0.5, 0.5, 1, XE_2_REAL_ARG_GE},
                 {random, 0, 6, 0, 1, 1, XE_3_REAL_ARG_CONS}};
    for (const auto& [sequence, limit, classes, lower, upper, length, code] : cases) {
        double chi = -1, df = -1, prob = -1;
        ErrorRecord fail;
        g08edc(size(sequence), sequence.data(), limit, classes, lower, upper, length, &chi, &df, &prob, &fail);
        EXPECT_EQ(fail.code, code);
        // With these two codes the results are still there. With the others all three keep their
        // -1.
        const bool complete = code == XE_NOERROR || code == XE_G08ED_GAPS || code == XE_G08ED_FREQ_LT_ONE;
        EXPECT_EQ(prob > 0.01, complete) << code;
        EXPECT_EQ(df, complete ? classes - 1 : -1) << code;
        if (classes == 3) {
            EXPECT_NEAR(prob, std::exp(-chi / 2), 1e-13);
        }
    }
}

TEST(Pieces, OfOtherSizesStayWithinTheirArrays)
{
    const Sequence one(60, 1.0);
    double expected[30], chi, df, prob;
    Sequence work(40);
    std::vector<Integer> large(1000), small(40);
    Integer gaps, ifail;
    // Sets ifail and returns its address, so that each call can be given a fresh one within its
    // argument list.
    const auto quietly = [&] { return &(ifail = 1); };
    g08edf_f("F", 20, one.data(), 0, 30, 0.4, 0.6, 2, &gaps, large.data(), expected, &chi, &df, &prob, quietly(), 1);
    const double inside = 0.5;
    // The open gap of 20 was begun with 30 classes. Now there are 3, and it has to go into the
    // last of them and not to an index from before.
    g08edf_f("L", 1, &inside, 0, 3, 0.4, 0.6, 2, &gaps, small.data(), expected, &chi, &df, &prob, quietly(), 1);
    EXPECT_EQ(small[2], 1);

    std::fill(small.begin(), small.end(), 0);
    g08ecf_f("F", 2, one.data(), 10, large.data(), 10, expected, &chi, &df, &prob, quietly(), 1);
    // Two numbers of a triplet are waiting from the first call, where 1 belonged to cell 9. With
    // two cells it belongs to cell 1, and the triplet to 1 + 2 + 4 = 7.
    g08ecf_f("L", 1, one.data(), 2, small.data(), 2, expected, &chi, &df, &prob, quietly(), 1);
    EXPECT_EQ(small[7], 1);

    // 5 pairs with a lag of 20, and then 30 of neighbours.
    g08ebf_f("F", 25, one.data(), 2, 20, small.data(), 2, expected, &chi, &df, &prob, work.data(), quietly(), 1);
    g08ebf_f("L", 60, one.data(), 2, 1, small.data(), 2, expected, &chi, &df, &prob, work.data(), quietly(), 1);
    // 5 + 30, all in the last cell. The 15 numbers that had no partner at the old lag take no
    // part.
    EXPECT_EQ(small[3], 35);
}

TEST(Gaps, WithoutAnOrderHaveNoProbability)
{
    Sequence x = irregular(400);
    x[300] = std::nan("");
    // In pieces of 350 the NaN comes in the first call, and has to be remembered until the last
    // one gives the results.
    for (const Integer piece : {0, 350}) {
        Integer gaps, counts[4], ifail;
        double expected[4], chi = -1, df, prob = -1;
        in_pieces(x, piece, [&](const char* letter, Integer n, const double part[]) {
            ifail = 1;
            g08edf_f(letter, n, part, 0, 4, 0.1, 0.5, 1, &gaps, counts, expected, &chi, &df, &prob, &ifail, 1);
        });
        EXPECT_TRUE(std::isnan(chi) && std::isnan(prob)) << piece;
    }
}

}  // namespace
