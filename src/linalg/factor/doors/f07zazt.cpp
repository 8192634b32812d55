// f07zaz, f07zaz_f: look up or change the block sizes of the row-major kernels and of the column-major workers.
#include "linalg/factor/block_sizes.hpp"
#include "xel/internal/f07.h"

namespace {

// The row-major kernels choose their blocks themselves.
constexpr xel::TuningTable::Group row_major_values[] = {
    {"F07AD F07AR F07BD F07BR F07FD F07FJ F07FR F07FW F07HD F07HR F07TJ F07TW F08JJ F08SE F08SS", {1}},
    {"F07AJ F07AW F07MD F07MR F07NR F08AG F08AK F08AU F08AX F08CG F08CK F08CU F08CX", {1, 1}},
    {"F08AE F08AF F08AH F08AJ F08AS F08AT F08AV F08AW F08CF F08CH F08CT F08CV F08FE F08FS F08KE F08KS F08NE F08NS",
     {1, 1, 1}},
    {"F08PE F08PS", {0, 0, 0, 1, 0, 0, 0, 1}},
};
constexpr xel::TuningTable::Group worker_values[] = {
    {"F07AD F07AR F07FD F07FJ F07FR F07FW F07HD F07HR F07TJ F07TW F08SE F08SS", {32}},
    {"F07AJ F07AW F07MR F08AG F08AK F08AU F08AX F08CG F08CK F08CU F08CX", {32, 2}},
    {"F07MD F07NR", {32, 8}},
    {"F08AE F08AF F08AH F08AJ F08AS F08AT F08AV F08AW F08CF F08CH F08CT F08CV F08KE F08KS F08NE F08NS", {32, 2, 128}},
    {"F08FE F08FS", {32, 2, 32}},
    {"F07BD F07BR F08JJ", {1}},
    {"F08PE F08PS", {0, 0, 0, 6, 0, 0, 0, 50}},
};

constinit xel::TuningTable row_major_tuning(row_major_values);
constexpr xel::TuningTable worker_tuning(worker_values);

}  // namespace

void f07zaz(Integer ispec, const char* name, Integer* value, Integer set)
{
    row_major_tuning.look_up(xel::tuning_slot(name), ispec, *value, set != 0);
}

void f07zaz_f(Integer ispec, const char* name, Integer* value, Integer set, Integer name_len)
{
    // Nothing changes this table; a value to store stays with the caller.
    const Integer found = worker_tuning.value(xel::tuning_slot({name, static_cast<std::size_t>(name_len)}), ispec);
    if (set == 0 || found < 0) *value = found;
}
