// f08jff, f08jff_f: the eigenvalues of a symmetric tridiagonal matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/tridiagonal_eigenproblem.hpp"
#include "xel/internal/f08.h"

// Checks n and passes d and e to the shared eigenvalue solver, whose result becomes info; the two
// entry points differ only in the refusal routine and the name they give it.
void f08jff(Integer n, double d[], double e[], Integer* info)
{
    if (xel::refuses("f08jff/dsterf", xel::Check().sizes(1, n), info)) return;
    *info = xel::tridiagonal_eigenvalues(n, d, e);
}

void f08jff_f(Integer n, double d[], double e[], Integer* info)
{
    if (xel::worker_refuses("F08JFF/DSTERF", xel::Check().sizes(1, n), info)) return;
    *info = xel::tridiagonal_eigenvalues(n, d, e);
}
