// Tukey's compound smoothers of running medians, for more than six values in place.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::stats {

// Medians of 3 until nothing changes, plateaus of two split, and weighted means of three. In linear time, which the
// repeated passes would not be: each flips an alternating sequence, and settles only its ends.
class RootSmoother {
public:
    struct Work {
        double* values;  // n elements
        Integer *reach, *queues[2];
    };
    RootSmoother(Integer n, const Work& work) : n_(n), work_(work) {}
    void smooth(double y[]) const;

private:
    void find_root(double y[]) const;

    std::ptrdiff_t n_;
    Work work_;
};

// Medians of 4, 2, 5 and 3, and weighted means of three.
void smooth_by_spans(Integer n, double y[]);

}  // namespace xel::stats
