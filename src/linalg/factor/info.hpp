// What the exported kernels of this folder answer: INFO, and the length of work in its first element.
#pragma once

#include <algorithm>
#include <cstdint>

#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"
#include "xel/internal/f07.h"

namespace xel {

//     if (xel::refuses("F08AEF/DGEQRF", xel::Check().sizes(1, m, n).stride(4, lda, m), info)) return;
inline bool refuses(const char* name, Integer bad, Integer* info)
{
    *info = -bad;
    if (bad != 0) f06aaz(name, bad);
    return bad != 0;
}
// Checks for a column-major worker, whose reports have another form.
inline bool worker_refuses(const char* name, Integer bad, Integer* info)
{
    *info = -bad;
    if (bad != 0) f06aaz_f(name, bad, 13);
    return bad != 0;
}

// Checks the rows and columns ilo, ..., ihi of a matrix of order n, at two positions that follow one another.
constexpr Check check_range(const Check& check, Integer position, Integer ilo, Integer ihi, Integer n)
{
    return check.require(position, ilo >= 1 && ilo <= std::max<Integer>(1, n))
        .require(position + 1, ihi >= std::min(ilo, n) && ihi <= n);
}

// Checks k reflectors in an array with m rows, which becomes n columns of their product.
constexpr Check check_factor(Integer m, Integer n, Integer k, Integer lda)
{
    return Check().sizes(1, m).require(2, n >= 0 && n <= m).require(3, k >= 0 && k <= n).stride(5, lda, m);
}
// Checks k reflectors that multiply an m by n matrix from one side; op may be NoTranspose or `other`.
constexpr Check check_multiplier(SideOption side, TransposeOption op, TransposeOption other, Integer m, Integer n,
                                 Integer k, Integer lda, Integer ldc)
{
    const Integer order = side == LeftSide ? m : n;
    return Check()
        .side(1, side)
        .require(2, op == NoTranspose || op == other)
        .sizes(3, m, n)
        .require(5, k >= 0 && k <= order)
        .stride(7, lda, order)
        .stride(10, ldc, n);
}

// Checks the reflectors of a reduction to Hessenberg form that multiply a matrix.
constexpr Check check_hessenberg_multiplier(SideOption side, TransposeOption op, TransposeOption other, Integer m,
                                            Integer n, Integer ilo, Integer ihi, Integer lda, Integer ldc)
{
    const Integer order = side == LeftSide ? m : n;
    const Check options = Check().side(1, side).require(2, op == NoTranspose || op == other).sizes(3, m, n);
    return check_range(options, 5, ilo, ihi, order).stride(8, lda, order).stride(11, ldc, n);
}

struct BlockSize {
    Integer columns, crossover;

    // The length of work: n elements for each column of a block, when k columns are worth blocks; else the length
    // without blocks.
    double room(Integer n, Integer k, Integer without) const
    {
        const bool blocks = columns > 1 && columns < k && crossover < k;
        return blocks ? static_cast<double>(std::int64_t{n} * columns) : without;
    }
};
inline BlockSize block_size(const char* key, Integer most = INT32_MAX)
{
    BlockSize size;
    f07zaz(1, key, &size.columns, 0);
    f07zaz(3, key, &size.crossover, 0);
    size.columns = std::min(size.columns, most);
    return size;
}
inline BlockSize worker_block_size(const char* key)
{
    BlockSize size;
    f07zaz_f(1, key, &size.columns, 0, 6);
    f07zaz_f(3, key, &size.crossover, 0, 6);
    return size;
}

}  // namespace xel
