// f08qlz_f: solves equations with a real Schur form.
#include <algorithm>

#include "linalg/factor/schur_conditions.hpp"
#include "xel/internal/f08.h"

void f08qlz_f(Boolean ltran, Boolean lreal, Integer n, const double t[], Integer ldt, const double b[], double w,
              double* scale, double x[], double work[], Integer* info)
{
    *info = 0;
    if (n == 0) return;
    int perturbed;
    if (lreal) {
        *scale = xel::solve_schur_equations(ltran != 0, n, {t, 1, ldt}, x, perturbed);
    } else {
        // The imaginary parts follow the real ones; in between they become pairs in the same place.
        std::copy_n(x, n, work);
        for (Integer k = 0; k < n; ++k) {
            x[2 * k + 1] = x[n + k];
            x[2 * k] = work[k];
        }
        *scale = xel::solve_bordered_schur_equations(ltran != 0, n, {t, 1, ldt}, b, w, reinterpret_cast<Complex*>(x),
                                                     perturbed);
        for (Integer k = 0; k < n; ++k) work[k] = x[2 * k + 1];
        for (Integer k = 0; k < n; ++k) x[k] = x[2 * k];
        std::copy_n(work, n, x + n);
    }
    *info = perturbed;
}
