// What a function leaves behind, for workers that do the work of another function under other arguments: each gets
// copies of the same data, and the two have to leave the same numbers, to the last bit.
//     EXPECT_EQ(left_by(worker, n, x, Out(n)), left_by(twin, x, n, Out(n), ErrorRecord()));
#pragma once

#include <cstdio>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "support/error_record.hpp"

namespace xel::test {

// An array whose elements count afterwards, all 0 or as given before. A plain vector is only read, or working space.
template <class T = double>
struct Out {
    explicit Out(std::size_t n) : elements(n) {}
    explicit Out(std::vector<T> before) : elements(std::move(before)) {}
    std::vector<T> elements;
};

// The numbers that a function returned, then those in each Out and the codes of error records, in their order.
using Left = std::vector<std::string>;

inline void keep_number(Left& left, double value)
{
    char text[32];
    std::snprintf(text, sizeof text, "%.17g", value);  // tells any two apart, and -0 from 0
    left.emplace_back(text);
}
inline void keep_number(Left& left, Complex value)
{
    keep_number(left, value.re);
    keep_number(left, value.im);
}

template <class T>
void keep(Left&, const T&)
{
}
template <class T>
void keep(Left& left, const Out<T>& array)
{
    for (const T& element : array.elements) keep_number(left, element);
}
inline void keep(Left& left, const ErrorRecord& fail) { keep_number(left, fail.code); }

template <class T>
T hand_over(T& scalar)
{
    return scalar;
}
template <class T>
T* hand_over(std::vector<T>& array)
{
    return array.data();
}
template <class T>
T* hand_over(Out<T>& array)
{
    return array.elements.data();
}
inline XelError* hand_over(ErrorRecord& fail) { return &fail; }

template <class Function, class... Arguments>
Left left_by(Function function, Arguments... arguments)
{
    Left left;
    if constexpr (std::is_void_v<decltype(function(hand_over(arguments)...))>) function(hand_over(arguments)...);
    else keep_number(left, function(hand_over(arguments)...));
    (keep(left, arguments), ...);
    return left;
}

// The same of results that are there already.
template <class... Arrays>
Left left_of(const Arrays&... arrays)
{
    Left left;
    (keep(left, arrays), ...);
    return left;
}

// What the right function leaves, where its results are known.
inline Left numbers(std::initializer_list<double> values) { return left_of(Out(std::vector(values))); }

}  // namespace xel::test
