// f08auz: multiplies a matrix by the unitary factor Q of A = Q R, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08auz(const char* side, const char* trans, Integer m, Integer n, Integer k, const Complex a[], Integer lda,
            const Complex tau[], Complex c[], Integer ldc, Complex[], Integer* info)
{
    const SideOption from = xel::side_letter(side);
    const TransposeOption op = xel::transpose_letter(trans);
    const Integer bad = xel::check_multiplier(from, op, ConjugateTranspose, m, n, k, lda, ldc);
    if (xel::refuses("F08AUZ/ZUNM2R", bad, info)) return;

    xel::multiply_by_orthogonal_factor<Complex>(from, op, m, n, k, {a, lda}, tau, {c, ldc});
}
