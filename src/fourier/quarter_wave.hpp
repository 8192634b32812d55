// The quarter-wave cosine transform of many sequences. The sine transform is the same on reversed sequences, with every
// other sign changed.
#pragma once

#include "frame/report.hpp"
#include "xel/types.h"

namespace xel::fourier {

enum class Wave { sine, cosine };

// The whole of c06hcc and c06hdc but for their names.
void quarter_wave(const Report& report, Wave wave, Xel_TransformDirection direct, Integer m, Integer n, double* x,
                  const double* trig);

}  // namespace xel::fourier
