/*
 * Gives each thread its constant-initialised generator, and the refill that runs when a batch is
 * used up.
 */
#include "random/generator.hpp"

#include "frame/simd.hpp"

namespace xel::random {

constinit thread_local Generator thread_generator;

void Generator::refill()
{
    with_wide_vectors(true, [this] { refill_here(); });
}

}  // namespace xel::random
