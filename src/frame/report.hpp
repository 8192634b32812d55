// The way of a public function's outcome to its caller's error record.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>

#include "frame/messages.hpp"
#include "frame/text.hpp"
#include "xel/frame.h"

namespace xel {

// Fills in the message of code and reports it. Call it through Report, which checks the values.
[[gnu::cold]] void report_formatted(const char* routine, XelError* fail, Integer code, ...);

class Report {
public:
    Report(const char* routine, XelError* fail) noexcept : routine_(routine), fail_(fail)
    {
        if (fail_ != nullptr) fail_->code = XE_NOERROR;
    }

    // Reports Code with its message filled in. That the values fit the message is checked when this compiles.
    // Without values the list's own text is reported as it stands.
    template <Integer Code, class... Values>
    void error(Values... values) const
    {
        static_assert(sizeof...(Values) == 0 || fits<Values...>(messages[Code]),
                      "the values do not fit the placeholders of this message");
        if constexpr (sizeof...(values) == 0) p01acc(nullptr, Code, routine_, fail_);
        else report_formatted(routine_, fail_, Code, printable(values)...);
    }
    // The same for the codes of warnings, after which the results are there.
    template <Integer Code, class... Values>
    void warning(Values... values) const
    {
        error<Code>(values...);
    }
    // A code chosen at run time, whose message has no placeholders.
    void error(Integer code) const { p01acc(nullptr, code, routine_, fail_); }
    void out_of_memory() const { error<XE_ALLOC_FAIL>(); }
    // The same for a check, whose result is that it has failed: return report.refuse<Code>(values...);
    template <Integer Code, class... Values>
    [[gnu::cold]] bool refuse(Values... values) const
    {
        error<Code>(values...);
        return false;
    }
    [[gnu::cold]] bool refuse(Integer code) const
    {
        error(code);
        return false;
    }

    // Stores the second number that some failures carry; call it before the report.
    const Report& errnum(Integer value) const
    {
        if (fail_ != nullptr) fail_->errnum = value;
        return *this;
    }

    void success() const
    {
        if (fail_ != nullptr && fail_->code == XE_NOERROR) error<XE_NOERROR>();
    }
    // How a core ended: with success, or with a code whose message has no placeholders.
    void conclude(Integer code) const
    {
        if (code == XE_NOERROR) success();
        else error(code);
    }

    // Argument checks: true when the required relation holds (so never for a NaN), else the fault is reported.
    // A real bound comes with the text that the message shows for it, such as "0.1/n".
    bool at_least(const char* name, std::ptrdiff_t value, std::ptrdiff_t bound) const
    {
        return value >= bound || out_of_bound<XE_INT_ARG_LT>(name, value, bound);
    }
    bool at_most(const char* name, std::ptrdiff_t value, std::ptrdiff_t bound) const
    {
        return value <= bound || out_of_bound<XE_INT_ARG_GT>(name, value, bound);
    }
    bool above(const char* name, std::ptrdiff_t value, std::ptrdiff_t bound) const
    {
        return value > bound || out_of_bound<XE_INT_ARG_LE>(name, value, bound);
    }
    bool at_least(const char* name, double value, double bound, const char* bound_text) const
    {
        return value >= bound || out_of_bound<XE_REAL_ARG_LT>(name, value, bound_text);
    }
    bool at_most(const char* name, double value, double bound, const char* bound_text) const
    {
        return value <= bound || out_of_bound<XE_REAL_ARG_GT>(name, value, bound_text);
    }
    bool above(const char* name, double value, double bound, const char* bound_text) const
    {
        return value > bound || out_of_bound<XE_REAL_ARG_LE>(name, value, bound_text);
    }
    bool below(const char* name, double value, double bound, const char* bound_text) const
    {
        return value < bound || out_of_bound<XE_REAL_ARG_GE>(name, value, bound_text);
    }
    // The same where the bound is an argument, too, or is formed from some: its name comes before it. It may be more
    // than an Integer holds, on 32-bit machines too, as std::int64_t{ip} + 1.
    bool at_least(const char* name, Integer value, const char* bound_name, std::int64_t bound) const
    {
        return value >= bound || refuse<XE_2_INT_ARG_LT>(name, value, bound_name, bound, name, bound_name);
    }
    bool at_most(const char* name, Integer value, const char* bound_name, std::int64_t bound) const
    {
        return value <= bound || refuse<XE_2_INT_ARG_GT>(name, value, bound_name, bound, name, bound_name);
    }
    bool above(const char* name, Integer value, const char* bound_name, std::int64_t bound) const
    {
        return value > bound || refuse<XE_2_INT_ARG_LE>(name, value, bound_name, bound, name, bound_name);
    }
    bool above(const char* name, double value, const char* bound_name, double bound) const
    {
        return value > bound || refuse<XE_2_REAL_ARG_LE>(name, value, bound_name, bound, name, bound_name);
    }
    // The trailing dimension of a matrix spans its rows.
    bool spans(const char* stride_name, Integer stride, const char* size_name, std::int64_t size) const
    {
        return at_least(stride_name, stride, size_name, size);
    }
    bool one_of(const char* name, Integer value, std::initializer_list<Integer> options) const
    {
        for (const Integer option : options)
            if (value == option) return true;
        return refuse<XE_BAD_PARAM>(name);
    }

private:
    template <Integer Code>
    [[gnu::cold]] bool out_of_bound(const char* name, double value, const char* bound_text) const
    {
        return refuse<Code>(name, bound_text, name, value);
    }
    template <Integer Code>
    [[gnu::cold]] bool out_of_bound(const char* name, std::ptrdiff_t value, std::ptrdiff_t bound) const
    {
        return refuse<Code>(name, Text("%ld", bound), name, value);
    }

    const char* routine_;
    XelError* fail_;
};

// The record a library function hands to another one whose outcome it looks at itself.
struct SilentError : XelError {
    SilentError() noexcept
    {
        code = XE_NOERROR;
        print = FALSE;
        handler = nullptr;
        errnum = 0;
    }
    bool failed() const noexcept { return code != XE_NOERROR; }
};

}  // namespace xel
