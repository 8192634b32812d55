// g05cbc: seeds the calling thread's generator.
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05cbc(Integer seed) { this_thread_generator().seed(seed); }
