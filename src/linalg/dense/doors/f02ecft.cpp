// f02ecf: as f02ecc, with real and imaginary parts in arrays of their own.
#include <cstdint>

#include "linalg/dense/selected_eigenvectors.hpp"
#include "xel/internal/f02.h"

// Turns the arguments into a selection, and info receives its outcome as a number. m is 0 from the
// start, so a refused call leaves a defined count. The unnamed arrays are not used, though lwork
// is still checked.
void f02ecf(const char* crit, Integer n, double a[], Integer tda, double wl, double wu, Integer mest, Integer* m,
            double wr[], double wi[], double vr[], Integer ldvr, double vi[], Integer ldvi, double[], Integer lwork,
            Integer[], Boolean[], Integer* info)
{
    *m = 0;
    const xel::SelectionLetter criterion(crit);
    // The numbers are argument positions. The product is formed in 64 bits: n = 50000 needs
    // 2500200000.
    const xel::Check check = criterion.check(n, tda, wl, wu, mest)
                                 .stride(12, ldvr, mest)
                                 .stride(14, ldvi, mest)
                                 .stride(16, lwork, (std::int64_t{n} + 4) * n);
    *info =
        static_cast<Integer>(check != 0 ? xel::SelectionOutcome::refused
                                        : xel::select_eigenvectors<double>({criterion.by_modulus, wl, wu}, n, {a, tda},
                                                                           mest, m, {wr, wi}, {vr, ldvr, vi, ldvi}));
}
