// c06eac: transforms one real sequence.
#include "fourier/one_sequence.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// A length that is refused ends the call before x is touched; otherwise the scaled transform
// overwrites x.
void c06eac(Integer n, double x[], XelError* fail)
{
    const xel::Report report("c06eac", fail);
    const SequenceLength length(report, n);
    if (!length) return;

    OneSequence(Values::real, length).real_to_hermitian(x, unitary_scale(n));
    report.success();
}
