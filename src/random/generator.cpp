#include "random/generator.hpp"

#include "frame/simd.hpp"

constinit thread_local xel::Generator xel::thread_generator;

void xel::Generator::refill()
{
    with_wide_vectors(true, [this] { refill_here(); });
}
