// c06hbc: cosine transforms of many sequences.
#include "fourier/extension.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Each row of x holds n + 1 elements, both ends included.
void c06hbc(Integer m, Integer n, double x[], const double trig[], XelError* fail)
{
    const xel::Report report("c06hbc", fail);
    if (!accepts(report, m, n, trig)) return;

    const std::ptrdiff_t length = std::ptrdiff_t{n} + 1;
    const auto extend = [&](std::ptrdiff_t row, double* even) {
        std::copy_n(x + row * length, length, even);
        // The ends are not repeated: for n = 4, a, b, c, d, e gains d, c, b.
        std::reverse_copy(even + 1, even + n, even + length);
    };
    // An even sequence has a real transform, so elements 0 to n hold all of it.
    const auto take = [&](std::ptrdiff_t row, const double* z) { std::copy_n(z, length, x + row * length); };
    if (!transform_extended(m, n, extend, take)) return report.out_of_memory();
    report.success();
}
