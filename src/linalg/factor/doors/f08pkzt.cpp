// f08pkz: an eigenvector of a real Hessenberg matrix by inverse iteration.
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "xel/internal/f08.h"

// Finds one left or right eigenvector for the eigenvalue (wr, wi) and sets info to 1 if the
// iteration does not converge.
void f08pkz(Boolean rightv, Boolean noinit, Integer n, const double h[], Integer ldh, double wr, double wi, double vr[],
            double vi[], double b[], Integer, double[], double eps3, double smlnum, double, Integer* info)
{
    // A real eigenvalue has a real vector, so a null pointer takes the place of vi.
    const bool converged = xel::iterate_inversely<double>(rightv ? RightSide : LeftSide, n, {h, ldh}, {wr, wi},
                                                          {eps3, smlnum}, !noinit, vr, wi != 0.0 ? vi : nullptr, b);
    *info = converged ? 0 : 1;
}
