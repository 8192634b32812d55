// Moves blocks along the diagonal of a real Schur form, by orthogonal similarities.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"

namespace xel {

struct SchurForm {
    std::ptrdiff_t n;
    MatrixView<double> t;
    bool has_vectors;
    MatrixView<double> q;  // is multiplied by the similarities from the right
};

// Exchanges the blocks of the given orders that begin in row first. False when they are too close for that: nothing is
// changed then.
bool exchange_blocks(const SchurForm& schur, std::ptrdiff_t first, int order, int next_order);

// Moves the block that begins in row from until it begins in row to. Returns the row that it has reached.
struct BlockMove {
    std::ptrdiff_t reached;
    bool complete;
};
BlockMove move_block(const SchurForm& schur, std::ptrdiff_t from, std::ptrdiff_t to);

}  // namespace xel
