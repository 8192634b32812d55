// c06gqc: conjugates many Hermitian sequences.
#include "fourier/conjugate.hpp"
#include "fourier/many_sequences.hpp"
#include "xel/c06.h"

// Changes all m rows in place, and needs no table since nothing is transformed.
void c06gqc(Integer m, Integer n, double x[], XelError* fail)
{
    const xel::Report report("c06gqc", fail);
    if (!xel::fourier::has_shape(report, m, n)) return;
    xel::fourier::conjugate_half_complex(m, n, x);
    report.success();
}
