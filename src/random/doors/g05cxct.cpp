// g05cxc: resets the calling thread's generator to the state in which every thread begins.
#include "random/generator.hpp"
#include "xel/g05.h"

void g05cxc() { xel::this_thread_generator() = xel::Generator(); }
