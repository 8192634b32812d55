// What callers may look up and change about the blocks in which the kernels of chapters f07 and f08 work.
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <string_view>

#include "xel/types.h"

namespace xel {

// ---- Routines ----

// Routines are known by their chapter and two letters: "F08AEF" and "F08AEZ" are the same one, and so is "AEFF08". Each
// has a slot from 1 on; 0 stands for a name outside of the scheme.
constexpr Integer tuning_slot(std::string_view firsts, std::string_view seconds, std::string_view letters)
{
    const std::size_t i = firsts.find(letters[0]), j = seconds.find(letters[1]);
    return i == firsts.npos || j == seconds.npos ? 0 : static_cast<Integer>(i * seconds.size() + j + 1);
}
constexpr Integer f07_slot(std::string_view letters) { return tuning_slot("ABFHMNT", "DJRW", letters); }
constexpr Integer tuning_slot(std::string_view name)
{
    if (name.size() < 5) return 0;
    const bool chapter_first = name[2] == '7' || name[2] == '8';
    const std::string_view chapter = name.substr(chapter_first ? 0 : 3, 3),
                           letters = name.substr(chapter_first ? 3 : 0);
    if (chapter == "F07") return f07_slot(letters);
    if (chapter != "F08") return 0;
    const Integer slot = tuning_slot("ACFJKNPS", "EFGHJKSTUVWX", letters);
    return slot == 0 ? 0 : slot + 28;
}

// ---- Their values ----

// The values of each routine, from number 1 on: the block size, the smallest one worth using, the order below which
// blocks don't pay, the number of shifts in a sweep, three without meaning, and the order below which a single shift
// serves.
class TuningTable {
public:
    struct Group {
        std::string_view routines;  // five characters each, with a space between them
        std::array<Integer, 8> values;
    };
    template <std::size_t count>
    constexpr explicit TuningTable(const Group (&groups)[count])
    {
        for (const Group& group : groups)
            for (std::size_t at = 0; at < group.routines.size(); at += 6)
                rows_[tuning_slot(group.routines.substr(at, 5))] = {true, group.values};
    }

    // The value of this number; -1 when there is no such number, -2 when there is no such routine.
    Integer value(Integer slot, Integer number) const
    {
        return number < 1 || number > 8 ? -1 : rows_[slot].known ? rows_[slot].values[number - 1] : -2;
    }
    // Gets the value, or stores it if set, in a table that several threads use: they see a new value sooner or later.
    void look_up(Integer slot, Integer number, Integer& value, bool set)
    {
        if (number < 1 || number > 8 || !rows_[slot].known) value = this->value(slot, number);
        else if (const std::atomic_ref shared(rows_[slot].values[number - 1]); set) shared = value;
        else value = shared;
    }

private:
    struct Row {
        bool known = false;
        std::array<Integer, 8> values{};
    };
    std::array<Row, 125> rows_{};
};

}  // namespace xel
