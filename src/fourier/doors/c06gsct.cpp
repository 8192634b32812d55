// c06gsc: unpacks many Hermitian sequences to complex ones.
#include "fourier/half_complex.hpp"
#include "fourier/many_sequences.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Each row of n packed values becomes n real and n imaginary parts, so u and v each need m * n
// elements.
void c06gsc(Integer m, Integer n, const double x[], double u[], double v[], XelError* fail)
{
    const xel::Report report("c06gsc", fail);
    if (!has_shape(report, m, n)) return;
    for (std::ptrdiff_t row = 0; row < m; ++row) {
        const HalfComplex<const double> packed{x + row * n, 1, n};
        for (std::ptrdiff_t k = 0; k < n; ++k) {
            // For n = 4 and a row a, b, c, d, element 1 is b + id and element 3 its conjugate.
            const Root z = packed.get(k);
            u[row * n + k] = z.re;
            v[row * n + k] = z.im;
        }
    }
    report.success();
}
