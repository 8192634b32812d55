// c06frc: transforms many complex sequences of one length.
#include "fourier/many_sequences.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Transforms the m sequences with real parts in x and imaginary parts in y, in place. A bad
// argument or lack of memory returns before either array is changed.
void c06frc(Integer m, Integer n, double x[], double y[], const double trig[], XelError* fail)
{
    const xel::Report report("c06frc", fail);
    if (!has_shape(report, m, n) || !has_table(report, "n", n, "trig", trig)) return;

    CallTransform transform(Values::complex, n, m, trig);
    if (!transform) return report.out_of_memory();
    transform->complex_to_complex(m, {x, y}, unitary_scale(n));
    report.success();
}
