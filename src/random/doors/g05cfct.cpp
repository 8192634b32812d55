// g05cfc: saves the calling thread's generator.
#include "random/saved_state.hpp"
#include "xel/internal/g05.h"

void g05cfc(Integer istate[9], double xstate[4])
{
    g05cfz(istate + 1, xstate + 1);
    istate[0] = static_cast<Integer>(xel::check_sum(istate));
    xstate[0] = xel::check_value(istate[0], xstate);
}
