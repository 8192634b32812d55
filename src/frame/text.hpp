// Texts with numbers in them: the same under every locale of the program, and never longer than their buffer.
#pragma once

#include <locale.h>
#include <cstdio>

#include "frame/format_check.hpp"

namespace xel {

// While a PlainNumbers lives, its thread reads and writes numbers with a decimal point, whatever the program's locale
// says. Put it around every formatted print of a real number, and around strtod.
class PlainNumbers {
public:
    PlainNumbers() noexcept : callers_(uselocale(plain())) {}
    ~PlainNumbers() { uselocale(callers_); }
    PlainNumbers(const PlainNumbers&) = delete;
    PlainNumbers& operator=(const PlainNumbers&) = delete;

private:
    static locale_t plain() noexcept
    {
        static const locale_t c = newlocale(LC_ALL_MASK, "C", nullptr);  // allocates nothing for this one
        return c;
    }
    locale_t callers_;
};

// A short text that is passed on at once: report.at_least(Text("bl[%ld]", i), bl[i], ...). What is longer is cut.
class Text {
public:
    template <class... Values>
    explicit Text(const char* format, Values... values) noexcept
    {
        const PlainNumbers numbers;
        std::snprintf(characters_, sizeof characters_, format, printable(values)...);
    }
    operator const char*() const noexcept { return characters_; }

private:
    char characters_[128];
};

}  // namespace xel
