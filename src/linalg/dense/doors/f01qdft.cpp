// f01qdf_f: multiplies a real column-major matrix by the orthogonal factor that f01qcf_f has left.
#include <algorithm>

#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f01.h"

// Decodes the two option letters, tests all arguments before any work, and applies the stored
// reflections to b in place.
void f01qdf_f(const char* trans, const char* wheret, Integer m, Integer n, const double a[], Integer lda,
              const double zeta[], Integer ncolb, double b[], Integer ldb, double[], Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("F01QDF", ifail);
    const TransposeOption op = xel::transpose_letter(trans);
    // Setting this bit makes an ASCII capital small, so 'S' and 's' are the same choice.
    const int place = *wheret | 0x20;
    xel::ArgumentFaults faults("F01QDF", report);
    faults.require(op != Xel_NoOption, "TRANS", trans).require(place == 'i' || place == 's', "WHERET", wheret);
    faults.require(m >= n, "M", m).require(n >= 0, "N", n).require(lda >= m, "LDA", lda);
    faults.require(ncolb >= 0, "NCOLB", ncolb).require(ldb >= m, "LDB", ldb);
    if (faults.refuse(-1)) return;
    // Comes after the tests, so an illegal argument is refused even when there is nothing to
    // multiply.
    if (std::min(ncolb, n) == 0) return report.success();

    // With 'i' the scalars lie on the diagonal of a and zeta is not read: lda = 5 takes a[0],
    // a[6], a[12].
    const xel::Strided<const double> scalars =
        place == 'i' ? xel::Strided<const double>(a, std::ptrdiff_t{lda} + 1) : zeta;
    if (!xel::multiply_by_reflections<double>(op, {m, n, {a, 1, lda}, scalars}, ncolb, {b, 1, ldb}))
        return report.error(-1, "    Memory allocation failed");
    report.success();
}
