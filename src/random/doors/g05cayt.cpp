// g05cay: rebuilds the batch of uniforms from the state that the stream began with, or moves it on.
#include "random/generator.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

void g05cay(Boolean reinit)
{
    Generator& generator = this_thread_generator();
    if (reinit) generator.rebuild();
    else generator.refill();
}
