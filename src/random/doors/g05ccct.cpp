// g05ccc: seeds the calling thread's generator from the clock.
#include <atomic>

#include "random/generator.hpp"
#include "xel/frame.h"
#include "xel/g05.h"

using namespace xel::random;

namespace {

std::atomic<Integer> last_seed{0};

// The time in seconds, or the successor of the last seed if that has been reached already, so that no two calls in one
// process get the same.
Integer next_seed(Integer now)
{
    Integer last = last_seed.load(), seed;
    do seed = now > last ? now : (last + 1u) & 0x7fffffff;
    while (!last_seed.compare_exchange_weak(last, seed));
    return seed;
}

}  // namespace

void g05ccc() { this_thread_generator().seed(next_seed(x05aac())); }
