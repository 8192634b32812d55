// f11gbc, f11bbf: go on with a solve, for a symmetric and for a general matrix.
#include "linalg/sparse/solve_step.hpp"
#include "xel/internal/f11.h"

void f11gbc(Integer* irevcm, double u[], double v[], double work[], Integer lwork, Xel_Sparse_Comm* comm,
            Integer* ifail)
{
    *ifail =
        static_cast<Integer>(xel::sparse::take_step(xel::sparse::Kind::symmetric, irevcm, u, v, work, lwork, *comm));
}

void f11bbf(Integer* irevcm, double u[], double v[], double work[], Integer lwork, Xel_Sparse_Comm* comm,
            Integer* ifail)
{
    *ifail = static_cast<Integer>(xel::sparse::take_step(xel::sparse::Kind::general, irevcm, u, v, work, lwork, *comm));
}
