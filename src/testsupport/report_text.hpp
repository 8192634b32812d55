// How the reports of test programs are written: texts to a file or standard output, and records on standard output.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <type_traits>

#include "frame/text.hpp"
#include "xel/internal/frame.h"

namespace xel::testsupport {

// A format whose placeholders fit the values; that they do is checked when the caller compiles.
template <class... Values>
struct Format {
    const char* text;

    consteval Format(const char* format) : text(format)
    {
        if (!fits<Values...>(format)) throw "the values do not fit the placeholders";
    }
};

// Appends a text to the file, or writes it on standard output for NULL. What exceeds 511 characters is cut.
template <class... Values>
void print(const char* file, Format<std::type_identity_t<Values>...> format, Values... values)
{
    if constexpr (sizeof...(values) == 0) return x04bay(file, format.text);
    else {
        char text[512];
        {
            const PlainNumbers numbers;
            std::snprintf(text, sizeof text, format.text, printable(values)...);
        }
        x04bay(file, text);
    }
}

// A record for standard output, which is made of several texts and loses its trailing blanks.
class Record {
public:
    template <class... Values>
    Record& add(Format<std::type_identity_t<Values>...> format, Values... values)
    {
        const PlainNumbers numbers;
        const int length = std::snprintf(text_ + length_, sizeof text_ - length_, format.text, printable(values)...);
        length_ = std::min(sizeof text_ - 1, length_ + static_cast<std::size_t>(std::max(length, 0)));
        return *this;
    }
    // Appends at most so many characters of a text, and none beyond its end.
    Record& add_start(const char* text, Integer most)
    {
        const std::size_t room = std::min(sizeof text_ - 1 - length_, static_cast<std::size_t>(std::max(most, 0)));
        const std::size_t length = strnlen(text, room);
        std::memcpy(text_ + length_, text, length);
        length_ += length;
        return *this;
    }
    void print() const
    {
        Integer unit = 0;
        x04aaf_f(0, &unit);
        x04baf_f(unit, text_, static_cast<Integer>(length_));
    }

private:
    char text_[256] = "";
    std::size_t length_ = 0;
};

// A heading that comes with its length and needn't end in a zero; ten characters of it are shown.
class Start {
public:
    Start(const char* text, Integer length)
    {
        const std::size_t shown = strnlen(text, std::min<std::size_t>(sizeof text_ - 1, std::max(length, 0)));
        std::memcpy(text_, text, shown);
    }
    operator const char*() const { return text_; }

private:
    char text_[11] = "";
};

}  // namespace xel::testsupport
