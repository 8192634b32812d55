// f02gcc: the eigenvalues of a complex matrix, and the eigenvectors of those in a range.
#include <algorithm>

#include "linalg/dense/selected_eigenvectors.hpp"
#include "xel/f02.h"

// Checks the arguments one after another, stops at the first bad one, and otherwise lets the
// shared selection work on a and report its outcome. m is set to 0 first, so it is defined on each
// early return.
void f02gcc(Xel_EigenSelect crit, Integer n, Complex a[], Integer tda, double wl, double wu, Integer mest, Integer* m,
            Complex w[], Complex v[], Integer tdv, XelError* fail)
{
    const xel::Report report("f02gcc", fail);
    *m = 0;
    if (!report.one_of("crit", crit, {Xel_Select_Modulus, Xel_Select_RealPart}) || !report.at_least("n", n, 0)) return;
    if (tda < std::max<Integer>(1, n)) return report.error<XE_INT_2>("tda", tda, "n", n, "tda >= max (1,n)");
    if (!report.above("wu", wu, "wl", wl) || !report.at_least("mest", mest, 1)) return;
    // mest is known to be at least 1 here, so comparing with mest alone is enough.
    if (tdv < mest) return report.error<XE_2_INT_ARG_LT>("tdv", tdv, "mest", mest, "tdv", "MAX(1,mest)");

    xel::report_selection(report, xel::select_eigenvectors<Complex>({crit == Xel_Select_Modulus, wl, wu}, n, {a, tda},
                                                                    mest, m, xel::Eigenvalues(w), {v, tdv}));
}
