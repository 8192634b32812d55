#include "random/generator.hpp"

constinit thread_local xel::Generator xel::thread_generator;

#if defined(__x86_64__) || defined(__i386__)

namespace {

[[gnu::target("avx2")]] void refill_wide(xel::Generator& generator) { generator.refill_here(); }

}  // namespace

void xel::Generator::refill()
{
    if (__builtin_cpu_supports("avx2")) refill_wide(*this);
    else refill_here();
}

#else

void xel::Generator::refill() { refill_here(); }

#endif
