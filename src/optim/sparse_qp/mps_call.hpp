// What the public readers of files in the MPS format have in common.
#pragma once

#include <cstring>
#include <utility>

#include "frame/output.hpp"
#include "optim/options/kept_arrays.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/sparse_qp/mps_record.hpp"

namespace xel::optim {

// An argument that takes a result; type is what it should point to.
inline bool is_given(const Report& report, const char* name, const void* argument, const char* type)
{
    if (argument == nullptr) report.error<XE_NULL_ARGUMENT>(name, type);
    return argument != nullptr;
}

// Frees the arrays whose pointers stand at these places, as far as there are any.
template <class... Arrays>
void free_given(Arrays**... arrays)
{
    const auto free_one = [](auto** array) {
        if (array != nullptr) release(*array);
    };
    (free_one(arrays), ...);
}

// Frees the names that an earlier call left in the caller's record. False: they are the caller's own, which is
// reported.
template <class Options>
bool forget_names(Options* options, const Report& report)
{
    if (options == nullptr || options->crnames == nullptr) return true;
    const KeptArray<char*> names{options->crnames, options->crnames_shadow, options->crnames_length};
    if (names.owned()) {
        names.release();
        return true;
    }
    return report.refuse<XE_NAMES_NOT_XEL_MEM>();
}

// Reads the problem from the file, NULL for the standard input, and prints as the options ask for it. False: a fault
// was reported.
template <class Options>
bool read_problem(const char* file_name, MpsForm form, SolverCall<Options>& call, const Report& report, MpsRecord& read)
{
    std::FILE* const file = file_name == nullptr ? stdin : std::fopen(file_name, "r");
    if (file == nullptr) return report.refuse<XE_NOT_READ_FILE>(file_name);
    call.list({});
    const bool done =
        read_record(file, request_of(call.options), form, call.options.output_level, &call.output, report, read);
    if (file != stdin) std::fclose(file);
    report_output(call.output, report);
    return done && call.output.status == 0;
}

// The names that were chosen in the file, and those of columns and rows, for the caller.
template <class Options>
void return_names(MpsRecord& read, Options* options)
{
    if (options == nullptr) return;
    const auto give = [](char(&name)[9], const char* chosen) {
        if (name[0] == '\0') std::strcpy(name, chosen);
    };
    give(options->prob_name, read.prob_name);
    give(options->obj_name, read.obj_name);
    give(options->rhs_name, read.rhs_name);
    give(options->range_name, read.range_name);
    give(options->bnd_name, read.bnd_name);
    options->crnames = options->crnames_shadow = std::exchange(read.names, nullptr);
    options->crnames_length = std::ptrdiff_t{read.n} + read.m;
}

}  // namespace xel::optim
