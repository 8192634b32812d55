// y90ebc: a complex random number.
#include "testsupport/random_numbers.hpp"
#include "xel/y90.h"

// Remembers the last number per thread; an unknown dist returns it again, zero at first, and
// leaves seed alone.
Complex y90ebc(Integer dist, Integer seed[])
{
    static thread_local Complex last{0.0, 0.0};
    if (xel::testsupport::is_complex_distribution(dist)) last = xel::testsupport::next_complex(dist, seed);
    return last;
}
