// Memory and texts.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>

#include "frame/workspace.hpp"
#include "xel/frame.h"

TEST(Memory, IsResizedAndFreedOnce)
{
    // A null block makes this a first allocation; resizing it later keeps the contents, though the
    // address may change.
    void* block = x04bcc(nullptr, 4);
    std::memcpy(block, "abc", 4);
    block = x04bcc(block, 1000);
    EXPECT_STREQ(static_cast<char*>(block), "abc");
    x04bdc(&block);
    EXPECT_EQ(block, nullptr);
    // The first call set the pointer to null, so this one has nothing left to free.
    x04bdc(&block);
}

TEST(Memory, WorkspaceRefusesSizesThatDoNotFit)
{
    // Size 0 counts as success, so a test of the workspace reports failure alone.
    EXPECT_TRUE(xel::Workspace<double>(0));
    EXPECT_FALSE(xel::Workspace<double>(-1));
    // PTRDIFF_MAX / 4 doubles of 8 bytes come to about twice PTRDIFF_MAX bytes. The size must be
    // checked before it is multiplied out, or it could wrap to a small one.
    EXPECT_FALSE(xel::Workspace<double>(PTRDIFF_MAX / 4));
    EXPECT_FALSE(xel::Workspace<double>(PTRDIFF_MAX / 4, 8));

    // After release the caller owns the block and frees it with x04bdc.
    void* block = xel::Workspace<double>(3).release();
    EXPECT_NE(block, nullptr);
    x04bdc(&block);
}

TEST(Memory, OneBlockHoldsManyArrays)
{
    double *x, *empty;
    char* name;
    Integer* order;
    // The constructor sets the pointers named in its arguments, so they are valid only while this
    // object lives. Two sizes are multiplied: order has 2 * 9 = 18 elements.
    const xel::WorkArrays memory(xel::array(x, 3), xel::array(name, 5), xel::array(empty, 0), xel::array(order, 2, 9));
    ASSERT_TRUE(memory);
    std::fill_n(x, 3, 1.0);
    std::fill_n(name, 5, 'n');
    std::fill_n(order, 18, 7);
    EXPECT_EQ(x[2], 1.0);
    EXPECT_EQ(name[4], 'n');
    // The five characters of name would put order off its boundary if the arrays were simply
    // packed.
    for (const void* array : {static_cast<void*>(x), static_cast<void*>(name), static_cast<void*>(order)})
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(array) % 64, 0u);

    // Each array alone is just under half of PTRDIFF_MAX bytes. Together they leave 15 bytes, too
    // few to align both to 64.
    EXPECT_FALSE(xel::WorkArrays(xel::array(x, PTRDIFF_MAX / 16), xel::array(empty, PTRDIFF_MAX / 16)));
    EXPECT_FALSE(xel::WorkArrays(xel::array(x, 3), xel::array(order, -1)));
}

TEST(Texts, ChangeCaseAndLeaveTheRest)
{
    // The last two letters are bytes above 127, negative where char is signed; they must pass
    // through unchanged.
    char text[] = "Print_Level 3, \xe4\xff?";
    x04bbz(text);
    EXPECT_STREQ(text, "PRINT_LEVEL 3, \xe4\xff?");
    x04bcz(text);
    EXPECT_STREQ(text, "print_level 3, \xe4\xff?");
}

TEST(Texts, BoundedCopiesAreEnded)
{
    const struct {
        const char* source;
        Integer n;
        // Built with an explicit length, so the nulls inside count. At most n characters are
        // copied, a shorter source is filled up with nulls, and a null is put at index n: the
        // target needs n + 1 places.
        std::string result;  // with what lies behind it
    } cases[] = {
        {"abcdef", 3, {"abc\0##", 6}},
        {"ab", 4, {"ab\0\0\0#", 6}},
        {"ab", 0, {"\0#####", 6}},
    };
    for (const auto& c : cases) {
        char copy[6];
        std::memset(copy, '#', sizeof copy);
        x04caz(copy, c.source, c.n);
        EXPECT_EQ(std::string(copy, sizeof copy), c.result);
    }
}
