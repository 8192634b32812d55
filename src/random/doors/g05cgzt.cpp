// g05cgz: sets the calling thread's generator from the arrays of a saved state.
#include "random/generator.hpp"
#include "xel/internal/g05.h"

namespace {

// Unsigned, so that pieces of any size and sign wrap around.
std::uint64_t join(const Integer* first, const Integer* last)
{
    std::uint64_t value = 0;
    for (; first != last; ++first) value = (value << 12) + static_cast<std::uint64_t>(*first);
    return value;
}

}  // namespace

void g05cgz(const Integer* pieces, const double* values)
{
    xel::Generator& generator = xel::this_thread_generator();
    generator.start(2 * join(pieces, pieces + 5));
    generator.spare[0] = static_cast<Integer>(join(pieces + 5, pieces + 8));
    generator.carried_normal = values[0];
    generator.carried_uniform = values[1];
    generator.carried_gamma = values[2];
}
