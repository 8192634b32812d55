// f11dbf, f11jbc: solve with incomplete factors.
#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/sparse/preconditioners.hpp"
#include "linalg/sparse/set_up.hpp"
#include "xel/internal/f11.h"

// The order of the tests decides which code is returned when several things are wrong. With check
// = 'C', a bad trans and damaged factors give 3, not 1, since trans is judged last.
void f11dbf(const char* trans, Integer n, const double a[], Integer la, const Integer irow[], const Integer icol[],
            const Integer ipivp[], const Integer ipivq[], const Integer istr[], const Integer idiag[],
            const char* check, const double y[], double x[], Integer* ierr)
{
    using xel::is_letter;
    const bool checks = is_letter(check, 'C'), plain = is_letter(trans, 'N');
    const xel::sparse::IncompleteLu factors{
        .n = n, .a = a, .column = icol, .start = istr, .diagonal = idiag, .p = ipivp, .q = ipivq};
    *ierr = 1;
    // *ierr is already 1 here, the code for a bad option.
    if (!checks && !is_letter(check, 'N')) return;
    double* scratch;
    Integer* seen;
    // n is only refused when checks are on, so a negative one is cut to 0 for the lengths. seen is
    // needed by the check alone and is empty without it.
    const xel::WorkArrays memory(xel::array(scratch, std::max(n, 0)), xel::array(seen, checks ? std::max(n, 0) : 0));
    *ierr = !memory ? 222 : checks && n < 1 ? 2 : checks && !factors.is_intact(la, irow, seen) ? 3 : 0;
    if (*ierr != 0) return;
    // The solve writes to x only after all other tests have passed.
    if (plain) factors.solve(y, x, scratch);
    else if (is_letter(trans, 'T')) factors.solve_transposed(y, x, scratch);
    else *ierr = 1;
}

// Same course as f11dbf, but with codes of its own: lack of memory gives 4 instead of 222, and it
// goes before a bad check option.
void f11jbc(Integer n, const double a[], Integer la, const Integer irow[], const Integer icol[], const Integer ipiv[],
            const Integer istr[], Xel_SparseSym_CheckType check, const double y[], double x[], Integer* ierr)
{
    const bool checks = check == Xel_SparseSym_Check;
    const xel::sparse::CholeskyFactor factor{n, a, icol, istr, ipiv};
    double* scratch;
    Integer* seen;
    const xel::WorkArrays memory(xel::array(scratch, std::max(n, 0)), xel::array(seen, checks ? std::max(n, 0) : 0));
    *ierr = !memory                                     ? 4
          : !checks && check != Xel_SparseSym_NoCheck   ? 1
          : checks && n < 1                             ? 2
          : checks && !factor.is_intact(la, irow, seen) ? 3
                                                        : 0;
    // is_intact is reached only with n of at least 1, and without checks the factor is used as it
    // comes.
    if (*ierr == 0) factor.solve(y, x, scratch);
}
