// get_bg05ca: the values that g05ddc and g05dgc carry from call to call.
#include "random/generator.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

Xel_RandomPair get_bg05ca()
{
    const Generator& generator = this_thread_generator();
    return {generator.carried_uniform, generator.carried_gamma};
}
