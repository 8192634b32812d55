// g05cfc: saves the calling thread's generator.
#include "random/saved_state.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

void g05cfc(Integer istate[9], double xstate[4])
{
    save(this_thread_generator(), istate + 1, xstate + 1);
    // The pieces must be saved first, and the sum stored before the check value that depends on
    // it.
    istate[0] = static_cast<Integer>(check_sum(istate));
    xstate[0] = check_value(istate[0], xstate);
}
