// f04lef: solves equations with a factorised tridiagonal matrix.
#include <cstdlib>

#include "linalg/factor/tridiagonal_lu.hpp"
#include "xel/internal/f04.h"

// Wraps the caller's arrays as a TridiagonalLu and solves in y. The size of job picks the system,
// and a negative sign allows perturbation: -2 is the transposed system, perturbed by tol.
void f04lef(Integer job, Integer n, const double a[], const double b[], const double c[], const double d[],
            const Integer in[], double y[], double* tol, Integer* ifail)
{
    if (n < 1 || job == 0 || job < -3 || job > 3) {
        *ifail = 1;
        return;
    }
    // Solving only reads the factors.
    const xel::TridiagonalLu lu{.n = n,
                                .diagonal = const_cast<double*>(a),
                                .above = const_cast<double*>(b),
                                .multiplier = const_cast<double*>(c),
                                .second_above = const_cast<double*>(d),
                                .exchanged = const_cast<Integer*>(in)};
    const bool perturbs = job < 0;
    // A tol that is zero, negative or NaN is replaced, and the caller gets the value used. With a
    // positive job tol is not even read.
    if (perturbs && !(*tol > 0.0)) *tol = lu.suitable_perturbation();

    constexpr xel::TridiagonalLu::System systems[] = {xel::TridiagonalLu::whole, xel::TridiagonalLu::transposed,
                                                      xel::TridiagonalLu::only_upper};
    // A row number is returned in ifail raised by one, as 1 already stands for bad arguments.
    const Integer row = lu.solve(systems[std::abs(job) - 1], perturbs ? *tol : 0.0, y);
    *ifail = row == 0 ? 0 : row + 1;
}
