// f07za1, f07za0: a table of block sizes of its own for chapter f07.
#include "linalg/factor/block_sizes.hpp"
#include "xel/internal/f07.h"

namespace {

constexpr xel::TuningTable::Group values[] = {
    {"F07AD F07AR F07BD F07BR F07FD F07FJ F07FR F07FW F07HD F07HR F07TJ F07TW", {1}},
    {"F07AJ F07AW F07MD F07MR F07NR", {1, 1}},
};
constinit xel::TuningTable tuning(values);

}  // namespace

Integer f07za0(const char* name)
{
    const std::string_view text = name;
    if (text.size() < 5) return 0;
    return xel::f07_slot(text[2] == '7' ? text.substr(3) : text);
}

void f07za1(Integer ispec, const char* name, Integer* value, Integer set)
{
    tuning.look_up(f07za0(name), ispec <= 3 ? ispec : 0, *value, set != 0);
}
