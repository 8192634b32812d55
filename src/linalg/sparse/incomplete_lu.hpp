// Incomplete LU factorisation, row by row.
#pragma once

#include "linalg/sparse/factor_arrays.hpp"

namespace xel::sparse {

struct LuOrder {
    Xel_SparseNsym_Piv pivoting;
    Integer *rows, *columns;  // in the order of their elimination; given for Xel_SparseNsym_UserPiv
};

// The matrix, a valid list of order n, begins the arrays. diagonal receives the numbers of the diagonal elements in the
// factors, which IncompleteLu describes. False: there is no memory.
bool factorise_lu(Integer n, const FillLimit& fill, const LuOrder& order, const FactorArrays& arrays,
                  Integer diagonal[]);

}  // namespace xel::sparse
