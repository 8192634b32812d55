// Ranking, permutations and searching.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/m01.h"

using xel::test::ErrorRecord;
using Integers = std::vector<Integer>;

namespace {

// Checks the ranking of vectors, the inversion and use of permutations, and the search in sorted
// vectors. Ranks say where each element goes, and their inverse says where each place is filled
// from; both routes must end in the vector that the standard sort gives. Some functions count from
// 0 while others take a section m1 to m2 counted from 1, so the tests shift entries between the
// two. Bad input must be refused with a fixed choice of complaint and without changing what was
// passed in.
Integer compare_doubles(const void* a, const void* b)
{
    const double x = *static_cast<const double*>(a), y = *static_cast<const double*>(b);
    // The second comparison yields 1 or 0, so equal values give 0. A NaN would also give 0 against
    // everything, which is why the NaN test below uses a function that takes no comparison.
    return x < y ? -1 : x > y;
}

}  // namespace

TEST(Ranking, KeepsTheOrderOfEqualElements)
{
    const double x[] = {3.0, 1.0, 3.0, 2.0};
    const struct {
        Xel_SortOrder order;
        const char* letter;
        // Ascending, the two 3.0 take places 2 and 3 in their old order, 1.0 takes 0 and 2.0 takes
        // 1. Descending, the first 3.0 still comes before the second, at 0 and 1.
        Integers ranks;
    } cases[] = {{Xel_Ascending, "A", {2, 0, 3, 1}}, {Xel_Descending, "d", {0, 3, 1, 2}}};
    for (const auto& c : cases) {
        Integers ranks(4);
        ErrorRecord fail;
        m01dsc(x, 4, sizeof(double), compare_doubles, c.order, ranks.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_EQ(ranks, c.ranks);

        Integer ifail = 1;
        m01daf_f(x - 2, 3, 6, c.letter, ranks.data() - 2, &ifail);
        EXPECT_EQ(ifail, 0);
        // Ranks of the section 3 to 6 lie in 3 to 6 themselves, so taking off 3 makes them
        // comparable with those from 0.
        for (Integer& rank : ranks) rank -= 3;
        EXPECT_EQ(ranks, c.ranks);
    }
}

// Ranks, their inverse and both ways of rearranging by them all lead to the stable sort.
TEST(Ranking, LeadsToTheSortedVector)
{
    for (const int n : {1, 2, 3, 100, 3001}) {
        SCOPED_TRACE(n);
        std::vector<double> x(n), sorted(n);
        std::minstd_rand random(n);
        // With 3001 values out of 1000 the largest case is bound to contain equal elements.
        for (double& value : x) value = static_cast<double>(random() % 1000);
        std::partial_sort_copy(x.begin(), x.end(), sorted.begin(), sorted.end());

        Integers ranks(n), indices;
        ErrorRecord fail;
        // The negative stride starts at the last element and walks down, so ranks[0] belongs to
        // x[n - 1]. The reversal that follows makes ranks[i] belong to x[i] again.
        m01dsc(&x[n - 1], n, -8, compare_doubles, Xel_Ascending, ranks.data(), &fail);
        std::reverse(ranks.begin(), ranks.end());
        indices = ranks;
        // Inverts in place: ranks {2, 0, 3, 1} become indices {1, 3, 0, 2}, as place 0 is filled
        // from element 1.
        m01zac(indices.data(), n, &fail);
        const Integers before = indices;
        std::vector<double> gathered = x;
        m01esc(gathered.data(), n, 8, 8, indices.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_EQ(gathered, sorted);
        EXPECT_EQ(indices, before);

        // From here on the ranks count from 1, as the section 1 to n demands.
        for (Integer& rank : ranks) ++rank;
        Integers inverse = ranks;
        const Integers ranks_before = ranks;
        Integer ifail = 1;
        std::vector<double> scattered = x;
        m01eaf_f(scattered.data(), 1, n, ranks.data(), &ifail);
        EXPECT_EQ(ifail, 0);
        EXPECT_EQ(scattered, sorted);
        EXPECT_EQ(ranks, ranks_before);
        m01zaf_f(inverse.data(), 1, n, &ifail);
        EXPECT_EQ(ifail, 0);
        // Both inversions must agree but for the base they count from.
        for (int k = 0; k < n; ++k) ASSERT_EQ(inverse[k], indices[k] + 1);
    }
}

TEST(Ranking, CountsNaNsAsLargest)
{
    const double x[] = {std::nan(""), 2.0, std::nan(""), HUGE_VAL, 1.0};
    Integers ranks(5);
    Integer ifail = 1;
    m01daf_f(x, 1, 5, "A", ranks.data(), &ifail);
    // 1.0, 2.0 and infinity take 1 to 3, and the NaNs 4 and 5 in their old order. Descending, the
    // NaNs come first, at 1 and 2.
    EXPECT_EQ(ranks, (Integers{4, 2, 5, 3, 1}));
    m01daf_f(x, 1, 5, "D", ranks.data(), &ifail);
    EXPECT_EQ(ranks, (Integers{1, 4, 2, 3, 5}));
}

TEST(Permutations, AreToldFromOtherVectors)
{
    const struct {
        Integers entries;  // m1 = 2
        // 0 is a permutation of 2 to 4, 2 an entry outside that range and 3 a repeated one. {2, 2,
        // 1} has both faults and must give 2.
        Integer status;
    } cases[] = {
        {{4, 2, 3}, 0}, {{2, 3, 4}, 0},  {{2, 2, 3}, 3},         {{4, 3, 4}, 3},         {{2, 5, 3}, 2},
        {{2, 2, 1}, 2}, {{3, -3, 4}, 2}, {{3, INT32_MIN, 4}, 2}, {{3, INT32_MAX, 4}, 2}, {{2, 3, -2}, 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.entries));
        Integers entries = c.entries;
        Integer status = -7;
        m01zbc(entries.data() - 1, 2, 4, &status);
        EXPECT_EQ(status, c.status);
        // The check must leave the entries as they were, for good and bad vectors alike.
        EXPECT_EQ(entries, c.entries);
        if (c.status == 0) continue;

        // Whoever takes a permutation refuses others and changes nothing.
        double x[] = {1.0, 2.0, 3.0};
        Integer ifail = 1;
        m01zaf_f(entries.data() - 1, 2, 4, &ifail);
        EXPECT_EQ(ifail, c.status);
        ifail = 1;
        m01eaf_f(x - 1, 2, 4, entries.data() - 1, &ifail);
        EXPECT_EQ(ifail, c.status);
        EXPECT_EQ(entries, c.entries);

        Integers from_0 = entries;
        // Moves the range 2 to 4 to 0 to 2, so {2, 5, 3} becomes {0, 3, 1} and stays wrong.
        // INT32_MIN is kept because subtracting from it would overflow.
        for (Integer& entry : from_0) entry = entry == INT32_MIN ? entry : entry - 2;
        const Integers before = from_0;
        ErrorRecord fail;
        m01zac(from_0.data(), 3, &fail);
        EXPECT_TRUE(fail.says("Invalid rank vector."));
        m01esc(x, 3, 8, 8, from_0.data(), &fail);
        EXPECT_TRUE(fail.says("Invalid indices vector."));
        EXPECT_EQ(from_0, before);
        EXPECT_EQ(std::vector<double>(x, x + 3), (std::vector<double>{1.0, 2.0, 3.0}));
    }
    Integer status;
    // A section that is empty or starts below 1 gives status 1, and the null pointer shows that no
    // entry is needed to tell.
    m01zbc(nullptr, 2, 1, &status);
    EXPECT_EQ(status, 1);
    m01zbc(nullptr, 0, 1, &status);
    EXPECT_EQ(status, 1);
}

TEST(Searching, FindsBothEndsOfARunAndTheNeighbours)
{
    const double rising[] = {1.0, 2.0, 2.0, 2.0, 5.0}, falling[] = {5.0, 2.0, 2.0, 2.0, 1.0};
    constexpr int none = -1;
    const struct {
        const double* x;
        std::size_t n;
        double key;
        bool found;
        // Places of the match for Xel_First and Xel_Last. Without a match they are the nearest
        // neighbours: for 3.0 in the rising vector the first element after it is at 4 and the last
        // before it at 3. Where there is no such neighbour the match is null.
        int first, last;
    } cases[] = {
        // clang-format off
        {rising, 5, 0.0, false, 0, none}, {rising, 5, 1.0, true, 0, 0}, {rising, 5, 2.0, true, 1, 3},
        {rising, 5, 3.0, false, 4, 3},    {rising, 5, 5.0, true, 4, 4}, {rising, 5, 9.0, false, none, 4},
        {rising, 4, 2.0, true, 1, 3},     {rising + 1, 3, 2.0, true, 0, 2},
        {rising, 1, 1.0, true, 0, 0},     {rising, 0, 1.0, false, none, none},
        {falling, 5, 9.0, false, 0, none}, {falling, 5, 2.0, true, 1, 3}, {falling, 5, 3.0, false, 1, 0},
        {falling, 5, 0.0, false, none, 4},
        // clang-format on
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.key);
        const bool descending = c.x == falling;
        for (const auto end : {Xel_First, Xel_Last}) {
            ErrorRecord fail;
            fail.message[0] = '\0';
            // Starts as a pointer that isn't null, so that a null match must have been written by
            // the search.
            void* match = &fail;
            const Boolean found = m01fsc(&c.key, c.x, c.n, 8, compare_doubles,
                                         descending ? Xel_Descending : Xel_Ascending, end, &match, &fail);
            const int place = end == Xel_First ? c.first : c.last;
            EXPECT_EQ(found, c.found);
            EXPECT_EQ(match, place == none ? nullptr : c.x + place);
            EXPECT_EQ(fail.code, XE_NOERROR);
            EXPECT_EQ(fail.says("No error."), c.found);  // only a success is reported
        }
    }
}

