// f07tgz, f07tuz: solve op(A) x = scale b for a triangular matrix, with a scale that avoids overflow.
#include "linalg/factor/info.hpp"
#include "linalg/factor/scaled_triangular_solve.hpp"
#include "xel/internal/f07.h"

// Serves the real and the complex door with one template: it decodes the letters, checks the
// arguments, measures the columns if asked to, and solves with cnorm at hand. The right-hand side
// comes in x and the solution replaces it; the factor applied to b goes to scale.
template <class T>
static void solve(const char* name, const char* uplo, const char* trans, const char* diag, const char* normin,
                  Integer n, const T a[], Integer lda, T x[], double* scale, double cnorm[], Integer* info)
{
    const xel::TriangularMatrix<T> matrix{
        {a, lda}, xel::triangle_letter(uplo), xel::transpose_letter(trans), xel::diagonal_letter(diag)};
    // Setting bit 0x20 makes the test ignore case: 'N' (0x4E) and 'n' both give 0x6E.
    const char sums = *normin | 0x20;
    const Integer bad = xel::Check()
                            .triangular(1, matrix.uplo, matrix.trans, matrix.diag)
                            .require(4, sums == 'y' || sums == 'n')
                            .sizes(5, n)
                            .stride(7, lda, n);
    // With n == 0 the call ends here, and scale, x and cnorm stay unwritten.
    if (xel::refuses(name, bad, info) || n == 0) return;

    // With 'y' the values already in cnorm are used as they stand, so they must belong to this
    // same matrix.
    if (sums == 'n') xel::measure_columns(matrix, n, cnorm);
    *scale = xel::solve_scaled(matrix, n, x, cnorm);
}

void f07tgz(const char* uplo, const char* trans, const char* diag, const char* normin, Integer n, const double a[],
            Integer lda, double x[], double* scale, double cnorm[], Integer* info)
{
    solve("F07TGZ/DLATRS", uplo, trans, diag, normin, n, a, lda, x, scale, cnorm, info);
}
void f07tuz(const char* uplo, const char* trans, const char* diag, const char* normin, Integer n, const Complex a[],
            Integer lda, Complex x[], double* scale, double cnorm[], Integer* info)
{
    solve("F07TUZ/ZLATRS", uplo, trans, diag, normin, n, a, lda, x, scale, cnorm, info);
}
