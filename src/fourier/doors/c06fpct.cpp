// c06fpc: transforms many real sequences of one length.
#include "fourier/many_sequences.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Replaces the m real sequences in x by their half-complex transforms. Arguments and memory are
// checked before the first write, so a refusal leaves x unchanged.
void c06fpc(Integer m, Integer n, double x[], const double trig[], XelError* fail)
{
    const xel::Report report("c06fpc", fail);
    if (!has_shape(report, m, n) || !has_table(report, "n", n, "trig", trig)) return;

    CallTransform transform(Values::real, n, m, trig);
    if (!transform) return report.out_of_memory();
    transform->real_to_hermitian(m, x, unitary_scale(n));
    report.success();
}
