// f02agc: all eigenvalues and eigenvectors of a real general matrix.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "linalg/dense/selected_eigenvectors.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/spread_matrix.hpp"
#include "xel/f02.h"

// Finds real vectors inside the storage of v and then widens them to complex columns, so no second
// array of vectors is needed. The arguments are checked first and the workspace next; a and v are
// handed on only after both.
void f02agc(Integer n, double a[], Integer tda, Complex r[], Complex v[], Integer tdv, Integer iter[], XelError* fail)
{
    const xel::Report report("f02agc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdv", tdv, "n", n)) return;

    const std::ptrdiff_t distance = xel::spread_distance<double>(n);
    const xel::Workspace<double> h(n, distance), work(n, 3);
    const xel::Workspace<Integer> place(n);
    if (!h || !work || !place) return report.out_of_memory();

    // The real eigenvectors take the first half of v, as rows.
    const xel::MatrixView<double> vectors{&v->re, 2 * std::ptrdiff_t{tdv}};
    const xel::Eigenvalues w(r);
    // Vector j starts at double 2 * tdv * j of v: with tdv = 5, vector 1 starts at double 10.
    if (!xel::find_general_eigensystem(n, {a, tda}, {h, 1, distance}, vectors.transposed(), w, iter, work))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_sweeps(n));
    xel::transpose(n, vectors);

    // Takes the real vectors as columns, hence the transposition before it.
    xel::separate_pairs(n, n, w, {v, tdv});
    xel::normalise_columns(n, n, {v, tdv}, work, place);
    report.success();
}
