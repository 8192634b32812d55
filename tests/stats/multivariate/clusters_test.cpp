// Distances, trees of clusters with their drawings and cuts, and clusters around means.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <random>
#include <string>
#include <vector>

#include "stats/multivariate/iris.hpp"
#include "support/error_record.hpp"
#include "xel/g03.h"

using xel::test::ErrorRecord;

namespace {

using Doubles = std::vector<double>;
using Integers = std::vector<Integer>;

// Distances are packed by rows of the lower triangle: that of objects i and k, with k < i and both
// from 0, is at i * (i - 1) / 2 + k.
struct Distances {
    Doubles d, s;
    Integer code;
};
// Distances passed in d are added to; without them the sum starts anew. The matrix x holds one
// object per row, and isx tells which variables count.
Distances distances(Integer kind, Integer scale, Integer m, const Doubles& x, const Integers& isx, Doubles s = {},
                    Doubles d = {})
{
    // Whether d is empty must be asked here, before the next line moves it away.
    const Integer n = static_cast<Integer>(x.size()) / m, update = d.empty() ? Xel_NoMatUp : Xel_MatUp;
    Distances r{std::move(d), std::move(s), 0};
    r.s.resize(m);
    r.d.resize(n * (n - 1) / 2);
    ErrorRecord fail;
    g03eac(update, kind, scale, n, m, x.data(), m, isx.data(), r.s.data(), r.d.data(), &fail);
    r.code = fail.code;
    return r;
}

TEST(Distances, AddUpOverVariablesInPackedOrder)
{
    // The objects are 1, 4, 8 and 0 in the first variable, while the second is 5 throughout and
    // adds nothing. So the squares are 3 * 3 = 9, 7 * 7 = 49, 4 * 4 = 16 and so on.
    const Doubles x = {1, 5, 4, 5, 8, 5, 0, 5};
    EXPECT_EQ(distances(Xel_DistSquared, Xel_NoVarScale, 2, x, {1, 1}).d, (Doubles{9, 49, 16, 1, 16, 64}));
    // Differences are divided by the scale: 3 / 2 = 1.5, 7 / 2 = 3.5. The scale of -1 belongs to a
    // variable that is left out and must not be refused.
    EXPECT_EQ(distances(Xel_DistAbs, Xel_VarScaleUser, 2, x, {1, 0}, {2, -1}).d, (Doubles{1.5, 3.5, 2, 0.5, 2, 4}));
    EXPECT_EQ(distances(Xel_DistEuclid, Xel_VarScaleRange, 2, x, {1, 0}).s[0], 8);
    // The mean is 3.25 and the squared deviations add up to 38.75, divided by n - 1 = 3.
    EXPECT_DOUBLE_EQ(distances(Xel_DistEuclid, Xel_VarScaleStd, 2, x, {1, 0}).s[0], std::sqrt(38.75 / 3));
    // The constant second variable has range and deviation 0, by which nothing can be divided.
    for (const Integer scale : {Xel_VarScaleRange, Xel_VarScaleStd})
        EXPECT_EQ(distances(Xel_DistAbs, scale, 2, x, {1, 1}).code, XE_IDEN_ELEM_COND);
    EXPECT_EQ(distances(Xel_DistAbs, Xel_VarScaleUser, 2, x, {1, 1}, {1, 0}).code, XE_REALARR);
    EXPECT_EQ(distances(Xel_DistAbs, Xel_NoVarScale, 2, x, {0, -1}).code, XE_INTARR);
    EXPECT_EQ(distances(Xel_DistAbs, Xel_VarScaleStd, 1, {1, std::nan(""), 3}, {1}).code, XE_2D_REAL_ARRAY_CONS);
    EXPECT_EQ(distances(Xel_DistAbs, Xel_NoVarScale, 2, x, {1, 1}, {}, {0, 0, -1, 0, 0, 0}).code, XE_REALARR);

    // More objects than pass through the cache at once.
    constexpr Integer n = 700;
    std::mt19937 random(1);
    Doubles many(3 * n);
    // Whole numbers below 1000 keep the sums of three squares below 3 million and thus exact, so
    // the order of summation doesn't matter and the comparison below can be for equality.
    for (double& value : many) value = static_cast<double>(random() % 1000);
    // Variables 0 and 2 come first, and the second call adds variable 1 to their distances. The
    // sum must be that of a single pass over the three.
    Distances parts = distances(Xel_DistSquared, Xel_NoVarScale, 3, many, {1, 0, 1});
    parts = distances(Xel_DistSquared, Xel_NoVarScale, 3, many, {0, 1, 0}, {}, parts.d);
    for (Integer i = 1, at = 0; i < n; ++i)
        for (Integer k = 0; k < i; ++k, ++at) {
            double sum = 0;
            for (Integer j = 0; j < 3; ++j) sum += std::pow(many[3 * i + j] - many[3 * k + j], 2);
            ASSERT_EQ(parts.d[at], sum) << i << ' ' << k;
        }
}

// There are n - 1 merges, each with its two clusters and its distance, while order and height have
// one entry for each object, as the drawing and the cut need them.
struct Tree {
    explicit Tree(Integer n) : low(n - 1), high(n - 1), order(n), merged(n - 1), height(n) {}
    Integers low, high, order;
    Doubles merged, height;
    Integer code = 0;
};
// The distances are a copy, so the caller can still derive the expected tree from its own,
// whatever becomes of the array in the call.
Tree tree(Xel_LinkageMethod method, Integer n, Doubles d)
{
    Tree t(n);
    ErrorRecord fail;
    g03ecc(method, n, d.data(), t.low.data(), t.high.data(), t.merged.data(), t.order.data(), t.height.data(), &fail);
    t.code = fail.code;
    return t;
}

// The tree as the methods define it, from the points in each cluster.
using Cluster = Integers;
using Measure = std::function<double(const Cluster&, const Cluster&)>;
// Repeats the clustering by brute force: each step measures all pairs of remaining clusters anew
// from their members, rather than updating distances, and compares the closest pair with what the
// tree recorded. Clusters are numbered from 1 in the tree and from 0 here.
void expect_tree(const Tree& t, Integer n, const Measure& measure)
{
    std::vector<Cluster> clusters(n);
    for (Integer i = 0; i < n; ++i) clusters[i] = {i};
    for (Integer step = 0; step < n - 1; ++step) {
        double least = INFINITY;
        Integer low = 0, high = 0;
        for (Integer i = 1; i < n; ++i)
            for (Integer k = 0; k < i; ++k) {
                // A cluster that was merged into another stays in its place but is empty, so that
                // the numbers of the others don't shift.
                if (clusters[i].empty() || clusters[k].empty()) continue;
                const double distance = measure(clusters[i], clusters[k]);
                // Of equal ones the last, but for rounding.
                if (distance > least * (1 + 1e-12)) continue;
                // In a tie the later pair in packed order wins. With four objects at equal
                // distances that is the pair 3 and 4.
                least = distance;
                high = i + 1;
                low = k + 1;
            }
        // Later steps build on this merge, so the comparison ends at the first difference.
        ASSERT_EQ(t.low[step], low) << step;
        ASSERT_EQ(t.high[step], high) << step;
        ASSERT_NEAR(t.merged[step], least, 1e-12 * least) << step;
        // The union keeps the lower number; high is always the greater one because k < i.
        Cluster &into = clusters[low - 1], &from = clusters[high - 1];
        into.insert(into.end(), from.begin(), from.end());
        from.clear();
    }
}

TEST(Tree, MergesTheClosestClusters)
{
    constexpr Integer n = 40;
    std::mt19937 random(2);
    Doubles points(2 * n), squared, coarse;
    for (double& x : points) x = random() / 4e9;
    const auto square = [&](Integer i, Integer k) {
        return std::pow(points[2 * i] - points[2 * k], 2) + std::pow(points[2 * i + 1] - points[2 * k + 1], 2);
    };
    for (Integer i = 1; i < n; ++i)
        for (Integer k = 0; k < i; ++k) {
            squared.push_back(square(i, k));
            coarse.push_back(1.0 + random() % 8);  // so that most are equal to others
        }
    // The returned function keeps a reference to d, which must therefore outlive it. Taking the
    // larger index first finds the pair in the packed triangle whichever cluster it comes from.
    const auto over_pairs = [&](const Doubles& d, auto combine) {
        return [&d, combine](const Cluster& a, const Cluster& b) {
            Doubles all;
            for (const Integer i : a)
                for (const Integer k : b) all.push_back(d[std::max(i, k) * (std::max(i, k) - 1) / 2 + std::min(i, k)]);
            return combine(all);
        };
    };
    const auto least = [](const Doubles& all) { return *std::min_element(all.begin(), all.end()); };
    const auto most = [](const Doubles& all) { return *std::max_element(all.begin(), all.end()); };
    const auto mean = [](const Doubles& all) { return std::accumulate(all.begin(), all.end(), 0.0) / all.size(); };
    // This is the squared distance of the means, so the method has to start from squared distances
    // too.
    const auto between_centroids = [&](const Cluster& a, const Cluster& b) {
        double sum = 0;
        for (const int j : {0, 1}) {
            double centre[2] = {};
            for (const Integer i : a) centre[0] += points[2 * i + j] / a.size();
            for (const Integer i : b) centre[1] += points[2 * i + j] / b.size();
            sum += std::pow(centre[0] - centre[1], 2);
        }
        return sum;
    };
    // Joining two clusters raises the sum of squares within them by ab / (a + b) times the squared
    // distance of their means. The factor 2 makes this the plain squared distance for two single
    // objects: 2 * 1 * 1 / 2 = 1.
    const auto growth = [&](const Cluster& a, const Cluster& b) {
        return between_centroids(a, b) * 2.0 * a.size() * b.size() / (a.size() + b.size());
    };
    // The coarse distances have many ties, which are harmless for the least and the greatest, as
    // these are picked and not computed. The other methods get distances from real points.
    expect_tree(tree(Xel_SingleLink, n, coarse), n, over_pairs(coarse, least));
    expect_tree(tree(Xel_CompleteLink, n, coarse), n, over_pairs(coarse, most));
    expect_tree(tree(Xel_GroupAverage, n, squared), n, over_pairs(squared, mean));
    expect_tree(tree(Xel_MinVariance, n, squared), n, growth);
    const Tree centroids = tree(Xel_Centroid, n, squared);
    expect_tree(centroids, n, between_centroids);
    // Centroids can come closer together by a merge, so a later level may be lower than an earlier
    // one. The tree is still complete then, and the code tells of it.
    EXPECT_EQ(centroids.code, std::is_sorted(centroids.merged.begin(), centroids.merged.end()) ? 0 : XE_DENDROGRAM);
    // On a line at 0, 2, 7 and 20: clusters lie half way between those that merged, at 1 and 4.
    EXPECT_EQ(tree(Xel_Median, 4, {4, 49, 25, 400, 324, 169}).merged, (Doubles{4, 36, 256}));
}

TEST(Tree, StandsWhereDistancesAreEqual)
{
    // With these methods no level may fall below the one before. Averages of 0.7 can be off in the
    // last digit, which must not count as a fall.
    for (const Xel_LinkageMethod method : {Xel_SingleLink, Xel_CompleteLink, Xel_GroupAverage, Xel_MinVariance})
        for (const Integer n : {2, 3, 4, 11}) {
            const Tree t = tree(method, n, Doubles(n * (n - 1) / 2, 0.7));
            EXPECT_EQ(t.code, 0) << method << ' ' << n;
            // Among equal distances the last pair, n - 1 and n, merges first.
            EXPECT_EQ(t.low[0], n - 1);
            EXPECT_TRUE(std::is_sorted(t.merged.begin(), t.merged.end()));
        }
    // After two of them merge at 1, the third is at 1/2 + 1/2 - 1/4 = 0.75 from their middle,
    // which is lower than the first level.
    EXPECT_EQ(tree(Xel_Median, 3, {1, 1, 1}).code, XE_DENDROGRAM);
    EXPECT_EQ(tree(Xel_SingleLink, 3, {1, NAN, 1}).code, XE_REALARR);
}

struct Cut {
    Integer k;
    double level;
    Integers classes;
    Integer code;
};
// Both k and level go in and come out. A k above 0 asks for that many clusters and yields the
// level; with k = 0 the level decides and k is the number found.
Cut cut(const Tree& t, Integer k, double level)
{
    const Integer n = static_cast<Integer>(t.order.size());
    Cut c{k, level, Integers(n), 0};
    ErrorRecord fail;
    g03ejc(n, t.merged.data(), t.order.data(), t.height.data(), &c.k, &c.level, c.classes.data(), &fail);
    c.code = fail.code;
    return c;
}

TEST(Tree, IsCutAndDrawn)
{
    // On a line at 0, 10, 1, 12, 30.
    const Tree t = tree(Xel_SingleLink, 5, {10, 1, 9, 12, 2, 11, 30, 20, 29, 18});
    // Objects 1 and 3 join at 1, objects 2 and 4 at 2, these pairs at 9 and object 5 at 18. Each
    // height is the level at which an object joins the next one in order, and the last repeats the
    // top.
    EXPECT_EQ(t.order, (Integers{1, 3, 2, 4, 5}));
    EXPECT_EQ(t.height, (Doubles{1, 9, 2, 18, 18}));

    // A merge exactly at the level still counts: 9 gives two clusters and 8.9 three. Cuts that
    // leave everything together or everything apart are carried out, but with a warning.
    const struct {
        Integer k;
        double level;
        Integer clusters;
        Integers classes;
        Integer code;
    } cases[] = {
        {3, 0, 3, {1, 2, 1, 2, 3}, 0},
        {0, 9, 2, {1, 1, 1, 1, 2}, 0},
        {0, 8.9, 3, {1, 2, 1, 2, 3}, 0},
        {0, 18, 1, {1, 1, 1, 1, 1}, XW_REAL_REALARR},
        {0, 0.5, 5, {1, 2, 3, 4, 5}, XW_REAL_REALARR},
        {1, 3, 1, {1, 1, 1, 1, 1}, XW_INT},
        {5, 3, 5, {1, 2, 3, 4, 5}, XW_2_INT},
    };
    for (const auto& c : cases) {
        const Cut result = cut(t, c.k, c.level);
        EXPECT_EQ(result.code, c.code) << c.k << ' ' << c.level;
        EXPECT_EQ(result.k, c.clusters) << c.k << ' ' << c.level;
        EXPECT_EQ(result.classes, c.classes) << c.k << ' ' << c.level;
    }
    // The last merge before three clusters remain is the one at 2. Without a number or a level
    // there is nothing to cut by.
    EXPECT_EQ(cut(t, 3, 0).level, 2);
    EXPECT_EQ(cut(t, 0, 0).code, XE_REAL_INT);
    // In doubles 1.1 - 0.7 is a little more than 0.4, yet the merge must count as being at 0.4,
    // and the level must come back as it was given.
    const Cut decimals = cut(tree(Xel_SingleLink, 3, {1.1 - 0.7, 2 - 0.7, 2 - 1.1}), 0, 0.4);
    EXPECT_EQ(decimals.classes, (Integers{1, 1, 2}));
    EXPECT_EQ(decimals.level, 0.4);
    // The merges are at 1, 5 and 5, so there are three clusters below 5 and one from there on, but
    // never two.
    const Cut tied = cut(tree(Xel_SingleLink, 4, {1, 5, 5, 5, 5, 5}), 2, 0);
    EXPECT_EQ(tied.code, XE_CLUSTER);
    EXPECT_EQ(tied.classes, (Integers{1, 1, 1, 1}));
    Tree broken = t;
    // The last height must be that of the top merge, 18; with 17 the arrays can't belong to the
    // same tree.
    broken.height[4] = 17;
    EXPECT_EQ(cut(broken, 3, 0).code, XE_INCOMP_ARRAYS);

    // Upright pictures have a row for each level and three characters for each object; the others
    // have a row for each object and a column for each level. With steps of 4 from 0, the merges
    // at 1 and 2 fall in the first level, 9 in the third and 18 in the fifth.
    const struct {
        Xel_DendrogramDirection direction;
        double dmin, dstep;
        std::vector<std::string> rows;
    } pictures[] = {
        {Xel_DendNorth,
         0,
         4,
         {"---*  ---*  I  ", "   I     I  I  ", "   ------*  I  ", "         I  I  ", "         ----  "}},
        {Xel_DendWest, 0, 4, {"     ", ").   ", "  )  ", ").). ", "....)"}},
        // The last level ends at the last join, but for rounding.
        {Xel_DendWest, 7, (18.0 - 7) / 5, {"     ", "     ", ")    ", ")... ", "....)"}},
        // 5.4 + 0.9 + 0.9 + 0.9 + 0.9 is more than 9.
        {Xel_DendWest, 5.4, 0.9, {"     ", ".... ", "    )", "....)", "....."}},
    };
    for (const auto& picture : pictures) {
        char** rows = nullptr;
        ErrorRecord fail;
        g03ehc(picture.direction, 5, t.height.data(), picture.dmin, picture.dstep, 5, &rows, &fail);
        ASSERT_EQ(fail.code, 0);
        for (int r = 0; r < 5; ++r) EXPECT_EQ(rows[r], picture.rows[r]) << picture.direction << ' ' << r;
        // The opposite direction is the mirror image.
        char** mirrored = nullptr;
        const bool upright = picture.direction == Xel_DendNorth;
        g03ehc(upright ? Xel_DendSouth : Xel_DendEast, 5, t.height.data(), picture.dmin, picture.dstep, 5, &mirrored,
               &fail);
        // Upright pictures are mirrored by reversing the rows, the others by reversing each row
        // and turning its brackets.
        for (int r = 0; r < 5; ++r) {
            std::string row = upright ? rows[4 - r] : rows[r];
            if (!upright) std::reverse(row.begin(), row.end());
            std::replace(row.begin(), row.end(), ')', '(');
            EXPECT_EQ(mirrored[r], row);
        }
        g03xzc(&rows);
        g03xzc(&mirrored);
        // The first call already set rows to null, and a second one has to accept that.
        g03xzc(&rows);
        EXPECT_EQ(rows, nullptr);
    }
}

struct Means {
    Doubles centres;
    Integers cluster, size;
    Doubles squares, weight;
    Integer code;
};
// All variables are used, and absent weights are passed as a null pointer. The centres are those
// to start from, and their number gives k.
Means means(Integer m, const Doubles& x, Doubles centres, const Doubles& weights = {}, Integer rounds = 20)
{
    const Integer n = static_cast<Integer>(x.size()) / m, k = static_cast<Integer>(centres.size()) / m;
    // Clusters are numbered from 1, and the 7 put in beforehand is none of them here, so it shows
    // which observations were left untouched.
    Means r{std::move(centres), Integers(n, 7), Integers(k), Doubles(k), Doubles(k), 0};
    const Integers all(m, 1);
    ErrorRecord fail;
    g03efc(n, m, x.data(), m, all.data(), m, k, r.centres.data(), m, weights.empty() ? nullptr : weights.data(),
           r.cluster.data(), r.size.data(), r.squares.data(), r.weight.data(), rounds, &fail);
    r.code = fail.code;
    return r;
}

TEST(ClustersAroundMeans, LevelOfTheDataDoesNotMatter)
{
    constexpr Integer n = 20000, m = 2, k = 3;
    std::mt19937 random(5);
    Doubles near(n * m), far(n * m);
    // The values are multiples of 1/1024 below 4. Added to 1e12 they need about 50 bits, so far is
    // an exact shift of near and any difference comes from the method.
    for (Integer i = 0; i < n * m; ++i) far[i] = 1e12 + (near[i] = static_cast<double>(random() % 4096) / 1024);
    const auto find = [](const Doubles& x) { return means(m, x, Doubles(x.begin(), x.begin() + k * m), {}); };
    const Means expected = find(near), found = find(far);
    EXPECT_EQ(found.code, expected.code);
    EXPECT_EQ(found.cluster, expected.cluster);
    // Squares computed from the raw values would be near 1e24 and lose the small differences
    // altogether.
    for (Integer l = 0; l < k; ++l) EXPECT_NEAR(found.squares[l], expected.squares[l], 1e-9 * expected.squares[l]);
}

TEST(ClustersAroundMeans, GainNothingFromAnyTransfer)
{
    constexpr Integer n = 300, m = 6, k = 5;
    std::mt19937 random(3);
    Doubles x(n * m), weights(n);
    for (double& value : x) value = random() / 4e9;
    // Weights are 0, 0.5, 1 or 1.5, whose sums are exact; the equality of the sums further down
    // relies on this. The last is set to 0 so that there is at least one.
    for (double& w : weights) w = static_cast<double>(random() % 4) / 2;
    weights[n - 1] = 0;
    for (const Doubles& w : {Doubles{}, Doubles(n, 1.0), weights}) {
        const Means r = means(m, x, Doubles(x.begin(), x.begin() + k * m), w);
        ASSERT_EQ(r.code, 0);
        const auto weight = [&](Integer i) { return w.empty() ? 1.0 : w[i]; };
        const auto distance = [&](Integer i, Integer l) {
            double sum = 0;
            for (Integer j = 0; j < m; ++j) sum += std::pow(x[i * m + j] - r.centres[l * m + j], 2);
            return sum;
        };
        Doubles sums(k), squares(k), centres(k * m);
        for (Integer i = 0; i < n; ++i) {
            // An observation without weight belongs to no cluster, and its entry keeps the 7.
            if (weight(i) == 0) {
                EXPECT_EQ(r.cluster[i], 7);
                continue;
            }
            const Integer own = r.cluster[i] - 1;
            sums[own] += weight(i);
            squares[own] += weight(i) * distance(i, own);
            for (Integer j = 0; j < m; ++j) centres[own * m + j] += weight(i) * x[i * m + j];
            // Taking a point out of its cluster lowers the sum of squares by d * W / (W - w), and
            // putting it into another raises it by d * W / (W + w). For points at 0 and 4 the
            // centre is 2, and removing one saves 4 * 2 / 1 = 8, all there is. No move pays if
            // loss doesn't exceed gain for any other cluster.
            const double loss = distance(i, own) * r.weight[own] / (r.weight[own] - weight(i));
            for (Integer l = 0; l < k; ++l) {
                const double gain = distance(i, l) * r.weight[l] / (r.weight[l] + weight(i));
                EXPECT_TRUE(l == own || loss <= gain + 1e-12);
            }
        }
        EXPECT_EQ(sums, r.weight);
        // Centres and squares are returned for the final clusters, not for those of the round
        // before.
        for (Integer l = 0; l < k; ++l) {
            EXPECT_NEAR(squares[l], r.squares[l], 1e-12);
            for (Integer j = 0; j < m; ++j) EXPECT_NEAR(centres[l * m + j] / sums[l], r.centres[l * m + j], 1e-13);
        }
    }
}

// Ratings often lie as near to one centre as to another.
TEST(ClustersAroundMeans, ComeToRestBetweenEqualDistances)
{
    // The last row, (1, 1), is at distance 1 from both (2, 1) and (1, 2). Moving a point for a
    // gain of nothing could go round for ever, which even 1000 rounds would not end.
    const Doubles ratings = {2, 2, 2, 1, 1, 2, 1, 2, 2, 1, 1, 1};
    EXPECT_EQ(means(2, ratings, {2, 2, 2, 1, 1, 2}, {}, 1000).code, XE_NOERROR);
}

TEST(ClustersAroundMeans, DivideIrises)
{
    const Doubles x = xel::test::iris_data();
    Doubles start;
    // The start is the first flower of each species, which follow each other in blocks of 50.
    for (const int flower : {0, 50, 100}) start.insert(start.end(), &x[4 * flower], &x[4 * flower] + 4);
    const Means r = means(4, x, start);
    EXPECT_EQ(r.size, (Integers{50, 62, 38}));
    const double expected[] = {15.151, 39.8209677419355, 23.8794736842106};
    for (int l = 0; l < 3; ++l) EXPECT_NEAR(r.squares[l], expected[l], 1e-12);

    // In units whose squares are out of range.
    for (const double unit : {1e-200, 1e200}) {
        // The squares of such values would become 0 or infinite, so the methods have to scale
        // before they square.
        Doubles y = x, from = start;
        for (double& value : y) value *= unit;
        for (double& value : from) value *= unit;
        EXPECT_EQ(means(4, y, from).cluster, r.cluster);
        const Distances d = distances(Xel_DistEuclid, Xel_NoVarScale, 4, y, {1, 1, 1, 1});
        // The first two flowers differ by 0.2 and 0.5 in their sepals only: 0.04 + 0.25 = 0.29.
        EXPECT_NEAR(d.d[0] / unit, std::sqrt(0.29), 1e-14);
        EXPECT_NEAR(distances(Xel_DistEuclid, Xel_VarScaleStd, 4, y, {1, 1, 1, 1}).d[0],
                    distances(Xel_DistEuclid, Xel_VarScaleStd, 4, x, {1, 1, 1, 1}).d[0], 1e-13);
    }
}

TEST(ClustersAroundMeans, TellWhatIsWrong)
{
    const Doubles x = {0, 1, 10, 11, 12};
    EXPECT_EQ(means(1, x, {0, 10}).cluster, (Integers{1, 1, 2, 2, 2}));
    // From the centre at 100 even 12 is 88 away, but only 12 from the centre at 0, so the second
    // cluster gets nothing.
    EXPECT_EQ(means(1, x, {0, 100}).code, XE_CLUSTER_EMPTY);
    // A single observation with weight can't fill two clusters.
    EXPECT_EQ(means(1, x, {0, 10}, {1, 0, 0, 0, 0}).code, XE_WT_ZERO);
    EXPECT_EQ(means(1, x, {0, 10}, {1, 1, -1, 1, 1}).code, XE_NEG_WEIGHT_ELEMENT);
    EXPECT_EQ(means(1, {0, 1, std::nan(""), 11, 12}, {0, 10}).code, XE_2D_REAL_ARRAY_CONS);
    // Starting from 0, 1 and 2, the centres have far to go along the line, and one round isn't
    // enough.
    EXPECT_EQ(means(1, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, {0, 1, 2}, {}, 1).code, XE_TOO_MANY);
}

}  // namespace
