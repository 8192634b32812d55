// g05cgz: sets the calling thread's generator from the arrays of a saved state.
#include "random/saved_state.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

void g05cgz(const Integer* pieces, const double* values) { restore(this_thread_generator(), pieces, values); }
