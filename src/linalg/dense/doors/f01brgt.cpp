// f01brg, f01brh, f01brk, f01brl: copies between parts of rows of a column-major array and one vector.
#include <cstddef>

#include "xel/internal/f01.h"

// Calls move(element of a, element of b) for the elements of b in order: m of each row, from row start on.
template <class T, class U, class Move>
static void for_each_pair(T a[], Integer start, Integer m, Integer ld, U b[], Integer len, Move move)
{
    for (std::ptrdiff_t k = 0; k < len; ++k) move(a[start - 1 + k / m + k % m * ld], b[k]);
}

void f01brg(const double a[], Integer start, Integer m, Integer ld, double b[], Integer len)
{
    for_each_pair(a, start, m, ld, b, len, [](double from, double& to) { to = from; });
}
void f01brh(double a[], Integer start, Integer m, Integer ld, const double b[], Integer len)
{
    for_each_pair(a, start, m, ld, b, len, [](double& to, double from) { to = from; });
}
void f01brk(const Integer a[], Integer start, Integer m, Integer ld, Integer b[], Integer len)
{
    for_each_pair(a, start, m, ld, b, len, [](Integer from, Integer& to) { to = from; });
}
void f01brl(Integer a[], Integer start, Integer m, Integer ld, const Integer b[], Integer len)
{
    for_each_pair(a, start, m, ld, b, len, [](Integer& to, Integer from) { to = from; });
}
