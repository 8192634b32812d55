// f08ngf: multiplies a matrix by the Q of f08nef.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Applies the Q that f08nef left in a and tau to c, from the left or the right, and then reports a
// workspace size in work[0].
void f08ngf(const char* side, const char* trans, Integer m, Integer n, Integer ilo, Integer ihi, const double a[],
            Integer lda, const double tau[], double c[], Integer ldc, double work[], Integer lwork, Integer* info)
{
    const SideOption from = xel::side_letter(side);
    const TransposeOption op = xel::transpose_letter(trans);
    // The extent of c that Q does not act on: for a 6 by 4 matrix c it is 4 from the left and 6
    // from the right.
    const Integer others = from == LeftSide ? n : m;
    const Integer bad =
        xel::check_hessenberg_multiplier(from, op, Transpose, m, n, ilo, ihi, lda, ldc).stride(13, lwork, others);
    if (xel::refuses("F08NGF/DORMHR", bad, info)) return;

    xel::multiply_by_hessenberg_factor<double>(from, op, m, n, {ilo - 1, ihi}, {a, lda}, tau, {c, ldc});
    // The range ilo = 2 to ihi = 5 has three reflectors, one fewer than its rows.
    const Integer reflectors = ihi - ilo;
    const bool nothing = m == 0 || n == 0 || reflectors == 0;
    work[0] = nothing ? 1.0 : xel::block_size("F08AGF", 64).room(others, reflectors, others);
}
