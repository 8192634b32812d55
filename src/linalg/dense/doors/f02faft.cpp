// f02faf, f02faf_f: the eigenvalues and eigenvectors of a real symmetric matrix, by the kernels for its tridiagonal
// form.
#include <algorithm>

#include "frame/ifail.hpp"
#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/range_scale.hpp"
#include "linalg/factor/tridiagonal_eigenproblem.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f02.h"

namespace {

// One problem as both doors hand it to solve. The view hides the storage order: f02faf builds it
// from {a, lda}, by rows, and f02faf_f from {a, 1, lda}, by columns.
struct Problem {
    bool vectors;
    TriangleOption uplo;
    Integer n;
    xel::MatrixView<double> a;
};

// Setting the bit 0x20 turns an ASCII capital into its small letter, 'V' (0x56) into 'v' (0x76).
// Only the first character counts.
bool is_job(const char* text) { return (*text | 0x20) == 'v' || (*text | 0x20) == 'n'; }
bool wants_vectors(const char* job) { return (*job | 0x20) == 'v'; }

// Brings the matrix into a safe range, and returns the factor that did.
double bring_into_range(const Problem& problem)
{
    const auto& [vectors, uplo, n, a] = problem;
    const xel::Region region = uplo == UpperTriangle ? xel::upper_triangle : xel::lower_triangle;
    const double norm = xel::norm_of<double>(MaxAbsValue, {a, n, n, region, xel::Structure::symmetric});
    const double scale = xel::safe_scale(norm);
    xel::scale_matrix(region, n, n, scale, a);
    return scale;
}

// Finds what is wanted. Returns how many off-diagonal elements did not converge.
Integer solve(const Problem& problem, double w[], double work[], Integer lwork)
{
    const auto& [vectors, uplo, n, a] = problem;
    if (n == 0) return 0;
    // Scaling multiplies the eigenvalues by the same factor and leaves the eigenvectors alone, so
    // only w has to be scaled back at the end.
    const double scale = bring_into_range(problem);

    // work is cut into n elements for e, n for tau and the remainder for the reduction. With n =
    // 100 and lwork = 300, rest starts at work[200] and has 100 elements.
    double *const e = work, *const tau = work + n, *const rest = tau + n;
    xel::reduce_to_tridiagonal(uplo, n, a, {w, e, tau}, rest, lwork - 2 * std::ptrdiff_t{n});
    Integer left;
    if (vectors) {
        // a must hold the factor of the reduction before the iterations, which turn it into the
        // eigenvectors of the full matrix.
        xel::form_tridiagonal_factor(uplo, n, a, tau);
        left = xel::tridiagonal_eigensystem(n, w, e, a);
    } else {
        left = xel::tridiagonal_eigenvalues(n, w, e);
    }
    // After a failure w is not scaled back and still belongs to the scaled matrix.
    if (left == 0) xel::scale(n, 1.0 / scale, w);
    return left;
}

// At least 1 even for n = 0, and formed in 64 bits so that 3 * n cannot overflow a narrower
// Integer.
std::int64_t least_work(Integer n) { return std::max<std::int64_t>(1, std::int64_t{3} * n); }

}  // namespace

void f02faf(const char* job, const char* uplo, Integer n, double a[], Integer lda, double w[], double work[],
            Integer lwork, Integer* info)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    // The numbers are argument positions, but info tells only that some argument was bad (1), that
    // the iterations failed (2) or that all went well (0). solve runs only when every check has
    // passed.
    const Integer bad = xel::Check()
                            .require(1, is_job(job))
                            .triangle(2, triangle)
                            .sizes(3, n)
                            .stride(5, lda, n)
                            .stride(8, lwork, least_work(n));
    *info = bad != 0 ? 1 : solve({wants_vectors(job), triangle, n, {a, lda}}, w, work, lwork) != 0 ? 2 : 0;
}

void f02faf_f(const char* job, const char* uplo, Integer n, double a[], Integer lda, double w[], double work[],
              Integer lwork, Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("F02FAF", ifail);
    const TriangleOption triangle = xel::triangle_letter(uplo);
    // lda must be at least 1 even when n = 0. A refusal ends with the code 1.
    const bool refused = xel::ArgumentFaults("F02FAF", report)
                             .require(is_job(job), "JOB", job)
                             .require(triangle != Xel_NoOption, "UPLO", uplo)
                             .require(n >= 0, "N", n)
                             .require(lda >= std::max<Integer>(1, n), "LDA", lda)
                             .require(lwork >= least_work(n), "LWORK", lwork)
                             .refuse(1, " **");
    if (refused) return;

    // For n = 0 this gives 0 without touching the arrays, and the call succeeds.
    const Integer left = solve({wants_vectors(job), triangle, n, {a, 1, lda}}, w, work, lwork);
    if (left > 0)
        return report.error(2,
                            " ** The QR algorithm failed to converge:\n"
                            " ** %6ld off-diagonal elements of the tridiagonal form have not converged",
                            left);
    report.success();
}
