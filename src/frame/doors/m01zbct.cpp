// m01zbc: checks a permutation.
#include "frame/permutation.hpp"
#include "xel/m01.h"

// Status 1 means bad bounds, and iperm isn't read then; otherwise check_permutation's result is
// the status.
void m01zbc(Integer iperm[], Integer m1, Integer m2, Integer* status)
{
    if (m1 < 1 || m1 > m2) *status = 1;
    else *status = static_cast<Integer>(xel::check_permutation(iperm + m1 - 1, m2 - m1 + 1, m1));
}