TEST(Searching, RefusesTheFirstBadArgument)
{
    const std::size_t too_many = std::size_t{1} << 28;
    const struct {
        Xel_SortOrder order;
        Xel_FirstLast end;
        std::size_t n;
        std::ptrdiff_t stride;
        // Several cases have more than one fault, and the text names the one that must be
        // reported. Ranking has no argument for the end to find, so its text is null where that is
        // the fault.
        const char *search_says, *rank_says;
    } cases[] = {
        {0, 0, too_many, 0, "parameter order", "parameter order"},
        {Xel_Ascending, 0, 1, 1, "parameter final", nullptr},
        {Xel_Ascending, Xel_Last, too_many, 0, "n must not be greater than 268435455", "n must not be greater"},
        {Xel_Ascending, Xel_Last, 0, 0, "stride must not be equal to 0: stride = 0.", "stride must not be equal to 0"},
        {Xel_Ascending, Xel_Last, 1000, -2147484, "|stride| must not be greater than 1073741: stride = -2147484.",
         "|stride| must not be greater than p (p = 2147483): stride = -2147484."},
    };
    for (const auto& c : cases) {
        ErrorRecord fail;
        void* match = &fail;
        EXPECT_FALSE(m01fsc(nullptr, nullptr, c.n, c.stride, compare_doubles, c.order, c.end, &match, &fail));
        EXPECT_TRUE(fail.says(c.search_says)) << fail.message;
        // A refusal leaves the caller's match alone, unlike a search that finds nothing.
        EXPECT_EQ(match, &fail);
        if (c.rank_says == nullptr) continue;
        m01dsc(nullptr, c.n, c.stride, compare_doubles, c.order, nullptr, &fail);
        EXPECT_TRUE(fail.says(c.rank_says)) << fail.message;
    }
}
