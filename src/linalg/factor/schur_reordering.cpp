/*
 * Carries a diagonal block of a real Schur form to another row by exchanging it with one neighbour
 * after another. An exchange is an orthogonal similarity, applied to T and, when there are
 * vectors, to Q from the right: a rotation for two single rows, one or two reflectors otherwise.
 * The reflectors are tried on a scaled copy first, so a refused exchange leaves T and Q as they
 * were. Blocks of order 2 are standardised afterwards, which may split them, so the orders of
 * blocks are read from the subdiagonal again on the way.
 */
#include "linalg/factor/schur_reordering.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "linalg/factor/small_symmetric.hpp"
#include "linalg/factor/standard_block.hpp"
#include "linalg/factor/working_scale.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;

// Turns the rows and columns k, k + 1 of T outside of the block that they have in common, and the columns of Q.
void rotate_outside(const SchurForm& schur, std::ptrdiff_t k, Rotation<double> rotation)
{
    const auto columns = [&](const MatrixView<double>& a, std::ptrdiff_t rows) {
        rotate(rows, rotation, column(a, 0, k), column(a, 0, k + 1));
    };
    const MatrixView<double> rows = schur.t.transposed();
    rotate(schur.n - k - 2, rotation, column(rows, k + 2, k), column(rows, k + 2, k + 1));
    columns(schur.t, k);
    if (schur.has_vectors) columns(schur.q, schur.n);
}

// standardise rewrites the four elements in place through references and returns its rotation,
// which the rest of T and Q must then follow.
void standardise_block(const SchurForm& schur, std::ptrdiff_t k)
{
    const MatrixView<double> block = schur.t.from(k, k);
    rotate_outside(schur, k, standardise(block(0, 0), block(0, 1), block(1, 0), block(1, 1)));
}

// The reflectors whose product has the invariant subspace of the second block as its first columns.
struct Exchange {
    int order, next_order;
    double v[2][3], tau[2];

    // Applies both reflectors to a matrix from both sides, on rows and columns that begin at first.
    void transform(const MatrixView<double>& a, std::ptrdiff_t rows, std::ptrdiff_t columns, std::ptrdiff_t first) const
    {
        // Reflector k spans order + 1 rows from first + k on. Columns before first need no turn
        // from the left, since these rows are zero there.
        const int size = order + 1;
        for (int k = 0; k < next_order; ++k) {
            apply_reflector<double>(LeftSide, size, columns - first, v[k], tau[k], a.from(first + k, first));
            from_right(a, rows, first, k);
        }
    }
    void from_right(const MatrixView<double>& a, std::ptrdiff_t rows, std::ptrdiff_t first, int k) const
    {
        apply_reflector<double>(RightSide, rows, order + 1, v[k], tau[k], a.from(0, first + k));
    }
};

Exchange exchange_of(int order, int next_order, const MatrixView<const double>& block)
{
    // [-X; I] spans the invariant subspace of the second block, where A X - X B = C for the blocks (A C; 0 B).
    const SylvesterSolution solution =
        solve_sylvester({order, next_order, block, block.from(order, order), block.from(0, order), -1.0});
    // Each basis[k] holds one column of the basis. Its last element is scale, not 1, because the
    // solver returns X for scale C.
    double basis[2][4] = {};
    for (int k = 0; k < next_order; ++k) {
        for (int i = 0; i < order; ++i) basis[k][i] = -solution.x[i][k];
        basis[k][order + k] = solution.scale;
    }
    Exchange exchange{order, next_order, {}, {}};
    for (int k = 0; k < next_order; ++k) {
        double* const v = exchange.v[k];
        // Column k ends in row order + k, so order + 1 elements from row k on reach all that has
        // to be removed.
        std::copy_n(basis[k] + k, order + 1, v);
        exchange.tau[k] = make_reflector(order + 1, v[0], Strided<double>(v + 1));
        v[0] = 1.0;
        // The second column must pass through the first reflector before its own is made, as
        // transform applies them in that order.
        if (k + 1 < next_order)
            apply_reflector<double>(LeftSide, order + 1, 1, v, exchange.tau[k], {basis[k + 1] + k, 1, 4});
    }
    return exchange;
}

}  // namespace

