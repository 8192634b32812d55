// y90ctc: a random complex matrix with given Jordan blocks.
#include "testsupport/jordan_matrices.hpp"
#include "xel/y90.h"

// Forms a in a fixed sequence: blocks expanded with lambda, d prescribed from cond, eigenvectors
// drawn with d, and the matrix formed last. The steps share one set of matrices, and both drawing
// steps take the same seed. Job 'S' inserts take_off_orthogonal_factor before the last step.
void y90ctc(const char* job, const char* vect, Integer n, Integer nb, const Integer bsize[], Complex lambda[],
            Complex a[], Integer tda, double cond, Complex x[], Integer tdx, Complex y[], Integer tdy, Complex w[],
            Integer tdw, Complex d[], Complex z[], Integer tdz, Integer seed[])
{
    using namespace xel::testsupport;
    const JordanMatrices<Complex> matrices{.a = {a, tda}, .x = {x, tdx}, .y = {y, tdy}, .w = {w, tdw}, .z = {z, tdz}};
    expand_blocks(nb, bsize, n, lambda);
    prescribe_values<Complex>({2, nullptr, cond, {1.0, 0.0}, 1}, n, d, seed);
    draw_eigenvectors<Complex>(n, d, matrices, seed);
    if (xel::same_letter(*job, 'S')) take_off_orthogonal_factor(n, xel::same_letter(*vect, 'V'), d, matrices);
    form_from_jordan_blocks(n, nb, bsize, lambda, matrices);
}
