// f08pew, f08pew_f: multiply a matrix by a reflector.
#include "linalg/factor/reflectors.hpp"
#include "xel/internal/f08.h"

namespace {

// Multiplies c by the reflector given by v and tau. Either case of 'l' means from the left, and
// every other letter means from the right without an error. The entry points differ only in their
// view of c.
void apply(const char* side, Integer m, Integer n, const double v[], double tau, const xel::MatrixView<double>& c)
{
    xel::apply_reflector<double>((*side | 0x20) == 'l' ? LeftSide : RightSide, m, n, v, tau, c);
}

}  // namespace

void f08pew(const char* side, Integer m, Integer n, const double v[], double tau, double c[], Integer ldc, double[])
{
    apply(side, m, n, v, tau, {c, ldc});
}

void f08pew_f(const char* side, Integer m, Integer n, const double v[], double tau, double c[], Integer ldc, double[],
              Integer)
{
    apply(side, m, n, v, tau, {c, 1, ldc});
}
