// f07fdc: Cholesky factorisation of a symmetric positive-definite matrix; f07fdz, f07fdf_f, f07fdz_f: the kernels that
// do the same.
#include "linalg/factor/triangle_doors.hpp"
#include "xel/f07.h"
#include "xel/internal/f07.h"

// Gives the template a plain signature with two arguments, since a default argument is lost when a
// function is passed on. All four entries below share it and differ in the name they report and
// the form of uplo.
static Integer factorise(Integer n, const xel::MatrixView<double>& a) { return xel::factorise_cholesky(n, a); }

void f07fdc(TriangleOption uplo, Integer n, double a[], Integer lda, Integer* info)
{
    xel::on_lower_triangle("f07fdc", uplo, n, a, lda, info, factorise);
}
void f07fdz(TriangleOption uplo, Integer n, double a[], Integer lda, Integer* info)
{
    xel::on_lower_triangle("f07fdz", uplo, n, a, lda, info, factorise);
}
// The unnamed last argument is ignored; it stands where Fortran compilers commonly pass the length
// of uplo.
void f07fdf_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer)
{
    xel::worker_on_lower_triangle("F07FDF/DPOTRF", uplo, n, a, lda, info, factorise);
}
void f07fdz_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer)
{
    xel::worker_on_lower_triangle("F07FDZ/DPOTF2", uplo, n, a, lda, info, factorise);
}
