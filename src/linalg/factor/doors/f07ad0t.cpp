// f07ad0, f07adg: P A = L U, column-major and row-major; f07ad1, f07adh: the same with given measures of the rows.
#include "linalg/factor/info.hpp"
#include "linalg/factor/lu.hpp"
#include "xel/internal/f07.h"

// ipiv serves twice: it first holds the measures of the rows, through RowSizes, and is also handed
// to factorise_lu for the pivots. If measuring gives a number other than 0, that is returned and
// nothing is factorised.
static Integer measure_and_factorise(Integer m, Integer n, const xel::MatrixView<double>& a, double ipiv[])
{
    xel::RowSizes<double> sizes(ipiv);
    const Integer zero = sizes.measure(m, n, a);
    return zero != 0 ? zero : xel::factorise_lu(m, n, a, sizes, ipiv);
}

void f07ad0(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info)
{
    if (xel::refuses("f07ad0", xel::Check().sizes(1, m, n).stride(4, lda, m), info)) return;
    // Without columns info stays as refuses left it.
    if (n > 0) *info = measure_and_factorise(m, n, {a, 1, lda}, ipiv);
}
// Rows are contiguous here, so lda is held against n and not m. A bad argument makes info
// negative, and the matrix is then left alone.
void f07adg(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info)
{
    *info = -xel::Check().sizes(1, m, n).stride(4, lda, n);
    if (*info == 0) *info = measure_and_factorise(m, n, {a, lda}, ipiv);
}

// The caller must have put the measures of the rows into ipiv beforehand, as nothing is measured
// here.
void f07ad1(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info)
{
    if (xel::refuses("f07ad1", xel::Check().sizes(1, m, n).stride(4, lda, m), info)) return;
    *info = xel::factorise_lu<double>(m, n, {a, 1, lda}, xel::RowSizes<double>(ipiv), ipiv);
}
void f07adh(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info)
{
    *info = -xel::Check().sizes(1, m, n).stride(4, lda, n);
    if (*info == 0) *info = xel::factorise_lu<double>(m, n, {a, lda}, xel::RowSizes<double>(ipiv), ipiv);
}
