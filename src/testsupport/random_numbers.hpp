// The random numbers of test programs: x := 11^13 x modulo 2^48. The state is the caller's array of four 12-bit seeds,
// the most significant first, so that the same seeds give the same matrices everywhere.
#pragma once

#include "xel/types.h"

namespace xel::testsupport {

// The next number, in [0, 1).
double next_uniform(Integer seed[]);

// Distributions of real numbers: 1 uniform on [0, 1), 2 uniform on [-1, 1), 3 standard normal. Any other draws nothing
// and gives the largest number.
double next_real(Integer distribution, Integer seed[]);

// Distributions of complex numbers: 1 and 2 each part uniform on [0, 1) or [-1, 1); 3 in the unit disc, what falls
// outside being moved to its rim; 4 each part standard normal; 5 uniform on the unit circle.
inline bool is_complex_distribution(Integer distribution) { return distribution >= 1 && distribution <= 5; }
Complex next_complex(Integer distribution, Integer seed[]);

// A number between limits, or normal with mean from and standard deviation to.
struct Range {
    double from, to;

    double draw(Integer distribution, Integer seed[]) const
    {
        const double x = next_real(distribution, seed);
        if (distribution < 2) return from + (to - from) * x;
        if (distribution == 2) return 0.5 * (from + to + (to - from) * x);
        return from + to * x;
    }
};

}  // namespace xel::testsupport
