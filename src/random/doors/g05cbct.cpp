// g05cbc: seeds the calling thread's generator.
#include "random/generator.hpp"
#include "xel/g05.h"

void g05cbc(Integer seed) { xel::this_thread_generator().seed(seed); }
