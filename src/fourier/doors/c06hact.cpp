// c06hac: sine transforms of many sequences.
#include "fourier/extension.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Each row of x holds only the n - 1 inner elements; the zeros at both ends are implied.
void c06hac(Integer m, Integer n, double x[], const double trig[], XelError* fail)
{
    const xel::Report report("c06hac", fail);
    if (!accepts(report, m, n, trig)) return;

    const std::ptrdiff_t length = n - 1;
    const auto extend = [&](std::ptrdiff_t row, double* odd) {
        odd[0] = odd[n] = 0.0;
        for (std::ptrdiff_t j = 1; j < n; ++j) {
            odd[j] = x[row * length + j - 1];
            // For n = 4, a row a, b, c is continued as 0, a, b, c, 0, -c, -b, -a.
            odd[2 * std::ptrdiff_t{n} - j] = -odd[j];
        }
    };
    const auto take = [&](std::ptrdiff_t row, const double* z) {
        // An odd sequence has a purely imaginary transform, whose part k is stored at 2 n - k.
        for (std::ptrdiff_t k = 1; k < n; ++k) x[row * length + k - 1] = -z[2 * std::ptrdiff_t{n} - k];
    };
    if (!transform_extended(m, n, extend, take)) return report.out_of_memory();
    report.success();
}