bool exchange_blocks(const SchurForm& schur, std::ptrdiff_t first, int order, int next_order)
{
    const MatrixView<double>& t = schur.t;
    if (order == 1 && next_order == 1) {
        const double a = t(first, first), b = t(first + 1, first + 1);
        double length;
        // (t12, b - a) is the eigenvector for b, so it becomes the first basis vector. With a = 1,
        // b = 3 and t12 = 2 it is (2, 2), and T takes it to (6, 6). The element above the diagonal
        // keeps its value under this rotation, so only the diagonal is rewritten.
        const Rotation<double> rotation = rotation_onto(t(first, first + 1), b - a, length);
        rotate_outside(schur, first, rotation);
        t(first, first) = b;
        t(first + 1, first + 1) = a;
        return true;
    }

    const int size = order + next_order;
    double copy[4][4], largest = 0.0;
    for (int i = 0; i < size; ++i)
        for (int j = 0; j < size; ++j) {
            copy[i][j] = t(first + i, first + j);
            largest = std::max(largest, std::fabs(copy[i][j]));
        }
    // The corners are kept unscaled. They are eigenvalues only where the block in question has
    // order 1, and are used only then.
    const double unit = working_scale(largest), a = t(first, first), b = t(first + size - 1, first + size - 1);
    const MatrixView<double> trial{copy[0], 4};
    for_each_element(size, size, trial, [=](double& x) { x *= unit; });
    const Exchange exchange = exchange_of(order, next_order, trial);

    exchange.transform(trial, size, size, 0);
    double error = 0.0;
    // After an exact exchange the lower left part would be zero, and a single eigenvalue would
    // stand unchanged in its new corner.
    for (int i = next_order; i < size; ++i)
        for (int j = 0; j < next_order; ++j) error = std::max(error, std::fabs(copy[i][j]));
    if (order == 1) error = std::max(error, std::fabs(copy[size - 1][size - 1] - a * unit));
    if (next_order == 1) error = std::max(error, std::fabs(copy[0][0] - b * unit));
    if (!(error <= std::max(10.0 * ulp * largest * unit, smallest / ulp))) return false;

    // Rows below first + size are zero in these columns, so the right side can stop there.
    exchange.transform(t, first + size, schur.n, first);
    if (schur.has_vectors)
        for (int k = 0; k < next_order; ++k) exchange.from_right(schur.q, schur.n, first, k);
    for (int i = next_order; i < size; ++i)
        for (int j = 0; j < next_order; ++j) t(first + i, first + j) = 0.0;
    if (order == 1) t(first + size - 1, first + size - 1) = a;
    if (next_order == 1) t(first, first) = b;
    // The second block now begins in row first, and the former first block next_order rows below
    // it.
    if (next_order == 2) standardise_block(schur, first);
    if (order == 2) standardise_block(schur, first + next_order);
    return true;
}

// The row from must be the first one of its block: the second row of a pair would be taken for a
// block of order 1.
BlockMove move_block(const SchurForm& schur, std::ptrdiff_t from, std::ptrdiff_t to)
{
    const MatrixView<double>& t = schur.t;
    // A single row goes down or up by the rows of its neighbour, which may have come apart.
    const auto go_down = [&](std::ptrdiff_t row, int rows) {
        for (const std::ptrdiff_t end = row + rows; row < end;) {
            const int next = block_at(t, schur.n, row + 1);
            if (!exchange_blocks(schur, row, 1, next)) return false;
            row += next;
        }
        return true;
    };
    const auto go_up = [&](std::ptrdiff_t row, int rows) {
        for (const std::ptrdiff_t end = row - rows; row > end;) {
            const int before = block_before(t, row);
            if (!exchange_blocks(schur, row - before, before, 1)) return false;
            row -= before;
        }
        return true;
    };

    const int order = block_at(t, schur.n, from);
    std::ptrdiff_t here = from;
    // A block of order 2 can come apart on the way, when its eigenvalues have become real.
    const auto is_apart = [&] { return order == 2 && t(here + 1, here) == 0.0; };
    while (here < to) {
        const int next = block_at(t, schur.n, here + order);
        // Once apart, the lower row goes first to clear the way for the upper one. Passing a
        // neighbour of order 2 from row 0, row 1 goes to 3, then row 0 to 2.
        const bool moved =
            is_apart() ? go_down(here + 1, next) && go_down(here, next) : exchange_blocks(schur, here, order, next);
        if (!moved) return {here, false};
        here += next;
    }
    while (here > to) {
        const int before = block_before(t, here);
        // Upwards the upper row leads, for the same reason.
        const bool moved = is_apart() ? go_up(here, before) && go_up(here + 1, before)
                                      : exchange_blocks(schur, here - before, before, order);
        if (!moved) return {here, false};
        here -= before;
    }
    return {here, true};
}

}  // namespace xel
