// f08nuf: multiplies a matrix by the Q of f08nsf.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Applies the Q that f08nsf left in a and tau to c, and then reports a workspace size in work[0].
// The operation allowed besides none is the conjugate transpose, where the real f08ngf names the
// plain one.
void f08nuf(const char* side, const char* trans, Integer m, Integer n, Integer ilo, Integer ihi, const Complex a[],
            Integer lda, const Complex tau[], Complex c[], Integer ldc, Complex work[], Integer lwork, Integer* info)
{
    const SideOption from = xel::side_letter(side);
    const TransposeOption op = xel::transpose_letter(trans);
    // Q takes up one extent of c, and the workspace is measured by the other.
    const Integer others = from == LeftSide ? n : m;
    const Integer bad = xel::check_hessenberg_multiplier(from, op, ConjugateTranspose, m, n, ilo, ihi, lda, ldc)
                            .stride(13, lwork, others);
    if (xel::refuses("F08NUF/ZUNMHR", bad, info)) return;

    xel::multiply_by_hessenberg_factor<Complex>(from, op, m, n, {ilo - 1, ihi}, {a, lda}, tau, {c, ldc});
    const Integer reflectors = ihi - ilo;
    // With ilo equal to ihi there are no reflectors, and a size of 1 is reported.
    const bool nothing = m == 0 || n == 0 || reflectors == 0;
    work[0] = {nothing ? 1.0 : xel::block_size("F08AUF", 64).room(others, reflectors, others), 0.0};
}
