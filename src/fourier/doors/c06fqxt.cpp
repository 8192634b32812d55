// c06fqx: the kernel of c06fqc.
#include "fourier/transform.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// The factor list is ignored. failword is written only when memory runs out, so the caller must
// clear it beforehand.
void c06fqx(double x[], Integer m, Integer n, const Integer*, Integer, const double trig[], Integer* failword)
{
    CallTransform transform(Values::real, n, m, trig);
    if (transform) transform->hermitian_to_real(m, x, unitary_scale(n));
    else *failword = XE_ALLOC_FAIL;
}
