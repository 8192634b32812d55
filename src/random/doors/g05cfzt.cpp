// g05cfz: writes the calling thread's generator into the arrays of a saved state.
#include "random/saved_state.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

void g05cfz(Integer* pieces, double* values) { save(this_thread_generator(), pieces, values); }
