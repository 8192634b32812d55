// c06ecc: transforms one complex sequence.
#include "fourier/one_sequence.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Replaces real parts x and imaginary parts y together, scaled by unitary_scale(n); a refused
// length leaves both unchanged.
void c06ecc(Integer n, double x[], double y[], XelError* fail)
{
    const xel::Report report("c06ecc", fail);
    const SequenceLength length(report, n);
    if (!length) return;

    OneSequence(Values::complex, length).complex_to_complex(x, y, unitary_scale(n));
    report.success();
}
