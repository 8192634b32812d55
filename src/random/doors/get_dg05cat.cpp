// get_dg05ca: the value that g05fdc carries from call to call.
#include "random/generator.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

Xel_RandomCarry get_dg05ca() { return {this_thread_generator().carried_normal}; }
