// f07zay, f07zay_f: where the block sizes of a routine stand in their table.
#include "linalg/factor/block_sizes.hpp"
#include "xel/internal/f07.h"

Integer f07zay(const char* name) { return xel::tuning_slot(name); }

Integer f07zay_f(const char* name, Integer name_len)
{
    return xel::tuning_slot({name, static_cast<std::size_t>(name_len)});
}
