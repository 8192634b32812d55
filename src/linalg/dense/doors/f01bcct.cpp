// f01bcc: reduces a Hermitian matrix to real tridiagonal form and finds the unitary transformation.
#include <limits>

#include "frame/workspace.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/internal/f01.h"

void f01bcc(Integer n, Complex a[], Integer tda, double d[], double e[], double[], double[])
{
    const xel::Workspace<Complex> work(n, 2);
    if (work) xel::reduce_to_tridiagonal_form<Complex>(n, a, tda, d, e, work, work + n);
    else std::fill_n(d, n, std::numeric_limits<double>::quiet_NaN());
}
