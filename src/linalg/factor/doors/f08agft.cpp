// f08agf: multiplies a matrix by the orthogonal factor Q of A = Q R.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

// Overwrites c with its product by Q or the transpose of Q, while the reflectors in a and tau stay
// as they are for further calls.
void f08agf(const char* side, const char* trans, Integer m, Integer n, Integer k, const double a[], Integer lda,
            const double tau[], double c[], Integer ldc, double work[], Integer lwork, Integer* info)
{
    const SideOption from = xel::side_letter(side);
    const TransposeOption op = xel::transpose_letter(trans);
    // Work space is measured along the side Q doesn't act on: for a 5 by 3 matrix c that is 3 from
    // the left and 5 from the right.
    const Integer others = from == LeftSide ? n : m;
    const Integer bad = xel::check_multiplier(from, op, Transpose, m, n, k, lda, ldc).stride(12, lwork, others);
    if (xel::refuses("F08AGF/DORMQR", bad, info)) return;

    xel::multiply_by_orthogonal_factor<double>(from, op, m, n, k, {a, lda}, tau, {c, ldc});
    const bool nothing = m == 0 || n == 0 || k == 0;
    work[0] = nothing ? 1.0 : xel::block_size("F08AGF", 64).room(others, k, others);
}
