// c06fpx: the kernel of c06fpc.
#include "fourier/transform.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// The factor list is ignored. failword is written only when memory runs out, so the caller must
// clear it beforehand.
void c06fpx(double x[], Integer m, Integer n, const Integer*, Integer, const double trig[], Integer* failword)
{
    CallTransform transform(Values::real, n, m, trig);
    if (transform) transform->real_to_hermitian(m, x, unitary_scale(n));
    else *failword = XE_ALLOC_FAIL;
}
