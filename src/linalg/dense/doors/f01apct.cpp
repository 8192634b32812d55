// f01apc: the transformation of f01akc.
#include "linalg/dense/elementary_reduction.hpp"
#include "xel/internal/f01.h"

// Passes the rows low to high, counted from 1, on as a range from 0 with its end excluded: 2 and 5
// become {1, 5}.
void f01apc(Integer n, Integer low, Integer high, const Integer intch[], const double h[], Integer tdh, double v[],
            Integer tdv)
{
    xel::form_elimination_factor(n, {low - 1, high}, intch, {h, tdh}, {v, tdv});
}
