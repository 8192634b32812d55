// The hash table from names to records.
#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "xel/internal/frame.h"

namespace {

// The name lies inside the record, so a record that moves takes its name to a new address.
struct Row {
    int number;
    char name[12];
};

std::vector<Row> rows(int n)
{
    std::vector<Row> result(n);
    for (int i = 0; i < n; ++i) {
        result[i].number = i;
        std::strcpy(result[i].name, ("ROW" + std::to_string(i)).c_str());
    }
    return result;
}

// Ties the making and freeing of a table to a scope, so that a failed check does not leak it.
struct Table : Xel_HashTable {
    explicit Table(Integer n) { EXPECT_EQ(x04fag(this, n), Xel_HashOK); }
    ~Table() { x04fah(this); }
};

}  // namespace

TEST(NameTable, HasRoomForItsNames)
{
    // The size is at least 29 and does not grow steadily: 24 names give 37, but 26 give 35.
    const struct {
        Integer n, size;
    } cases[] = {{-5, 29}, {0, 29}, {22, 29}, {23, 31}, {24, 37}, {26, 35}, {100, 137}};
    for (const auto& c : cases) EXPECT_EQ(Table(c.n).size, c.size) << c.n;

    Xel_HashTable table;
    // Filled with rubbish first: even a refused table must be left in a state that x04fah can
    // free, and free twice.
    std::memset(&table, '#', sizeof table);
    EXPECT_EQ(x04fag(&table, INT32_MAX), Xel_HashTableTooBig);
    x04fah(&table);
    x04fah(&table);
}

// Far more names than the table was made for: long chains, and more blocks than its first list of them holds.
TEST(NameTable, FindsEveryNameAfterItsRecordsMoved)
{
    std::vector<Row> records = rows(1000);
    Table table(10);
    Xel_HashStatus status;
    // Both ways of entering a name are mixed. x04fal returns the record already there, or null
    // when it has entered the new one.
    for (Row& row : records) {
        if (row.number % 2 == 0) x04fak(&table, &row, row.name, &status);
        else EXPECT_EQ(x04fal(&table, &row, row.name, &status), nullptr);
        ASSERT_EQ(status, Xel_HashOK);
    }
    EXPECT_GT(table.nblocks, 30);

    std::vector<Row> moved = records;
    // The table holds addresses into the old array. This call shifts them to the new one, and the
    // offset tells where the name lies in a record.
    x04fam(&table, records.data(), moved.data(), offsetof(Row, name));
    // Wiping the old rows exposes an address that was not shifted, as its name would now be empty.
    records.assign(records.size(), Row{});
    for (Row& row : moved) {
        // A copy of the name, so that a match must come from the characters and not from the
        // address.
        const std::string name = row.name;
        EXPECT_EQ(x04faj(&table, name.c_str()), &row);
        // The name is found, so the record offered is not entered.
        EXPECT_EQ(x04fal(&table, &records[0], name.c_str(), &status), &row);
    }
    EXPECT_EQ(x04faj(&table, "ROW1000"), nullptr);
}

TEST(NameTable, KeepsTheFirstOfANameAndTheEmptyOne)
{
    Table table(10);
    Row a{}, b{};
    Xel_HashStatus status;
    EXPECT_EQ(x04faj(&table, ""), nullptr);
    EXPECT_EQ(x04fal(&table, &a, "", &status), nullptr);
    EXPECT_EQ(x04faj(&table, ""), &a);
    // The empty name has its place in bucket 0.
    EXPECT_EQ(table.buckets[0].value, &a);

    x04fak(&table, &a, "N\xff", &status);
    // Entering a name again succeeds quietly, but the lookup keeps to the first record. The byte
    // \xff also checks the hash with a char that may be negative.
    x04fak(&table, &b, "N\xff", &status);
    EXPECT_EQ(x04faj(&table, "N\xff"), &a);
    EXPECT_EQ(table.used, 1);
}
