// Linear and integer programs from files in the MPS format.
#pragma once

#include <cstddef>
#include <cstdio>

#include "frame/growing_array.hpp"
#include "frame/report.hpp"
#include "optim/sparse_qp/mps_card.hpp"
#include "xel/e04.h"
#include "xel/internal/frame.h"

namespace xel::optim {

// Records that begin with their name, in the order in which they came, and by name.
template <class Record>
class NamedRecords {
public:
    // expected: about how many there will be.
    explicit NamedRecords(Integer expected) : expected_(expected > 0 ? expected : 1) {}
    ~NamedRecords() { x04fah(&table_); }

    std::ptrdiff_t size() const { return size_; }
    Record& operator[](std::ptrdiff_t i) const { return records_[i]; }
    Record* begin() const { return records_.data(); }
    Record* end() const { return records_.data() + size_; }

    // NULL: there is none.
    Record* find(const MpsName& name) const
    {
        return size_ == 0 ? nullptr : static_cast<Record*>(x04faj(&table_, name.text));
    }
    // False: no memory.
    [[nodiscard]] bool add(const Record& record)
    {
        if (size_ == room_ && !make_room()) return false;
        records_[size_] = record;
        return enter(records_[size_++]);
    }

private:
    bool enter(Record& record)
    {
        Xel_HashStatus status;
        x04fak(&table_, &record, record.name.text, &status);
        return status == Xel_HashOK;
    }
    // The records move, and the table gets more buckets.
    bool make_room()
    {
        const std::ptrdiff_t room = room_ == 0 ? expected_ : 2 * room_;
        x04fah(&table_);
        if (room > INT32_MAX || !records_.reserve(room) || x04fag(&table_, static_cast<Integer>(room)) != Xel_HashOK)
            return false;
        room_ = room;
        for (std::ptrdiff_t i = 0; i < size_; ++i)
            if (!enter(records_[i])) return false;
        return true;
    }

    const std::ptrdiff_t expected_;
    GrowingArray<Record> records_;
    std::ptrdiff_t size_ = 0, room_ = 0;
    Xel_HashTable table_{};
};

// What a file can hold several of: one is chosen.
struct MpsChoice {
    MpsName name;
    bool is_found = false;  // in the file
};

struct MpsRequest {
    // Empty names stand for the first ones in the file.
    const char *problem, *objective, *rhs, *ranges, *bounds;
    double lower, upper;    // the bounds of a column for which the file has none
    double infinity;        // larger limits of rows are cut to this
    Integer columns, rows;  // expected
};

struct MpsProblem {
    struct Row {
        MpsName name;
        char type;
        double lower, upper;
    };
    struct Column {
        MpsName name;
        double lower, upper;
        std::ptrdiff_t first;  // of its elements, which end where those of the next column begin
        bool is_integer;
    };
    struct Element {
        std::ptrdiff_t row;
        double value;
    };

    explicit MpsProblem(const MpsRequest& request);

    const MpsRequest request;
    MpsChoice problem, objective, rhs, ranges, bounds;
    NamedRecords<Row> rows;
    NamedRecords<Column> columns;
    GrowingArray<Element> elements;
    std::ptrdiff_t elements_count = 0;
    std::ptrdiff_t objective_row = -1;
    Integer integers = 0;      // columns
    std::ptrdiff_t lines = 0;  // of the file, as far as it was read

    // The elements of a column.
    Element* begin(std::ptrdiff_t column) const { return elements.data() + columns[column].first; }
    Element* end(std::ptrdiff_t column) const
    {
        return elements.data() + (column + 1 < columns.size() ? columns[column + 1].first : elements_count);
    }

    // False: a fault was reported, with its line. echo: where to list the lines, or NULL.
    [[nodiscard]] bool read(std::FILE* file, Xel_OutFile* echo, const Report& report);
};

// The sizes of what was read, and the names that were chosen.
void print_summary(const MpsProblem& problem, Xel_OutFile& output);

}  // namespace xel::optim
