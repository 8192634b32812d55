// g05cxc: resets the calling thread's generator to the state in which every thread begins.
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05cxc() { this_thread_generator() = Generator(); }
