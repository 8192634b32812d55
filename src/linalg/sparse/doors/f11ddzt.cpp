// f11ddz, f11jdz: solve by symmetric successive over-relaxation.
#include "linalg/sparse/preconditioners.hpp"
#include "xel/internal/f11.h"

void f11ddz(Integer trans, Integer n, Integer, const double a[], const Integer[], const Integer icol[],
            const Integer istr[], const Integer idiag[], const double rdiag[], double omega, const double y[],
            double x[])
{
    const xel::sparse::Relaxation relaxation{n, a, icol, istr, rdiag, omega};
    // A trans other than 0 or 1 matches neither branch, so x keeps what it held.
    if (trans == 0) relaxation.solve(idiag, y, x);
    else if (trans == 1) relaxation.solve_transposed(idiag, y, x);
}

void f11jdz(Integer n, Integer, const double a[], const Integer icol[], const Integer istr[], const double rdiag[],
            double omega, const double u[], double v[])
{
    // The symmetric solve does without the places of the diagonal elements, so there is no idiag
    // among these arguments, unlike in f11ddz.
    xel::sparse::Relaxation{n, a, icol, istr, rdiag, omega}.solve_symmetric(u, v);
}
