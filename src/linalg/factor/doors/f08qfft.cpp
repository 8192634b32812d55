// f08qff_f: moves a block along the diagonal of a real Schur form.
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/factor/info.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "linalg/factor/schur_reordering.hpp"
#include "xel/internal/f08.h"

void f08qff_f(const char* compq, Integer n, double t[], Integer ldt, double q[], Integer ldq, Integer* ifst,
              Integer* ilst, double work[], Integer* info, Integer)
{
    const int letter = *compq | 0x20;
    const bool vectors = letter == 'v';
    const Integer bad = xel::Check()
                            .require(1, vectors || letter == 'n')
                            .sizes(2, n)
                            .stride(4, ldt, n)
                            .stride(6, ldq, vectors ? n : 1)
                            .require(7, *ifst >= 1 && *ifst <= n)
                            .require(8, *ilst >= 1 && *ilst <= n);
    if (xel::worker_refuses("F08QFF/DTREXC", bad, info) || n == 1) return;

    // ifst and ilst may name the second row of a block.
    const xel::SchurForm schur{n, {t, 1, ldt}, vectors, {q, 1, ldq}};
    for (Integer* const row : {ifst, ilst})
        if (xel::block_before(schur.t, *row) == 2) --*row;
    if (*ifst == *ilst) return;
    // A block that goes down ends where the block that it replaces ended.
    const int order = xel::block_at(schur.t, n, *ifst - 1), replaced = xel::block_at(schur.t, n, *ilst - 1);
    if (*ifst < *ilst) *ilst += replaced - order;

    const auto [reached, complete] = xel::move_block(schur, *ifst - 1, *ilst - 1);
    *ilst = static_cast<Integer>(reached) + 1;
    *info = complete ? 0 : 1;
    if (complete && vectors) xel::turn_schur_vectors<double>(n, schur.t, schur.q, work);
}
