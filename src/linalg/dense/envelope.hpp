// The lower triangle of a symmetric matrix of which each row is stored from its first nonzero element to the diagonal,
// one after the other, and its factors L D L'. L has the same form, with the ones of its diagonal.
#pragma once

#include "frame/report.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

// Checks that the rows have possible lengths and fit into an array of lal elements. row_name names them in the message
// on a row that is too long; without row_name, the message names the element itself.
bool accepts_envelope(const Report& report, Integer n, Integer lal, const Integer row[],
                      const char* row_name = nullptr);

// Finds row i of L and element i of D from those before; start_i is the index of its first element.
double factorise_row(Integer i, std::ptrdiff_t start_i, const Integer row[], const double a[], double l[],
                     const double d[]);

struct EnvelopeFactors {
    const double *l, *d;
    const Integer* row;  // the length of each row
};
bool uses_diagonal(Xel_SkylineSolve system);
// Solves the system with the given factors into B; nothing happens for an unknown system.
void solve_envelope(Xel_SkylineSolve system, Integer n, const EnvelopeFactors& factors, Integer columns,
                    const MatrixView<double>& b);
void divide_rows(Integer n, const double d[], Integer columns, const MatrixView<double>& b);

}  // namespace xel
