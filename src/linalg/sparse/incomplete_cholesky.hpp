// Incomplete Cholesky factorisation of a sparse symmetric matrix. One row and column after the other is eliminated from
// all that remain, so that the next one can be chosen by what it would bring about.
#pragma once

#include "linalg/sparse/factor_arrays.hpp"

namespace xel::sparse {

// Brings the diagonal elements to the front, in their order, adds zeros for those that are missing, and multiplies all
// by factor. has_diagonal is scratch for n elements. False: there isn't room for so many entries; nothing has changed.
bool put_diagonal_first(Integer n, Integer* count, Integer limit, double a[], Integer row[], Integer column[],
                        double factor, Integer has_diagonal[]);

struct CholeskyOrder {
    Xel_SparseSym_Piv pivoting;
    Integer* rows;  // in the order of their elimination; given for Xel_SparseSym_UserPiv
};

// The matrix, a valid list of order n, begins the arrays; its diagonal is multiplied by `raise` before. CholeskyFactor
// describes the result. False: there is no memory.
bool factorise_cholesky(Integer n, double raise, const FillLimit& fill, const CholeskyOrder& order,
                        const FactorArrays& arrays);

}  // namespace xel::sparse
