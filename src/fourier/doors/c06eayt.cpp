// c06eay, c06ecy, c06eax, c06ecx: the reordering of one real or complex sequence in place.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// Reorders a sequence in place, by reorder with three descriptions of the factors or by
// reverse_digits with one. A null second array stands for a real sequence.
void c06eay(double x[], Integer n, const Integer perm_factors[], Integer square_root_part, const Integer free_factors[])
{
    reorder(n, x, nullptr, perm_factors, square_root_part, free_factors);
}
// Both parts go through one call with the same factors, so x[i] and y[i] stay together.
void c06ecy(double x[], double y[], Integer n, const Integer perm_factors[], Integer square_root_part,
            const Integer free_factors[])
{
    reorder(n, x, y, perm_factors, square_root_part, free_factors);
}
void c06eax(double x[], Integer n, const Integer perm_factors[]) { reverse_digits(n, x, nullptr, perm_factors); }
void c06ecx(double x[], double y[], Integer n, const Integer perm_factors[]) { reverse_digits(n, x, y, perm_factors); }
