// The error record that tests pass: cleared, and asked what it says.
#pragma once

#include <cstring>
#include <ostream>

#include "xel/types.h"

namespace xel::test {

struct ErrorRecord : XelError {
    ErrorRecord() : XelError{} { code = -1; }  // so that a function that reports nothing shows
    bool says(const char* text) const { return std::strstr(message, text) != nullptr; }
};

}  // namespace xel::test
