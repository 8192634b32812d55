// f01atc, f01aty_f: balance a matrix.
#include "linalg/factor/balancing.hpp"
#include "xel/internal/f01.h"

namespace xel {

// A range of one row doesn't occur: an eigenvalue that is left alone counts as isolated.
static void balance_by_radix(Integer n, Integer ib, const MatrixView<double>& a, Integer* low, Integer* high,
                             double d[])
{
    const ActiveRange active = balance({true, ib > 1, true, static_cast<double>(ib)}, n, a, d);
    *low = static_cast<Integer>(active.first + 1);
    *high = static_cast<Integer>(active.end - active.first > 1 ? active.end : active.first);
}

}  // namespace xel

void f01atc(Integer n, Integer ib, double a[], Integer tda, Integer* low, Integer* high, double d[])
{
    xel::balance_by_radix(n, ib, {a, tda}, low, high, d);
}
void f01aty_f(Integer n, Integer ib, double a[], Integer lda, Integer* low, Integer* high, double d[])
{
    xel::balance_by_radix(n, ib, {a, 1, lda}, low, high, d);
}
