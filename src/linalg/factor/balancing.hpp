// Balancing before an eigenvalue computation: permutations that isolate eigenvalues, and a diagonal scaling that makes
// the rows of what is left as large as its columns.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

struct BalancingJob {
    bool permutes, scales;
    bool valid = true;
    double radix = 10.0;  // greater than 1; the factors are its powers
};
// "N" for neither, "P", "S", or "B" for both; only the first letter counts, in either case.
constexpr BalancingJob balancing_letter(const char* text)
{
    const int letter = *text | 0x20;
    const bool both = letter == 'b';
    return {both || letter == 'p', both || letter == 's', both || letter == 'p' || letter == 's' || letter == 'n'};
}

// The rows and columns first, ..., end - 1 of a matrix that is upper triangular outside of them.
struct ActiveRange {
    std::ptrdiff_t first, end;
};

// scale_j is the factor of row and column j in the active range; elsewhere it is the number, from 1, of
// the row and column that took the place of j, in the order from the last one to the end of the range, then from the
// first one to its beginning.
template <class T>
ActiveRange balance(BalancingJob job, std::ptrdiff_t n, const MatrixView<T>& a, double scale[]);

// Turns the rows of V, m eigenvectors of the balanced matrix, into those of the matrix that was balanced.
template <class T>
void undo_balancing(BalancingJob job, SideOption side, std::ptrdiff_t n, ActiveRange active, const double scale[],
                    std::ptrdiff_t m, const MatrixView<T>& v);

}  // namespace xel
