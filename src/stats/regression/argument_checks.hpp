// What the public functions ask of their arguments, and the option letters of their workers.
#pragma once

#include <cstring>

#include "frame/finite.hpp"
#include "frame/report.hpp"
#include "stats/regression/observations.hpp"
#include "xel/types.h"

namespace xel::stats {

// The first element below 0, or n; there is none in an array that isn't given. A NaN counts as negative.
template <class T>
Integer first_negative(Integer n, const T x[])
{
    Integer i = x == nullptr ? n : 0;
    while (i < n && x[i] >= 0) ++i;
    return i;
}

// Reports the first weight that is negative. The messages of some functions show the bound as 0, those of others as
// 0.0.
inline bool weights_usable(const Report& report, Integer n, const double wt[], const char* bound = "0.0",
                           const char* name = "wt[%3ld]")
{
    const Integer i = first_negative(n, wt);
    return i == n || report.at_least(Text(name, i), wt[i], 0.0, bound);
}

// Reports the first element that is negative in the selection of variables.
inline bool selection_usable(const Report& report, Integer m, const Integer sx[], const char* name = "sx[%3ld]")
{
    const Integer j = first_negative(m, sx);
    return j == m || report.at_least(Text(name, j), sx[j], 0);
}

// Infinities and NaNs in the data are named before a result comes of them that tells something else. What takes no part
// may hold anything.
inline bool data_usable(const Report& report, const char* name, std::ptrdiff_t n, const double x[],
                        const double weights[] = nullptr)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (!is_finite(x[i]) && (weights == nullptr || weights[i] > 0.0))
            return report.error<XE_REAL_ARRAY_CONS>(name, i, x[i], Text("%s[i] is finite", name)), false;
    return true;
}
inline bool data_usable(const Report& report, const char* name, const Observations& data)
{
    for (std::ptrdiff_t i = 0; i < data.n; ++i)
        for (std::ptrdiff_t j = 0; j < data.m && data.takes_part(i); ++j)
            if (data.has_variable(j) && !is_finite(data.x(i, j)))
                return report.error<XE_2D_REAL_ARRAY_CONS>(name, i, j, data.x(i, j), Text("%s[i][j] is finite", name)),
                       false;
    return true;
}

// Whether a worker's option is one of the letters, which are given in lower case.
inline bool is_letter(const char* option, const char* letters)
{
    const char letter = static_cast<char>(*option | 0x20);
    return *option != '\0' && std::strchr(letters, letter) != nullptr;
}

// The options of a type follow each other, as do their letters here, in lower case.
inline Integer option_of_letter(const char* letter, const char* letters, Integer first_option)
{
    if (!is_letter(letter, letters)) return Xel_NoOption;
    return first_option + static_cast<Integer>(std::strchr(letters, *letter | 0x20) - letters);
}

// M for a model with a constant or sums about the means, Z for none.
inline Xel_IncludeMean mean_letter(const char* option)
{
    return is_letter(option, "m") ? Xel_MeanInclude : is_letter(option, "z") ? Xel_MeanZero : Xel_NoOption;
}

}  // namespace xel::stats
