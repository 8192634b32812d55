// f11zbc: sorts the entries of the lower triangle of a sparse symmetric matrix.
#include "linalg/sparse/sorted_list.hpp"
#include "xel/f11.h"

void f11zbc(Integer n, Integer* nnz, double a[], Integer irow[], Integer icol[], Xel_SparseSym_Dups dup,
            Xel_SparseSym_Zeros zero, Integer istr[], XelError* fail)
{
    using enum xel::sparse::Extra;
    // Nothing becomes refuse here, unlike in f11zac: duplicates are added up or removed, zeros are
    // kept or removed, and each other value is handed to sort_list as unknown.
    const auto duplicates = dup == Xel_SparseSym_SumDups ? add_up : dup == Xel_SparseSym_RemoveDups ? remove : unknown;
    const auto zeros = zero == Xel_SparseSym_KeepZeros ? keep : zero == Xel_SparseSym_RemoveZeros ? remove : unknown;
    xel::sparse::sort_list({"f11zbc", fail}, xel::sparse::Kind::symmetric, n, nnz, a, irow, icol, duplicates, zeros,
                           istr);
}
