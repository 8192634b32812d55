// What both incomplete factorisations get from their callers, and where they put their factors.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::sparse {

// What the factors keep of the fill-in.
struct FillLimit {
    Integer level;  // the highest one that is kept, or negative for a limit by size
    double least;   // the least magnitude, relative to the elements of the matrix
    bool modified;  // what is dropped is added to the diagonal
};

// The caller's arrays, which come from the library's allocator. The factors stand behind the entries of the matrix.
// Whatever happens, the pointers are right, and la holds for all of the arrays.
struct FactorArrays {
    Integer nnz;  // entries of the matrix
    double** a;
    Integer *la, **row, **column;
    Integer *start, *count, *changed_pivots;

    // Makes room for as many entries of the factors. False: there is no memory for them.
    bool reserve(std::ptrdiff_t entries) const { return nnz + entries <= *la || enlarge(nnz + entries); }
    // Gives back what they don't need of an enlargement since the arrays had length_before elements.
    void trim(std::ptrdiff_t entries, Integer length_before) const;

private:
    bool enlarge(std::ptrdiff_t needed) const;
    bool resize(std::ptrdiff_t length) const;
};

}  // namespace xel::sparse
