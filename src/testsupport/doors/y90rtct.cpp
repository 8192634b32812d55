// y90rtc: a random real matrix with given Jordan blocks.
#include <algorithm>

#include "testsupport/jordan_matrices.hpp"
#include "xel/y90.h"

// Expands the Jordan blocks into eigenvalues, draws eigenvectors with prescribed singular values,
// and forms a from both. If job is S, an orthogonal factor is taken off before a is formed and the
// pairs are standardised afterwards. The list of pairs in ipair steers the singular values and the
// closing loop.
void y90rtc(const char* job, const char* jobv, Integer n, Integer nblk, const Integer blk[], double wr[], double wi[],
            double a[], Integer tda, double cond, double x[], Integer tdx, double y[], Integer tdy, double w1[],
            Integer td1, double sv[], Integer ipair[], double w2[], Integer td2, Integer seed[])
{
    using namespace xel::testsupport;
    const JordanMatrices<double> matrices{.a = {a, tda}, .x = {x, tdx}, .y = {y, tdy}, .w = {w1, td1}, .z = {w2, td2}};
    const RealBlocks blocks{nblk, blk};
    expand_blocks(blocks, n, wr, wi);
    Integer pairs = 0;
    // Stores the one-based first index of a pair and skips its second member: wi 0, 2, -2 gives
    // ipair[0] = 2.
    for (Integer i = 0; i + 1 < n; ++i)
        if (wi[i] != 0.0) ipair[pairs++] = ++i;

    // Both vectors of a pair get the same singular value.
    prescribe_values<double>({2, nullptr, cond, 1.0, 1}, n - pairs, sv, seed);
    // Shifts the tail up by one to double a value: with pairs at 1 and 3, sv s, t grows to s, s, t
    // and then s, s, t, t.
    for (Integer k = 0; k < pairs; ++k)
        std::copy_backward(sv + ipair[k] - 1, sv + n - pairs + k, sv + n - pairs + k + 1);
    draw_eigenvectors<double>(n, sv, matrices, seed);

    // jobv counts only when job is S.
    const bool schur = xel::same_letter(*job, 'S'), wants_factor = schur && xel::same_letter(*jobv, 'V');
    if (schur) take_off_orthogonal_factor(n, wants_factor, sv, matrices);
    form_from_jordan_blocks(n, blocks, wr, wi, matrices.a, matrices.x, matrices.y, matrices.z);
    for (Integer k = 0; k < pairs; ++k) {
        const std::ptrdiff_t i = ipair[k] - 1;
        if (schur) standardise_pair(n, i, matrices, wants_factor);
        // Scales by 1/sqrt(2) after a is formed, so a keeps its values.
        for (const auto& vectors : {matrices.x, matrices.y})
            for (const std::ptrdiff_t j : {i, i + 1}) xel::scale(n, 0.7071067811865476, column(vectors, 0, j));
    }
}
