// x04mac: the value of an option, by name.
#include "frame/names.hpp"
#include "xel/frame.h"

static constexpr xel::NamedValue options[] = {
#define XEL_OPTION_TYPE(type)
#define XEL_OPTION(name, value) {#name, value},
#include "xel/options.def"
#undef XEL_OPTION_TYPE
#undef XEL_OPTION
};

Integer x04mac(const char* name) { return xel::value_of(options, name); }
