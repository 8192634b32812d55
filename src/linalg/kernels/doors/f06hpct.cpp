// f06hpc: applies a plane rotation with a complex cosine to two complex vectors.
#include "frame/real_or_complex.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/f06.h"

namespace {

template <class Cosine, class Sine>
void rotate(Integer n, xel::Strided<Complex> x, xel::Strided<Complex> y, Cosine c, Sine s)
{
    xel::walk(n, x, y, [=](Complex& a, Complex& b) {
        const Complex old = a;
        a = c * a + s * b;
        b = xel::conjugate(c) * b - xel::conjugate(s) * old;
    });
}

}  // namespace

void f06hpc(Integer n, Complex x[], Integer incx, Complex y[], Integer incy, Complex c, Complex s)
{
    const xel::Strided<Complex> xs(x, n, incx), ys(y, n, incy);
    if (s == Complex{0.0, 0.0} && c == Complex{1.0, 0.0}) return;
    // Zero parts are left out, so that they can't turn an infinity into a NaN.
    if (c.im == 0.0 && s.im == 0.0) rotate(n, xs, ys, c.re, s.re);
    else if (c.im == 0.0) rotate(n, xs, ys, c.re, s);
    else if (s.im == 0.0) rotate(n, xs, ys, c, s.re);
    else rotate(n, xs, ys, c, s);
}
