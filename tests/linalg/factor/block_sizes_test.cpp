// The tables of block sizes.
#include <gtest/gtest.h>

#include "xel/internal/f07.h"

// Looks up block sizes by routine name and query number in the row-major table, the column-major
// table and an older one, and checks that values can be stored. The lookups go through one helper,
// which needs the same parameter list for each function. Stored values outlive a test, so the last
// test has to reset what it changes.
TEST(BlockSizes, AreKnownByChapterAndLetters)
{
    // The start value 99 occurs in no expected result, so a lookup that writes nothing is noticed.
    const auto get = [](auto look_up, Integer ispec, const char* name) {
        Integer value = 99;
        look_up(ispec, name, &value, 0);
        return value;
    };
    // Supplies the name length 6 so that get() can call it like the others; the :: reaches the
    // global function behind the lambda of the same name.
    const auto f07zaz_f = [](Integer ispec, const char* name, Integer* value, Integer set) {
        ::f07zaz_f(ispec, name, value, set, 6);
    };
    const struct {
        Integer ispec;
        const char* name;
        Integer rows, columns, older;
    } cases[] = {
        {1, "F07FDF", 1, 32, 1},   {1, "F07FJZ", 1, 32, 1},   {2, "F07MRF", 1, 2, 1},    {2, "F07NRF", 1, 8, 1},
        {3, "F08AEZ", 1, 128, -2}, {3, "F08FEF", 1, 32, -2},  {1, "CFYF08", 1, 32, -2},  {4, "F08PSF", 1, 6, -1},
        {8, "F08PEF", 1, 50, -1},  {5, "F08AEF", 0, 0, -1},   {0, "F08AEF", -1, -1, -1}, {9, "F08AEF", -1, -1, -1},
        {1, "f08aef", -2, -2, -2}, {1, "F09AEF", -2, -2, -2}, {1, "F07FRF", 1, 32, 1},   {1, "F07NDF", -2, -2, -2},
        {1, "", -2, -2, -2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(get(f07zaz, c.ispec, c.name), c.rows);
        // An empty name is shorter than the fixed length 6 that the lambda passes.
        if (*c.name != '\0') {
            EXPECT_EQ(get(f07zaz_f, c.ispec, c.name), c.columns);
        }
        EXPECT_EQ(get(f07za1, c.ispec, c.name), c.older);
    }
    EXPECT_EQ(f07zay("F07AD"), 1);
    EXPECT_EQ(f07zay_f("F08SXX", 6), 124);
    EXPECT_EQ(f07za0("TW.ABC"), 28);
}

TEST(BlockSizes, KeepWhatACallerStoresOnlyForTheRowMajorKernels)
{
    Integer value = 16;
    f07zaz(1, "F08AGF", &value, 1);
    f07zaz_f(1, "F08AGF", &value, 1, 6);
    // The value stored under F08AGF is also found under F08AGZ.
    f07zaz(1, "F08AGZ", &value, 0);
    EXPECT_EQ(value, 16);
    f07zaz_f(1, "F08AGF", &value, 0, 6);
    EXPECT_EQ(value, 32);
    // Puts 1 into the shared entry so that 16 does not affect later lookups in the same process.
    value = 1;
    f07zaz(1, "F08AGF", &value, 1);
}
