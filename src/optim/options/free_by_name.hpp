// Frees the arrays of an options record at the caller's wish.
#pragma once

#include "frame/report.hpp"
#include "optim/options/kept_arrays.hpp"

namespace xel::optim {

// Frees arrays that the library allocated: the one with this name, or all for "all" and "".
template <class Options>
void free_by_name(Options* options, std::string_view member, const Report& report)
{
    if (options != nullptr && options->init1 == marks[0]) {
        const bool all = member.empty() || member == "all";
        bool known = all;
        each_array(
            [&](const char* name, const auto& array) {
                if (!all && member != name) return;
                known = true;
                array.release();
            },
            *options);
        if (!known) return report.error<XE_STR_UNKNOWN>(member.data());
    }
    report.success();
}

}  // namespace xel::optim
