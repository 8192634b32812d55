// y90waf_f: whether two characters are equal or 32 places apart.
#include <cstdlib>

#include "xel/internal/y90.h"

Integer y90waf_f(const char* a, const char* b)
{
    const int distance = static_cast<unsigned char>(*a) - static_cast<unsigned char>(*b);
    return distance == 0 || std::abs(distance) == 32;
}
