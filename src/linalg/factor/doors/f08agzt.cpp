// f08agz: multiplies a matrix by the orthogonal factor Q of A = Q R, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08agz(const char* side, const char* trans, Integer m, Integer n, Integer k, const double a[], Integer lda,
            const double tau[], double c[], Integer ldc, double[], Integer* info)
{
    const SideOption from = xel::side_letter(side);
    const TransposeOption op = xel::transpose_letter(trans);
    const Integer bad = xel::check_multiplier(from, op, Transpose, m, n, k, lda, ldc);
    if (xel::refuses("F08AGZ/DORM2R", bad, info)) return;

    xel::multiply_by_orthogonal_factor<double>(from, op, m, n, k, {a, lda}, tau, {c, ldc});
}
