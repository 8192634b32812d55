// f02gcf: as f02gcc, without reports.
#include <cstdint>

#include "linalg/dense/selected_eigenvectors.hpp"
#include "xel/internal/f02.h"

// Checks the arguments and passes the outcome of the selection on through ifail alone. Each failed
// check gives the same value, refused. The unnamed arrays are not used.
void f02gcf(const char* crit, Integer n, Complex a[], Integer tda, double wl, double wu, Integer mest, Integer* m,
            Complex w[], Complex v[], Integer tdv, Complex[], Integer lwork, double[], Integer[], Boolean[],
            Integer* ifail)
{
    *m = 0;
    const xel::SelectionLetter criterion(crit);
    // The numbers are argument positions. lwork must reach (n + 2) * n, which is 15 for n = 3.
    const xel::Check check =
        criterion.check(n, tda, wl, wu, mest).stride(11, tdv, mest).stride(13, lwork, (std::int64_t{n} + 2) * n);
    *ifail =
        static_cast<Integer>(check != 0 ? xel::SelectionOutcome::refused
                                        : xel::select_eigenvectors<Complex>({criterion.by_modulus, wl, wu}, n, {a, tda},
                                                                            mest, m, xel::Eigenvalues(w), {v, tdv}));
}
