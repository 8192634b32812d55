// Copies between storage orders.
#include <gtest/gtest.h>

#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/f01.h"
#include "xel/internal/f01.h"

using xel::test::ErrorRecord;

TEST(StorageOrders, AreTurnedInPlace)
{
    for (const auto& [m, n] : {std::pair<Integer, Integer>{1, 5}, {5, 1}, {2, 3}, {40, 40}, {37, 70}}) {
        std::vector<double> a(m * n);
        std::iota(a.begin(), a.end(), 0.0);
        ErrorRecord fail;
        f01crc(a.data(), m, n, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        // The numbers count up through columns of length m and must end up in rows of length n.
        // For 2 x 3, the sequence 0 1 2 3 4 5 becomes 0 2 4 1 3 5.
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j < n; ++j) EXPECT_EQ(a[i * n + j], j * m + i);
    }
    ErrorRecord fail;
    f01crc(nullptr, 0, 3, &fail);
    EXPECT_EQ(fail.code, XE_INT_ARG_LT);
}

TEST(StorageOrders, AreCopiedThereAndBack)
{
    std::vector<double> a(12), b(5);
    std::iota(a.begin(), a.end(), 1.0);
    // Rows are 4 apart and hold 1 2 3 and 5 6 7 in the part in question. The copy goes down the
    // columns and stops at its length of 5, in the middle of the third.
    f01brg(a.data(), 1, 2, 4, b.data(), 5);
    EXPECT_EQ(b, (std::vector<double>{1, 5, 2, 6, 3}));
    std::vector<double> back(12);
    // The way back stops there too, so the place of the 7 stays zero.
    f01brh(back.data(), 1, 2, 4, b.data(), 5);
    EXPECT_EQ(back, (std::vector<double>{1, 2, 3, 0, 5, 6, 0, 0, 0, 0, 0, 0}));

    const std::vector<Integer> k = {1, 2, 3, 4};
    std::vector<Integer> turned(4), again(4);
    f01brk(k.data(), 1, 2, 2, turned.data(), 4);
    f01brl(again.data(), 1, 2, 2, turned.data(), 4);
    EXPECT_EQ(turned, (std::vector<Integer>{1, 3, 2, 4}));
    EXPECT_EQ(again, k);

    std::vector<double> rows(8);
    // Four packed numbers are spread over rows 4 apart; the fifth element of b is left out.
    f01bri(b.data(), rows.data(), 2, 2, 0, 4);
    EXPECT_EQ(rows, (std::vector<double>{1, 5, 0, 0, 2, 6, 0, 0}));
    std::vector<double> block(4);
    f01brj(block.data(), rows.data(), 2, 2, 0, 4);
    EXPECT_EQ(block, (std::vector<double>{1, 5, 2, 6}));
}
