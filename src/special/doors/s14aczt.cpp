// s14acz_f: a sequence of scaled derivatives of psi.
#include <cmath>

#include "frame/machine.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

void s14acz_f(double x, Integer n, Integer kode, Integer m, double ans[], Integer* ierr)
{
    *ierr = x <= 0.0 ? 1 : n < 0 ? 2 : kode != 1 && kode != 2 ? 3 : m < 1 ? 4 : 0;
    if (*ierr != 0) return;

    // The highest order grows or decays like this power of 1/x.
    const double power = (static_cast<double>(n) + m) * std::log(x), limit = -std::log(xel::smallest);
    if (std::fabs(power) > limit) {
        *ierr = power > 0.0 ? 5 : 6;
        return;
    }
    for (Integer j = 0; j < m; ++j) {
        const double order = static_cast<double>(n) + j;
        ans[j] = order == 0.0 && kode == 2 ? xel::log_minus_psi(x) : xel::scaled_psi_derivative(order, x);
    }
}
