// g05ezc: a multivariate normal vector from its reference vector.
#include <algorithm>

#include "random/standard_normal.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05ezc(double z[], const double r[])
{
    Generator& generator = this_thread_generator();
    const Integer n = static_cast<Integer>(r[0]);
    const double* const mean = r + 1;
    std::copy_n(mean, n, z);

    // The factor is packed by rows, each starting at its diagonal, so row i has n - i elements:
    // for n = 3 the rows start at offsets 0, 3 and 5.
    const double* row = mean + n;
    for (Integer i = 0; i < n; row += n - i, ++i) {
        const double deviate = standard_normal(generator);
        for (Integer j = i; j < n; ++j) z[j] += deviate * row[j - i];
    }
}
