// f08jef, f08jef_f: the eigenvalues and eigenvectors of a symmetric tridiagonal matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/tridiagonal_eigenproblem.hpp"
#include "xel/internal/f08.h"

namespace {

// Computes the eigenvalues of a symmetric tridiagonal matrix and, if asked, its eigenvectors. The
// compz letter is turned into flags once; the same flags then decide what the check demands of ldz
// and which solver runs. Both entry points build the job, check it and solve in that order, and
// differ only in how z is viewed and how a bad argument is refused.
struct Job {
    bool vectors, from_unit_matrix, valid;

    explicit Job(const char* compz)
    {
        // Setting bit 0x20 folds an ASCII capital onto its small letter: 'I' (0x49) and 'i' (0x69)
        // both give 0x69.
        const int letter = *compz | 0x20;
        from_unit_matrix = letter == 'i';
        vectors = from_unit_matrix || letter == 'v';
        valid = vectors || letter == 'n';
    }
    Integer check(Integer n, Integer ldz) const
    {
        // Without vectors z is never used, so ldz is then held to 1 instead of n.
        return xel::Check().require(1, valid).sizes(2, n).stride(6, ldz, vectors ? n : 1);
    }
    Integer solve(Integer n, double d[], double e[], const xel::MatrixView<double>& z) const
    {
        if (!vectors) return xel::tridiagonal_eigenvalues(n, d, e);
        if (from_unit_matrix) {
            // The eigensystem solver is handed z as it stands, so the unit matrix must be in place
            // first; with 'v' the caller's own matrix goes in.
            xel::for_each_element(n, n, z, [](double& element) { element = 0.0; });
            for (Integer i = 0; i < n; ++i) z(i, i) = 1.0;
        }
        return xel::tridiagonal_eigensystem(n, d, e, z);
    }
};

}  // namespace

void f08jef(const char* compz, Integer n, double d[], double e[], double z[], Integer ldz, double[], Integer* info)
{
    const Job job(compz);
    if (xel::refuses("F08JEF/DSTEQR", job.check(n, ldz), info)) return;
    *info = job.solve(n, d, e, {z, ldz});
}

void f08jef_f(const char* compz, Integer n, double d[], double e[], double z[], Integer ldz, double[], Integer* info,
              Integer)
{
    const Job job(compz);
    if (xel::worker_refuses("F08JEF/DSTEQR", job.check(n, ldz), info)) return;
    *info = job.solve(n, d, e, {z, 1, ldz});
}
