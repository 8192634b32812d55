// Blocks of reflectors as callers of the exported kernels describe them, by option letters.
#pragma once

#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/options.hpp"

namespace xel {

// Whether the first reflector of the product is v(1), and whether the vectors are columns or rows.
struct BlockStorage {
    // Both columnwise and rowwise are false for an unknown letter, which apply_stored_block
    // checks.
    bool forward, columnwise, rowwise;

    // Setting bit 0x20 makes the letters' case irrelevant: 'F' is 0x46 and becomes 0x66, 'f'.
    BlockStorage(const char* direct, const char* storev)
        : forward((*direct | 0x20) == 'f'), columnwise((*storev | 0x20) == 'c'), rowwise((*storev | 0x20) == 'r')
    {
    }

    template <class T>
    ReflectorBlock<T> block(Integer order, Integer count, const MatrixView<const T>& v) const
    {
        // Rows are seen as columns through the transpose, and a backward product as a forward one
        // through the reversal.
        const MatrixView<const T> columns = columnwise ? v : v.transposed();
        return {order, count, forward ? columns : columns.reversed(order, count), !columnwise};
    }
};

template <class T>
void form_stored_factor(const BlockStorage& storage, Integer n, Integer k, const MatrixView<const T>& v,
                        Strided<const T> tau, const MatrixView<T>& t)
{
    if (n == 0) return;
    // Reversing v renumbers reflector i as k - 1 - i, so tau and t have to be reversed with it.
    if (storage.forward) form_block_factor<T>(storage.block(n, k, v), tau, t);
    else form_block_factor<T>(storage.block(n, k, v), tau.reversed(k), t.reversed(k, k));
}

template <class T>
void apply_stored_block(const char* side, const char* trans, const BlockStorage& storage, Integer m, Integer n,
                        Integer k, const MatrixView<const T>& v, const MatrixView<const T>& t, const MatrixView<T>& c)
{
    const SideOption from = side_letter(side);
    if (from == Xel_NoOption || !(storage.columnwise || storage.rowwise)) return;
    // Any letter but the one for no transpose selects the conjugate transpose.
    const TransposeOption op = transpose_letter(trans) == NoTranspose ? NoTranspose : ConjugateTranspose;
    // The reflectors are as long as the side of C that they act on.
    const ReflectorBlock<T> block = storage.block(from == LeftSide ? m : n, k, v);
    // C must be reversed to match the reversed vectors; along its other dimension this merely
    // reorders independent columns or rows.
    if (storage.forward) apply_reflector_block<T>(from, op, block, t, m, n, c);
    else apply_reflector_block<T>(from, op, block, t.reversed(k, k), m, n, c.reversed(m, n));
}

}  // namespace xel
