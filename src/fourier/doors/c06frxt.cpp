// c06frx: the kernel of c06frc.
#include "fourier/transform.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// The factor list is ignored. failword is written only when memory runs out, in which case x and y
// are untouched; success does not clear it.
void c06frx(double x[], double y[], Integer m, Integer n, const Integer*, Integer, const double trig[],
            Integer* failword)
{
    CallTransform transform(Values::complex, n, m, trig);
    if (transform) transform->complex_to_complex(m, {x, y}, unitary_scale(n));
    else *failword = XE_ALLOC_FAIL;
}
