// c06ebc: transforms one Hermitian sequence.
#include "fourier/one_sequence.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Overwrites x with its real transform, scaled by unitary_scale(n); a refused length leaves x as
// it was.
void c06ebc(Integer n, double x[], XelError* fail)
{
    const xel::Report report("c06ebc", fail);
    const SequenceLength length(report, n);
    if (!length) return;

    OneSequence(Values::real, length).hermitian_to_real(x, unitary_scale(n));
    report.success();
}
