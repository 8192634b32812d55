// f01lzw, f01lzx, f01lzy, f01lzz: plane rotations that are kept as their tangents.
#include <cmath>

#include "linalg/kernels/rotation_sequences.hpp"
#include "xel/internal/f01.h"

// Keeps a rotation as the single number t = s / c and recovers the pair from it, with the extreme
// sizes handled apart so that t * t can't overflow. For t = 0.75 the pair is c = 0.8 and s = 0.6.
// A tangent of size big stands for c = 0.
void f01lzw(double t, double* c, double* s, double sqteps, double rsqtps, double big)
{
    const double size = std::fabs(t);
    if (size < sqteps) {
        *c = 1.0;
        *s = t;
    } else if (size > rsqtps) {
        *c = size < big ? 1.0 / size : 0.0;
        *s = std::copysign(1.0, t);
    } else {
        *c = 1.0 / std::sqrt(1.0 + t * t);
        *s = *c * t;
    }
}

void f01lzx(Integer n, const double c[], const double s[], double x[])
{
    // Runs from the end, so each turn takes in the x[j] that the turn before has changed; c[0] and
    // s[0] are not used.
    for (Integer j = n - 1; j > 0; --j) xel::turn({c[j], s[j]}, x[j - 1], x[j]);
}

void f01lzy(Integer n, double c, double s, double x[], double y[])
{
    for (Integer i = 0; i < n; ++i) xel::turn({c, s}, x[i], y[i]);
}

double f01lzz(double a, double b, double small, double big)
{
    const double above = std::fabs(b), below = std::fabs(a);
    if (above == 0.0 || (below >= 1.0 && above < small * below)) return 0.0;
    // a = 0 ends here too, so the division below has no zero divisor.
    if (below <= small * above) return std::copysign(std::fabs(big), b);
    return b / a;
}
