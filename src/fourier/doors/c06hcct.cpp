// c06hcc: quarter-wave sine transforms of many sequences.
#include "fourier/quarter_wave.hpp"
#include "xel/c06.h"

void c06hcc(Xel_TransformDirection direct, Integer m, Integer n, double x[], const double trig[], XelError* fail)
{
    const xel::Report report("c06hcc", fail);
    xel::fourier::quarter_wave(report, xel::fourier::Wave::sine, direct, m, n, x, trig);
}
