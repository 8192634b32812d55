// The choice of the vector unit for code that is written for each of them (see each_vector_unit.inc).
#pragma once

#include <atomic>

namespace xel {

// For tests, which show that results don't depend on the unit: the vectors to use, if the processor has them, in
// doubles.
inline std::atomic<int> chosen_vector_width{0};

// 8, 4 or 2 doubles.
inline int vector_width()
{
#if defined(__x86_64__) || defined(__i386__)
    const int chosen = chosen_vector_width.load(std::memory_order_relaxed);
    const bool widest =
        __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vl");
    // Processors of family 19h split the widest vectors in two, and gain nothing by them.
    if (widest && (chosen == 8 || (chosen == 0 && !__builtin_cpu_is("amdfam19h")))) return 8;
    if (chosen != 2 && __builtin_cpu_supports("avx2")) return 4;
#endif
    return 2;
}

}  // namespace xel
