// f06rcf and f06rcf_f: a norm of a real symmetric matrix, stored by rows or by columns.
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

namespace {

// Both entries reach the norm through this helper, which reads one triangle and lets the symmetric
// structure stand for the other. A uplo that does not convert to UpperTriangle is measured as
// lower.
double symmetric_norm(NormOption norm, const char* uplo, Integer n, xel::MatrixView<const double> a)
{
    const bool upper = xel::triangle_letter(uplo) == UpperTriangle;
    return xel::norm_of<double>(
        norm, {a, n, n, upper ? xel::upper_triangle : xel::lower_triangle, xel::Structure::symmetric});
}

}  // namespace

double f06rcf(const char* norm, const char* uplo, Integer n, const double a[], Integer tda, double*)
{
    const NormOption wanted = xel::norm_letter(norm);
    // An unrecognised norm letter gives 0.0 before uplo or the matrix is looked at.
    return wanted == Xel_NoOption ? 0.0 : symmetric_norm(wanted, uplo, n, {a, tda});
}

double f06rcf_f(const char* norm, const char* uplo, Integer n, const double a[], Integer lda, double*, Integer, Integer)
{
    // Row step 1 and column step lda: with lda = 4, element (2, 1) counted from zero is a[6].
    return symmetric_norm(xel::norm_letter(norm), uplo, n, {a, 1, lda});
}
