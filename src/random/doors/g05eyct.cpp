// g05eyc: a variate from a reference vector.
#include <cstddef>
#include <cstdint>

#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

Integer g05eyc(const double r[])
{
    const double u = this_thread_generator().next();
    // Entry j holds the first position whose cumulative value exceeds j/m, so the search can't
    // start too late: with m = 4, u = 0.6 gives entry 2.
    const auto entry = static_cast<std::ptrdiff_t>(u * r[0]);
    auto position = static_cast<std::ptrdiff_t>(r[2 + entry]);
    while (u > r[position - 1]) ++position;
    return static_cast<Integer>(position + static_cast<std::int64_t>(r[1]));
}
