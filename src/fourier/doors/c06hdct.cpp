// c06hdc: quarter-wave cosine transforms of many sequences.
#include "fourier/quarter_wave.hpp"
#include "xel/c06.h"

void c06hdc(Xel_TransformDirection direct, Integer m, Integer n, double x[], const double trig[], XelError* fail)
{
    const xel::Report report("c06hdc", fail);
    xel::fourier::quarter_wave(report, xel::fourier::Wave::cosine, direct, m, n, x, trig);
}
