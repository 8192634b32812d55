// c06eaz: how a length is taken apart for a transform in place.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

// Factors n through find and copies the three factor lists and the square-root part out to the
// caller. When find reports an error, fail->code is set and the output arrays keep their old
// contents.
void c06eaz(Integer n, Integer maxprime, Integer maxradix, Integer pass_factors[21], Integer perm_factors[21],
            Integer* square_root_part, Integer free_factors[21], XelError* fail)
{
    xel::fourier::InPlaceFactors factors;
    fail->code = factors.find(n, maxprime, maxradix);
    if (fail->code != XE_NOERROR) return;

    // Copies the terminating zero too, so an empty list still writes one element.
    const auto copy_list = [](const Integer* from, Integer* to) {
        while ((*to++ = *from++) != 0) continue;
    };
    copy_list(factors.passes, pass_factors);
    copy_list(factors.permutation, perm_factors);
    copy_list(factors.free, free_factors);
    *square_root_part = factors.square_root;
}
