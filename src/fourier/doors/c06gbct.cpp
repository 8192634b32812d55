// c06gbc: conjugates one Hermitian sequence.
#include "fourier/conjugate.hpp"
#include "frame/report.hpp"
#include "xel/c06.h"

// Treats x as a single row; n below 1 is reported and leaves x unchanged.
void c06gbc(Integer n, double x[], XelError* fail)
{
    const xel::Report report("c06gbc", fail);
    if (!report.at_least("n", n, 1)) return;
    xel::fourier::conjugate_half_complex(1, n, x);
    report.success();
}
