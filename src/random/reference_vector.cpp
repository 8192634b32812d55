/*
 * Turns running sums into a searchable reference vector: it scales them by the last one, then
 * fills the index in a single pass.
 */
#include "random/reference_vector.hpp"

namespace xel::random {

void finish_reference_vector(std::int64_t offset, std::ptrdiff_t first, double r[], std::ptrdiff_t length)
{
    const std::ptrdiff_t entries = first - 3;
    r[0] = static_cast<double>(entries);
    r[1] = offset + (offset < 0 ? -0.5 : 0.5);

    const double total = r[length - 1];
    for (std::ptrdiff_t q = first; q <= length; ++q) r[q - 1] /= total;

    // Neither q nor fraction ever moves back. Cumulative values 0.2, 0.7, 1 from position 5 with
    // two entries store 5.5 and 6.5.
    std::ptrdiff_t q = first;
    double fraction = 0.0;
    for (std::ptrdiff_t j = 0; j < entries; ++j) {
        while (q < length && fraction >= r[q - 1]) ++q;
        r[2 + j] = q + 0.5;
        fraction += 1.0 / entries;
    }
}

}  // namespace xel::random
