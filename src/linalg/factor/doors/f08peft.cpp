// f08pef, f08pef_f: the eigenvalues and the Schur form of a real Hessenberg matrix.
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

namespace {

// Computes the eigenvalues of a Hessenberg matrix and, depending on the two letters, its Schur
// form and vectors. Both entry points turn the letters into a job, have it checked here against
// the sizes, and pass it to the same solver, with ilo and ihi still one-based. Without vectors ldz
// is held only to 1. The numbers given to the checks are argument positions, so they must follow
// the parameter lists of the entry points.
Integer check(const xel::SchurJob& job, Integer n, Integer ilo, Integer ihi, Integer ldh, Integer ldz)
{
    const xel::Check options = xel::Check().require(1, job.valid_job).require(2, job.valid_vectors).sizes(3, n);
    return xel::check_range(options, 4, ilo, ihi, n).stride(7, ldh, n).stride(11, ldz, job.wants_vectors ? n : 1);
}

}  // namespace

void f08pef(const char* job, const char* compz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh,
            double wr[], double wi[], double z[], Integer ldz, double work[], Integer, Integer* info)
{
    const xel::SchurJob schur(job, compz);
    // The Integer after work has no name and is not read, so no length of work is checked.
    if (xel::refuses("F08PEF/DHSEQR", check(schur, n, ilo, ihi, ldh, ldz), info)) return;
    *info = xel::solve_hessenberg<double>(schur, n, ilo, ihi, {h, ldh}, {wr, wi}, {z, ldz}, work);
}

void f08pef_f(const char* job, const char* compz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh,
              double wr[], double wi[], double z[], Integer ldz, double work[], Integer, Integer* info, Integer,
              Integer)
{
    const xel::SchurJob schur(job, compz);
    if (xel::worker_refuses("F08PEF/DHSEQR", check(schur, n, ilo, ihi, ldh, ldz), info)) return;
    *info = xel::solve_hessenberg<double>(schur, n, ilo, ihi, {h, 1, ldh}, {wr, wi}, {z, 1, ldz}, work);
}
