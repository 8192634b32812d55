// f08psf: the eigenvalues and the Schur form of a complex Hessenberg matrix.
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Checks the job and sizes and hands h to the same solver template as the real f08pef, with
// complex elements.
void f08psf(const char* job, const char* compz, Integer n, Integer ilo, Integer ihi, Complex h[], Integer ldh,
            Complex w[], Complex z[], Integer ldz, Complex work[], Integer, Integer* info)
{
    const xel::SchurJob schur(job, compz);
    const xel::Check options = xel::Check().require(1, schur.valid_job).require(2, schur.valid_vectors).sizes(3, n);
    // ldz is argument 10 here and 11 in f08pef, because one array w replaces wr and wi.
    const Integer bad =
        xel::check_range(options, 4, ilo, ihi, n).stride(7, ldh, n).stride(10, ldz, schur.wants_vectors ? n : 1);
    if (xel::refuses("F08PSF/ZHSEQR", bad, info)) return;
    *info = xel::solve_hessenberg<Complex>(schur, n, ilo, ihi, {h, ldh}, xel::Eigenvalues(w), {z, ldz}, work);
}
