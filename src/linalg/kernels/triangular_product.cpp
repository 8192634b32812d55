/*
 * Replaces B by alpha times its product with a triangular matrix on either side, in place. as_rows
 * turns the call into a problem on rows, which is worked off in strips of columns and, within a
 * strip, in blocks of at most 64 rows. Each block is saved, multiplied by its diagonal elements,
 * and then gets the products with the other rows added. Blocks go in the order that leaves the
 * rows they still read unreplaced.
 */
#include <algorithm>

#include "linalg/kernels/scratch.hpp"
#include "linalg/kernels/triangular_rows.hpp"

namespace xel {
namespace {

// What row i of the product gets from itself.
template <class T>
void multiply_by_diagonal(const RowProblem<T>& p, T alpha, std::ptrdiff_t i, T* row, std::ptrdiff_t across,
                          std::ptrdiff_t columns)
{
    const T diagonal = p.unit ? one<T> : p.diagonal(i);
    // In the dots form alpha stays out here, since it multiplies the finished sums of the block
    // later.
    const T factor = p.form == Form::dots ? diagonal : p.unit ? alpha : alpha * diagonal;
    for (std::ptrdiff_t j = 0; j < columns; ++j) {
        T& x = row[j * across];
        if (p.form != Form::elements) {
            if (factor != one<T>) x = factor * x;
        } else if (x != T{}) {
            // A zero of B stays zero even where the diagonal element is infinite or NaN.
            x = p.unit ? alpha * x : alpha * x * diagonal;
        }
    }
}

}  // namespace

template <class T>
void triangular_matrix_product(SideOption side, const TriangularMatrix<T>& a, Integer m, Integer n, T alpha,
                               const MatrixView<T>& b)
{
    // An empty B must leave here: an order of zero would make height zero, which divides below.
    if (m == 0 || n == 0) return;
    if (alpha == T{}) return for_each_element(m, n, b, [](T& x) { x = T{}; });

    const RowProblem<T> p = as_rows(side, a, m, n, b, true);
    Factor<T> coefficients{p.t, p.conjugated}, rows;
    // add later changes only the at members, so the skipping and scaling set here hold for all
    // blocks.
    Factor<T>& multiplier = p.form == Form::rows ? coefficients : rows;
    if (p.form != Form::dots) {
        multiplier.skips_zeros = true;
        multiplier.scaling = Factor<T>::by_scale;
        multiplier.scale = alpha;
    }

    // A block of rows is combined from its own old values, kept here, and from rows that are still to be replaced.
    constexpr std::ptrdiff_t most_rows = 64, most_columns = 256 * sizeof(double) / sizeof(T);
    const std::ptrdiff_t height = std::min(most_rows, p.order);
    Scratch<T, 16 * most_rows> memory(height * std::min(most_columns, p.columns));
    T* const old = memory.data();
    // With the 1024 elements on the stack, a height of 64 gives strips of 16 columns.
    const std::ptrdiff_t width = std::min(most_columns, memory.size() / height);
    const std::ptrdiff_t blocks = (p.order + height - 1) / height;
    for (std::ptrdiff_t j0 = 0; j0 < p.columns; j0 += width) {
        const std::ptrdiff_t columns = std::min(width, p.columns - j0);
        for (std::ptrdiff_t block = 0; block < blocks; ++block) {
            // For a lower triangle of order 150 the blocks start at 128, 64 and 0, with 22, 64 and
            // 64 rows.
            const std::ptrdiff_t i0 = height * (p.lower ? blocks - 1 - block : block);
            const std::ptrdiff_t count = std::min(height, p.order - i0);
            const MatrixView<T> result = p.b.from(i0, j0);
            for (std::ptrdiff_t i = 0; i < count; ++i) {
                for (std::ptrdiff_t j = 0; j < columns; ++j) old[i * columns + j] = result(i, j);
                multiply_by_diagonal(p, alpha, i0 + i, &result(i, 0), result.across, columns);
            }

            const auto add = [&](std::ptrdiff_t l0, std::ptrdiff_t depth, const MatrixView<const T>& from,
                                 const Region& region) {
                coefficients.at = p.t.from(i0, l0);
                rows.at = from;
                add_products<T>({result, count, columns, depth, coefficients, rows, whole_matrix, region});
            };
            const auto add_own = [&] { add(i0, count, {old, columns}, p.lower ? below_diagonal : above_diagonal); };
            // Either way the rows l come in ascending order. The block's own rows are read from
            // old, since result already holds changed values.
            if (p.lower) {
                add(0, i0, p.b.from(0, j0), whole_matrix);
                add_own();
            } else {
                add_own();
                add(i0 + count, p.order - i0 - count, p.b.from(i0 + count, j0), whole_matrix);
            }
            if (p.form == Form::dots) for_each_element(count, columns, result, [alpha](T& x) { x = alpha * x; });
        }
    }
}

template void triangular_matrix_product(SideOption, const TriangularMatrix<double>&, Integer, Integer, double,
                                        const MatrixView<double>&);
template void triangular_matrix_product(SideOption, const TriangularMatrix<Complex>&, Integer, Integer, Complex,
                                        const MatrixView<Complex>&);

}  // namespace xel
