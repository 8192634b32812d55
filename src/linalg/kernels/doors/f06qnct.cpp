// f06qnc and f06qnz: permute rows or columns of an upper triangular matrix cyclically; it becomes upper Hessenberg.
#include <algorithm>
#include <utility>

#include "linalg/kernels/options.hpp"
#include "linalg/kernels/qr_updates.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"
#include "xel/internal/f06.h"

void f06qnc(SideOption side, Integer n, Integer k1, Integer k2, double s[], double a[], Integer tda)
{
    const xel::TriangularFactor<double> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) {
        // The last row climbs to the first place.
        for (std::ptrdiff_t k = r.last - 1; k >= r.first; --k) {
            xel::exchange(n - 1 - k, r.row(k, k + 1), r.row(k + 1, k + 1));
            s[k] = std::exchange(r(k, k), 0.0);
        }
    } else if (side == RightSide) {
        // The first column goes to the last place, row by row.
        for (std::ptrdiff_t i = 0; i <= r.last; ++i) {
            if (i > r.first) s[i - 1] = std::exchange(r(i, i), 0.0);
            double* const from = &r(i, std::max(i, r.first));
            std::rotate(from, from + 1, &r(i, r.last) + 1);
        }
    }
}

void f06qnz(const char* side, Integer n, Integer k1, Integer k2, double s[], double a[], Integer tda)
{
    f06qnc(xel::side_letter(side), n, k1, k2, s, a, tda);
}
