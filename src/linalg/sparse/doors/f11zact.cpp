// f11zac: sorts the entries of a sparse matrix.
#include "linalg/sparse/sorted_list.hpp"
#include "xel/f11.h"

namespace {

xel::sparse::Extra treatment_of_duplicates(Xel_SparseNsym_Dups dup)
{
    using enum xel::sparse::Extra;
    // Refusing is a choice of the caller's, to have sort_list fail when it meets duplicates, and
    // differs from unknown, which marks a dup that is none of the three values.
    if (dup == Xel_SparseNsym_FailDups) return refuse;
    return dup == Xel_SparseNsym_SumDups ? add_up : dup == Xel_SparseNsym_RemoveDups ? remove : unknown;
}
xel::sparse::Extra treatment_of_zeros(Xel_SparseNsym_Zeros zero)
{
    using enum xel::sparse::Extra;
    if (zero == Xel_SparseNsym_FailZeros) return refuse;
    // Zeros have keep where duplicates have add_up. A value that isn't in the enumeration becomes
    // unknown instead of passing for one of the treatments.
    return zero == Xel_SparseNsym_KeepZeros ? keep : zero == Xel_SparseNsym_RemoveZeros ? remove : unknown;
}

}  // namespace

void f11zac(Integer n, Integer* nnz, double a[], Integer irow[], Integer icol[], Xel_SparseNsym_Dups dup,
            Xel_SparseNsym_Zeros zero, Integer istr[], XelError* fail)
{
    xel::sparse::sort_list({"f11zac", fail}, xel::sparse::Kind::general, n, nnz, a, irow, icol,
                           treatment_of_duplicates(dup), treatment_of_zeros(zero), istr);
}
