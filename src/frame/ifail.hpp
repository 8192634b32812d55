// The way of a worker's outcome to the failure indicator of its caller.
#pragma once

#include <cstdio>

#include "frame/text.hpp"
#include "xel/internal/frame.h"

namespace xel {

// What code inside the library passes to a worker: return with the error number, print nothing.
inline constexpr Integer silent_soft = 1;

class IfailReport {
public:
    // routine: the worker's name as it is printed, "C02AKF".
    IfailReport(const char* routine, Integer* ifail) noexcept : routine_(routine), ifail_(ifail), asked_(*ifail) {}

    void success() const { *ifail_ = 0; }

    // Reports an error number with the worker's message (may be several lines), or without one.
    void error(Integer number, const char* message = nullptr) const
    {
        *ifail_ = p01abf_f(asked_, number, routine_, message != nullptr, message);
    }
    // Reports an error number with a message to fill in: error(2, format, values...); a text of any length is cut to
    // fit.
    template <class First, class... Values>
    void error(Integer number, const char* format, First first, Values... values) const
    {
        char message[512];
        const PlainNumbers numbers;
        std::snprintf(message, sizeof message, format, printable(first), printable(values)...);
        error(number, message);
    }
    // The same for a check, whose result is that it has failed.
    template <class... Values>
    [[gnu::cold]] bool refuse(Integer number, const Values&... values) const
    {
        error(number, values...);
        return false;
    }

    // What the caller asked for on entry.
    Integer asked() const noexcept { return asked_; }

private:
    const char* routine_;
    Integer* ifail_;
    Integer asked_;
};

}  // namespace xel
