// s14acz_f: a sequence of scaled derivatives of psi.
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

// Checks x, n, kode and m in that order; the first bad one sets ierr to 1, 2, 3 or 4 and leaves
// ans untouched, while range failures give 5 or 6.
void s14acz_f(double x, Integer n, Integer kode, Integer m, double ans[], Integer* ierr)
{
    *ierr = x <= 0.0 ? 1 : n < 0 ? 2 : kode != 1 && kode != 2 ? 3 : m < 1 ? 4 : 0;
    if (*ierr != 0) return;
    const RangeOutcome range = scaled_psi_derivatives(x, n, kode == 2, m, ans);
    if (range != RangeOutcome::within) *ierr = range == RangeOutcome::underflow ? 5 : 6;
}
