// g05cfz: writes the calling thread's generator into the arrays of a saved state.
#include "random/generator.hpp"
#include "xel/internal/g05.h"

void g05cfz(Integer* pieces, double* values)
{
    const xel::Generator& generator = xel::this_thread_generator();

    // States are even.
    std::uint64_t half = generator.last_state() / 2;
    for (int i = 5; i-- > 0; half >>= 12) pieces[i] = half & 0xfff;
    Integer spare = generator.spare[0];
    for (int i = 8; i-- > 5; spare /= 4096) pieces[i] = spare % 4096;

    values[0] = generator.carried_normal;
    values[1] = generator.carried_uniform;
    values[2] = generator.carried_gamma;
}
