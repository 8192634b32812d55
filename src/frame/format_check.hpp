// Whether values fit the placeholders of a print format, decided when the caller compiles.
#pragma once

#include <string_view>
#include <type_traits>

namespace xel {

// What the next placeholder wants: 'i' for %ld, 'r' for %g and its kin, 's' for %s, 'c' for %c, '\0' when none is left.
constexpr char wanted_kind(const char*& format)
{
    while (*format != '\0') {
        if (*format++ != '%') continue;
        if (*format == '%') {
            ++format;
            continue;
        }
        while (*format != '\0' && std::string_view("0123456789.+- #l").find(*format) != std::string_view::npos)
            ++format;
        const char letter = *format++;
        return letter == 's' ? 's' : letter == 'd' ? 'i' : letter == 'c' ? 'c' : 'r';
    }
    return '\0';
}

template <class T>
constexpr char kind = std::is_same_v<T, char>     ? 'c'
                    : std::is_integral_v<T>       ? 'i'
                    : std::is_floating_point_v<T> ? 'r'
                                                  : 's';

template <class... Values>
constexpr bool fits(const char* format)
{
    return ((wanted_kind(format) == kind<Values>)&&...) && wanted_kind(format) == '\0';
}

// What a variadic formatter receives: "%ld" takes a long on every word size.
template <class T>
constexpr auto printable(const T& value)
{
    if constexpr (kind<T> == 'i') return static_cast<long>(value);
    else if constexpr (kind<T> == 's') return static_cast<const char*>(value);
    else return value;
}

}  // namespace xel
